import type { QueryFunctionContext } from '@tanstack/react-query';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type TargetRecord, targetRecord } from '../../../client/records/target';
import { responseData } from '../../../client/responses';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { fetchOrReadPhoneCopy } from '../../core/connection/phoneCopy';

export interface ShownTarget extends TargetRecord {
  /** Marks data from the phone's copy. Sections that need the server are then hidden. */
  _offlineCatalog?: true;
}

interface TargetLoading {
  /** The Portal's word for a target, for error messages. */
  targetWord: string;
  /** Whether reading the phone's copy may ask for the screen lock. */
  access: VaultAccess;
  query: QueryFunctionContext;
}

/**
 * Loads a target from the server, or from the phone's copy if the server doesn't respond. Throws if the server refuses.
 */
export async function loadTarget(id: string, loading: TargetLoading): Promise<ShownTarget> {
  const { targetWord, access, query } = loading;
  async function readCopy(): Promise<ShownTarget | undefined> {
    const kept = isInAndroidApp() ? await findOfflineTarget(id, access) : undefined;
    return kept && { ...kept, _offlineCatalog: true };
  }
  if (offlineNetworkUnavailable()) {
    const copy = await readCopy();
    if (!copy) throw new Error(`${targetWord} indisponível sem conexão.`);
    return copy;
  }
  const ask = () =>
    responseData(ApiClient.get(apiPath`/alvos/${id}`, { signal: query.signal }), targetRecord);
  const shown = query.client.getQueryData<ShownTarget>(query.queryKey);
  // reuses a displayed copy, as reading it again may ask for the screen lock
  return fetchOrReadPhoneCopy(query, ask, async () => (shown?._offlineCatalog ? shown : readCopy()));
}

/** Ignores errors of the phone's copy, so that users see why the server didn't respond. */
async function findOfflineTarget(wantedId: string, access: VaultAccess): Promise<TargetRecord | undefined> {
  try {
    const catalogue = await readMobileTargetsCatalog(access);
    return catalogue?.targets.find(({ id }) => id === wantedId);
  } catch (failure) {
    console.warn(failure);
    return undefined;
  }
}
