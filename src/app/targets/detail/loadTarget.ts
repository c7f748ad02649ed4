import { isInAndroidApp } from '../../../boot/selectedServer';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import type { TargetRecord } from '../../../client/records/target';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { readTargetOnPhone } from './targetOnPhone';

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
    return await dataOf<TargetRecord>(ApiClient.get(apiPath`/alvos/${id}`, { signal }));
  } catch (failure) {
    const isUnanswered = failure instanceof OfflineError || normaliseError(failure).isNetworkError;
    const kept = isUnanswered && isInAndroidApp() && (await findOnPhone(id, access));
    if (!kept) throw failure;
    return { ...kept, _offlineCatalog: true };
  }
}

class OfflineError extends Error {}

/** That the phone's copy can't be read either helps nobody: what people read is why the server didn't answer. */
function findOnPhone(id: string, access: VaultAccess): Promise<TargetRecord | undefined> {
  return readTargetOnPhone(id, access).catch((failure) => {
    console.warn(failure);
    return undefined;
  });
}
