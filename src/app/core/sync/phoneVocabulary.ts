/**
 * The Portal's words beside the lists in the phone's vault. This version of the app remembers them elsewhere, where
 * they can be read at once; others look for them only there. So each finds them after an update, or a step back.
 */
import type { QueryClient } from '@tanstack/react-query';
import { portalVocabulary } from '../../../client/records/portal';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { parse } from '../../../text/data/schema';
import { readStoredVocabulary, storeVocabulary } from '../vocabulary/storedVocabulary';
import { vocabularyKey } from '../vocabulary/vocabulary';

/** Written with the next list. */
export function keepVocabularyInVault(identity: OfflineIdentity): void {
  const vocabulary = readStoredVocabulary(identity.empresaId);
  if (vocabulary) routineOfflineCoordinator.stageNomenclaturas(identity, vocabulary);
}

/** For a start without a connection. Does nothing while the vault is closed, or where the words are known. */
export async function recallVocabularyFromVault(
  identity: OfflineIdentity,
  queries: QueryClient,
): Promise<void> {
  const { empresaId } = identity;
  if (readStoredVocabulary(empresaId)) return;
  const vocabulary = parse(
    portalVocabulary,
    await routineOfflineCoordinator.readNomenclaturasOffline(identity),
  );
  // a connection may have brought newer ones meanwhile
  if (!vocabulary || readStoredVocabulary(empresaId)) return;
  storeVocabulary(empresaId, vocabulary);
  queries.setQueryData(vocabularyKey(empresaId), vocabulary);
}
