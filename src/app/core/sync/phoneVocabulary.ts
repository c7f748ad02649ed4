/**
 * Copies the Portal's vocabulary between `localStorage` and the phone's vault. This version of the app reads it from
 * `localStorage`, which needs no unlocking. Other versions only read the vault.
 */
import type { QueryClient } from '@tanstack/react-query';
import { portalVocabulary } from '../../../client/records/portal';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { parse } from '../../../text/data/schema';
import { readStoredVocabulary, storeVocabulary } from '../vocabulary/storedVocabulary';
import { vocabularyQueryKey } from '../vocabulary/vocabulary';

/** The vocabulary is written to the vault together with the next list. */
export function addVocabularyToNextVaultWrite(identity: OfflineIdentity): void {
  const vocabulary = readStoredVocabulary(identity.empresaId);
  if (vocabulary) routineOfflineCoordinator.storePortalTermsWithNextList(identity, vocabulary);
}

/**
 * Used when the app starts without a connection. Does nothing if the vault is closed or the vocabulary is already
 * known.
 */
export async function restoreVocabularyFromVault(
  identity: OfflineIdentity,
  queries: QueryClient,
): Promise<void> {
  const { empresaId } = identity;
  if (readStoredVocabulary(empresaId)) return;
  const vocabulary = parse(
    portalVocabulary,
    await routineOfflineCoordinator.readNomenclaturasOffline(identity),
  );
  // a newer vocabulary may have been downloaded meanwhile
  if (!vocabulary || readStoredVocabulary(empresaId)) return;
  storeVocabulary(empresaId, vocabulary);
  queries.setQueryData(vocabularyQueryKey(empresaId), vocabulary);
}
