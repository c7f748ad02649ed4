import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { isVaultOpen } from '../../../offline/vault/nativeOfflineStore';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { failureText } from '../../../text/data/codedErrors';

/** Reads the phone's records, and opens the vault for it when it is closed. The phone may ask for its screen lock. */
export async function readUnlocked<Result>(
  identity: OfflineIdentity,
  read: () => Promise<Result>,
): Promise<Result> {
  if (!isVaultOpen(identity)) await ensureOfflineScopeUnlocked(identity);
  try {
    return await read();
  } catch (failure) {
    // the phone may have closed it by itself
    if (!failureText(failure).includes('OFFLINE_SCOPE_LOCKED')) throw failure;
    await ensureOfflineScopeUnlocked(identity);
    return read();
  }
}
