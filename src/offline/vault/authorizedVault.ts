/** The authorisation guard of this phone's vault, and functions that run transactions through it. */
import { getSelectedServer } from '../../boot/selectedServer';
import { ApiClient } from '../../client/apiClient';
import { responseData } from '../../client/responses';
import type { NativeScope, UnlockRecord } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import { GrantRevocations } from './authorization/grantRevocations';
import { OfflineAuthorizationGuard, type TransactionBody, type VaultAccess } from './authorization/guard';
import { OfflineGrantManager } from './authorization/offlineGrantManager';
import { nativeConnected } from './connectivity';
import { getOfflineContextOfCurrentUser } from './currentContext';
import { nativeOfflineBridge, nativeOfflineStore } from './nativeOfflineStore';
import { isOfflineAuthorityConfigured } from './offlineAvailability';
import type { OfflineScope } from './transactions/offlineScope';

/** Fired on the window when the user has opened the vault, to retry what failed while it was closed. */
export const VAULT_UNLOCKED_EVENT = 'tovalin-offline-vault-unlocked';

export const grantRevocations = new GrantRevocations(nativeOfflineBridge);

export const offlineAuthorizationGuard = new OfflineAuthorizationGuard({
  store: nativeOfflineStore,
  grantManager: new OfflineGrantManager({
    phone: nativeOfflineBridge,
    post: (path, body, description) => responseData(ApiClient.post(path, body), description),
    revocations: grantRevocations,
    currentContext: getOfflineContextOfCurrentUser,
  }),
  context: getOfflineContextOfCurrentUser,
  online: () => isOfflineAuthorityConfigured() && nativeConnected(),
  isAppVisible: () => !document.hidden,
  onUnlocked: () => window.dispatchEvent(new Event(VAULT_UNLOCKED_EVENT)),
});

/** Opens the vault if it is closed, after requesting a grant from the server if the phone has none. */
export async function ensureOfflineScopeUnlocked(
  scope: OfflineScope,
  access?: VaultAccess,
): Promise<UnlockRecord> {
  const server = getSelectedServer();
  if (!server) throw new CodedError('OFFLINE_REQUIRES_NATIVE_APP');
  return withAuthorizedOfflineTransaction(
    { ...scope, serverId: server.id },
    async (_, unlock) => unlock,
    access,
  );
}

export async function withAuthorizedOfflineTransaction<Result>(
  scope: NativeScope,
  work: TransactionBody<Result>,
  access: VaultAccess = 'unlock',
): Promise<Result> {
  return offlineAuthorizationGuard.vaultSession(scope).transaction(access, work);
}
