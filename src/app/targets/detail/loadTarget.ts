import type { QueryFunctionContext } from '@tanstack/react-query';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type TargetRecord, targetRecord } from '../../../client/records/target';
import { responseData } from '../../../client/responses';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { fetchOrReadCopy } from '../../core/connection/phoneCopy';

export interface ShownTarget extends TargetRecord {
  /** The phone's own copy: whatever needs the server is hidden beside it. */
  _offlineCatalog?: true;
}

interface TargetLoading {
  /** For the sentence that there is no connection. */
  targetWord: string;
  /** To the phone's own copy. */
  access: VaultAccess;
  query: QueryFunctionContext;
}

/** From the server; on a phone that can't reach it, from what the phone keeps. A refusal of the server stands. */
export async function loadTarget(id: string, loading: TargetLoading): Promise<ShownTarget> {
  const { targetWord, access, query } = loading;
  async function readCopy(): Promise<ShownTarget | undefined> {
    const kept = isInAndroidApp() ? await findOnPhone(id, access) : undefined;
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
  // a copy that is there already needs no screen lock
  return fetchOrReadCopy(query, ask, async () => (shown?._offlineCatalog ? shown : readCopy()));
}

/** That the phone's copy can't be read either helps nobody: what people read is why the server didn't respond. */
async function findOnPhone(wantedId: string, access: VaultAccess): Promise<TargetRecord | undefined> {
  try {
    const catalogue = await readMobileTargetsCatalog(access);
    return catalogue?.targets.find(({ id }) => id === wantedId);
  } catch (failure) {
    console.warn(failure);
    return undefined;
  }
}
