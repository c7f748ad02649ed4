import { isInAndroidApp } from '../../../boot/selectedServer';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import { type TargetRecord, targetRecord } from '../../../client/records/target';
import { readMobileTargetsCatalog } from '../../../offline/targets/mobileTargetsCatalog';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';

export interface ShownTarget extends TargetRecord {
  /** The phone's own copy: whatever needs the server is hidden beside it. */
  _offlineCatalog?: true;
}

interface TargetLoading {
  /** For the sentence that there is no connection. */
  targetWord: string;
  /** To the phone's own copy. */
  access: VaultAccess;
  signal: AbortSignal;
}

/** From the server; on a phone that can't reach it, from what the phone keeps. A refusal of the server stands. */
export async function loadTarget(id: string, loading: TargetLoading): Promise<ShownTarget> {
  const { targetWord, access, signal } = loading;
  try {
    if (offlineNetworkUnavailable()) throw new OfflineError(`${targetWord} indisponível sem conexão.`);
    return await dataOf(ApiClient.get(apiPath`/alvos/${id}`, { signal }), targetRecord);
  } catch (failure) {
    const isUnanswered = failure instanceof OfflineError || normaliseError(failure).isNetworkError;
    const kept = isUnanswered && isInAndroidApp() && (await findOnPhone(id, access));
    if (!kept) throw failure;
    return { ...kept, _offlineCatalog: true };
  }
}

class OfflineError extends Error {}

/** That the phone's copy can't be read either helps nobody: what people read is why the server didn't answer. */
async function findOnPhone(wantedId: string, access: VaultAccess): Promise<TargetRecord | undefined> {
  try {
    const catalogue = await readMobileTargetsCatalog(access);
    return catalogue?.targets.find(({ id }) => id === wantedId);
  } catch (failure) {
    console.warn(failure);
    return undefined;
  }
}
