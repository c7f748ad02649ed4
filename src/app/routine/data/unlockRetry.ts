import { isFailureOfKind } from '../../../form/failureCodes';
import type { VaultAccess } from '../../../offline/vault/authorization/guard';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { isVaultOpen } from '../../../offline/vault/nativeOfflineStore';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';

/** Reads the phone's records. Opens the vault for it when it is closed, as far as `access` goes. */
export async function readUnlocked<Result>(
  identity: OfflineIdentity,
  access: VaultAccess,
  read: () => Promise<Result>,
): Promise<Result> {
  if (!isVaultOpen(identity)) await ensureOfflineScopeUnlocked(identity, access);
  try {
    return await read();
  } catch (failure) {
    // the phone may have closed it by itself
    if (!isFailureOfKind(failure, 'vaultClosed')) throw failure;
    // it was open just now, so a screen lock that was refused since counts for this, too
    await ensureOfflineScopeUnlocked(identity, 'confirmed');
    return read();
  }
}
