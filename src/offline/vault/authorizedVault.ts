/** The guard of this phone's vault, and the ways through it. */
import { getSelectedServer } from '../../boot/selectedServer';
import { ApiClient } from '../../client/apiClient';
import type { NativeScope, UnlockRecord } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import { enrollOfflineAuthorization } from './authorization/enrollment';
import { type AuthorizedWork, OfflineAuthorizationGuard } from './authorization/guard';
import { Revocations } from './authorization/revocations';
import { nativeConnected } from './connectivity';
import { currentOfflineContext } from './currentContext';
import { nativeOfflineBridge, nativeOfflineStore } from './nativeOfflineStore';
import { isOfflineAuthorityConfigured } from './offlineAvailability';
import type { OfflineScope } from './session/offlineScope';

/** Fired on the window when the user has opened the vault: whoever was stopped by a closed one can go on. */
export const VAULT_UNLOCKED_EVENT = 'tovalin-offline-vault-unlocked';

/** All work in the vault waits for these answers: on a weak signal the grant of before must do. */
const SERVER_TIME_LIMIT = 10_000;

export const revocations = new Revocations(nativeOfflineBridge);

export const offlineAuthorizationGuard = new OfflineAuthorizationGuard({
  store: nativeOfflineStore,
  context: currentOfflineContext,
  online: () => isOfflineAuthorityConfigured() && nativeConnected(),
  validate: (context) =>
    enrollOfflineAuthorization(context, {
      phone: nativeOfflineBridge,
      post: async (path, body) =>
        (await ApiClient.post(path, body, { timeout: SERVER_TIME_LIMIT })).data.data,
      closeVault: () => nativeOfflineStore.close(),
      revocations,
      currentContext: currentOfflineContext,
    }),
  beforeUnlock: () => revocations.carryOut(),
  onUnlocked: () => window.dispatchEvent(new Event(VAULT_UNLOCKED_EVENT)),
});

/** Opens the vault if it is closed, after asking the server for a new grant if there is a connection. */
export async function ensureOfflineScopeUnlocked(scope: OfflineScope): Promise<UnlockRecord> {
  const server = getSelectedServer();
  if (!server) throw new CodedError('OFFLINE_REQUIRES_NATIVE_APP');
  return offlineAuthorizationGuard.transaction(
    { ...scope, serverId: server.id },
    async (_, unlock) => unlock,
  );
}

/** Does the work in one vault transaction. With `localOnly` neither server nor user is asked for anything. */
export function withAuthorizedOfflineTransaction<Result>(
  scope: NativeScope,
  work: AuthorizedWork<Result>,
  localOnly = false,
): Promise<Result> {
  return offlineAuthorizationGuard.transaction(scope, work, { localOnly });
}
