import { isInAndroidApp } from '../../../boot/selectedServer';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import type { TargetRecord } from '../../../client/records/target';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { readTargetOnPhone } from './targetOnPhone';

export interface ShownTarget extends TargetRecord {
  /** The phone's own copy: whatever needs the server is hidden beside it. */
  _offlineCatalog?: true;
}

/** From the server; on a phone that can't reach it, from what the phone keeps. A refusal of the server stands. */
export async function loadTarget(id: string, targetWord: string, signal: AbortSignal): Promise<ShownTarget> {
  try {
    if (offlineNetworkUnavailable()) throw new OfflineError(`${targetWord} indisponível sem conexão.`);
    return await dataOf<TargetRecord>(ApiClient.get(apiPath`/alvos/${id}`, { signal }));
  } catch (failure) {
    const isUnanswered = failure instanceof OfflineError || normaliseError(failure).isNetworkError;
    const kept = isUnanswered && isInAndroidApp() && (await findOnPhone(id));
    if (!kept) throw failure;
    return { ...kept, _offlineCatalog: true };
  }
}

class OfflineError extends Error {}

/** That the phone's copy can't be read either helps nobody: what people read is why the server didn't answer. */
function findOnPhone(id: string): Promise<TargetRecord | undefined> {
  return readTargetOnPhone(id).catch((failure) => {
    console.warn(failure);
    return undefined;
  });
}
