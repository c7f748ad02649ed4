import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import { type RoutineRow, routineRow, routineScopes } from '../../../form/records/executionRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { parse, required, unchecked } from '../../../text/data/schema';
import { offlineOutboxCoordinator, routineOfflineCoordinator } from '../../offlineStores';
import { offlineAuthorizationGuard } from '../../vault/authorizedVault';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isAutomaticPreparationEligible } from './preparationRuns';

/**
 * Downloads the worker's own list of executions and stores it on the phone. Blocks the phone's copies of executions
 * that are no longer in the list, or that the worker may no longer fill.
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
  // an invalid response must not count as an empty list: it would block all executions on the phone
  const rows =
    parse(required.list(routineRow), await responseData(request, unchecked)) ??
    throwCoded('OFFLINE_ROUTINE_INVALID');
  assertCurrent();

  const listed = new Set(rows.map(({ id }) => id));
  const removedRows = (await readStoredRoutineRows(identity)).filter(({ id }) => !listed.has(id));
  const closed = rows.filter((row) => !isAutomaticPreparationEligible(row));
  for (const { id } of [...removedRows, ...closed]) {
    assertCurrent();
    await offlineOutboxCoordinator.blockRunnerStructure(identity, id);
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

/** Returns no rows if no list is stored. */
const readStoredRoutineRows = (identity: OfflineIdentity) =>
  routineOfflineCoordinator.readQueueOffline(identity, 'execucoes', 'PROPRIAS').then(
    ({ items }) => items,
    () => [],
  );
