import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import { type RoutineRow, routineRow, routineScopes } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { parse, required, unchecked } from '../../../text/data/schema';
import { ANY_EXECUTION } from '../../localFirst/store/localFirstStore';
import { answerOutbox, localFirstRunnerCoordinator, routineOfflineCoordinator } from '../../offlineStores';
import { offlineAuthorizationGuard } from '../../vault/authorizedVault';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { PreparationCoverage } from './preparationStatus';

/**
 * Downloads the worker's own list of executions and stores it on the phone. Removes the phone's copies of executions
 * that are no longer in the list; those that the worker has begun stay as conflicts.
 */
export async function downloadAndStoreRoutine(
  identity: OfflineIdentity,
  isCurrent: () => boolean,
): Promise<RoutineRow[]> {
  const assertCurrent = () => isCurrent() || throwCoded('OFFLINE_CONTEXT_CHANGED');
  // opens the vault with an empty transaction, as answers that are sent at the same time need an open vault
  await offlineAuthorizationGuard.vaultSession(identity).transaction('confirmed', async () => {});

  const scopes = await responseData(ApiClient.get('/execucoes/minha-rotina/escopos'), routineScopes);
  const request = ApiClient.get('/execucoes/minha-rotina', { params: { escopo: 'PROPRIAS' } });
  // null is an empty list; an invalid response must not count as one, as it would remove all executions on the phone
  const rows =
    parse(required.list(routineRow), (await responseData(request, unchecked)) ?? []) ??
    throwCoded('OFFLINE_ROUTINE_INVALID');
  assertCurrent();

  const { work, preparation } = localFirstRunnerCoordinator;
  const begun = await work.getStoreAccess(identity).receivingStore.listBegunExecutions(ANY_EXECUTION);
  // not the stored list, as the worker's screen stores each new one before this download
  const last = (await routineOfflineCoordinator.readAutoPreparation(identity)) as PreparationCoverage | null;
  const held = new Set([...begun.map(({ id }) => id), ...Object.keys(last?.entries ?? {})]);
  for (const { id } of rows) held.delete(id);
  for (const id of held) {
    assertCurrent();
    if (!(await preparation.retirePristine(identity, id)))
      await preparation.markPackageConflict(identity, id, 'WORK_PACKAGE_ASSIGNMENT_REMOVED');
    await answerOutbox.blockRunnerStructure(identity, id);
  }
  assertCurrent();
  const storeStatuses = [
    await routineOfflineCoordinator.stageAndPersistScopes(identity, scopes),
    await routineOfflineCoordinator.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', rows),
  ];
  for (const status of storeStatuses)
    if (status?.syncBlockedMessage) throw new Error(status.syncBlockedMessage);
  return rows;
}
