import { isFailureOfKind } from '../../../form/failureCodes';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { isVaultOpen } from '../../../offline/vault/nativeOfflineStore';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';

/** Opens the vault if it is closed, then calls `read`. `access` says whether the phone may ask for the screen lock. */
export async function readWithOpenVault<Result>(
  identity: OfflineIdentity,
  access: VaultAccess,
  read: () => Promise<Result>,
): Promise<Result> {
  if (!isVaultOpen(identity)) await ensureOfflineScopeUnlocked(identity, access);
  try {
    return await read();
  } catch (failure) {
    // if the vault has closed by itself, opens it and reads again
    if (!isFailureOfKind(failure, 'vaultClosed')) throw failure;
    // 'confirmed' doesn't ask for the screen lock again if the worker has just refused it
    await ensureOfflineScopeUnlocked(identity, 'confirmed');
    return read();
  }
}
