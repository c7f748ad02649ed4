/**
 * The Portal's words beside the lists in the phone's vault. This version of the app remembers them elsewhere, where
 * they can be read at once; others look for them only there. So each finds them after an update, or a step back.
 */
import type { QueryClient } from '@tanstack/react-query';
import { nomenclature } from '../../../client/records/portal';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { read } from '../../../text/data/door';
import { nomenclatureQueryKey } from '../vocabulary/nomenclature';
import { rememberedWords, rememberWords } from '../vocabulary/rememberedWords';

/** Written with the next list. */
export function keepWordsInVault(identity: OfflineIdentity): void {
  const words = rememberedWords(identity.empresaId);
  if (words) routineOfflineCoordinator.stageNomenclaturas(identity, words);
}

/** For a start without a connection. Does nothing while the vault is closed, or where the words are known. */
export async function recallWordsFromVault(identity: OfflineIdentity, queries: QueryClient): Promise<void> {
  const { empresaId } = identity;
  if (rememberedWords(empresaId)) return;
  const words = read(nomenclature, await routineOfflineCoordinator.readNomenclaturasOffline(identity));
  // a connection may have brought newer ones meanwhile
  if (!words || rememberedWords(empresaId)) return;
  rememberWords(empresaId, words);
  queries.setQueryData(nomenclatureQueryKey(empresaId), words);
}
