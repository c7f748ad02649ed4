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
 * Downloads the worker's own list and keeps it on the phone. What is no longer in it, or no longer theirs to fill,
 * can't be filled here any more either.
 */
export async function fetchOwnRoutine(
  identity: OfflineIdentity,
  isCurrent: () => boolean,
): Promise<RoutineRow[]> {
  const assertCurrent = () => isCurrent() || throwCoded('OFFLINE_CONTEXT_CHANGED');
  // the queue, which is sent at the same time, needs the vault open and doesn't open it
  await offlineAuthorizationGuard.period(identity).transaction('confirmed', async () => {});

  const scopes = await responseData(ApiClient.get('/execucoes/minha-rotina/escopos'), routineScopes);
  const request = ApiClient.get('/execucoes/minha-rotina', { params: { escopo: 'PROPRIAS' } });
  // no list isn't an empty one here: everything on the phone would count as lost
  const rows =
    parse(required.list(routineRow), await responseData(request, unchecked)) ??
    throwCoded('OFFLINE_ROUTINE_INVALID');
  assertCurrent();

  const listed = new Set(rows.map(({ id }) => id));
  const lost = (await readKeptRows(identity)).filter(({ id }) => !listed.has(id));
  const closed = rows.filter((row) => !isAutomaticPreparationEligible(row));
  for (const { id } of [...lost, ...closed]) {
    assertCurrent();
    await offlineOutboxCoordinator.blockRunnerStructure(identity, id);
  }
  assertCurrent();
  const kept = [
    await routineOfflineCoordinator.stageAndPersistScopes(identity, scopes),
    await routineOfflineCoordinator.stageAndPersistQueue(identity, 'execucoes', 'PROPRIAS', rows),
  ];
  for (const status of kept) if (status?.syncBlockedMessage) throw new Error(status.syncBlockedMessage);
  return rows;
}

/** Without an earlier copy, nothing can have been lost. */
const readKeptRows = (identity: OfflineIdentity) =>
  routineOfflineCoordinator.readQueueOffline(identity, 'execucoes', 'PROPRIAS').then(
    ({ items }) => items,
    () => [],
  );
