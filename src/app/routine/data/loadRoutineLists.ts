/** Loads the worker's lists from the server or, without a connection, from the phone's copy. */
import type { QueryFunctionContext } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import type { RoutineScope } from '../../../form/executionLists/routineParameters';
import { type RoutineScopes, routineScopes } from '../../../form/records/executionRecords';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import type { RoutineOfflineStatus } from '../../../offline/routine/routineCoordinator';
import { type RoutineKind, type RoutineRows, routineRows } from '../../../offline/routine/routineRecords';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { list } from '../../../text/data/schema';
import { fetchOrReadPhoneCopy } from '../../core/connection/phoneCopy';

/** Gives access to the phone's copy of the worker's lists. */
export interface VaultReader {
  /** Null in a browser, which stores no copy. */
  identity: OfflineIdentity | null;
  /** Opens the vault if it is closed, then calls `read`. */
  withOpenVault<Result>(identity: OfflineIdentity, read: () => Promise<Result>): Promise<Result>;
  /** Shows how current the phone's copy of the lists is. Null keeps the last status. */
  updateOfflineListStatus(status: RoutineOfflineStatus | null): void;
}

const PATHS: Record<RoutineKind, string> = {
  execucoes: '/execucoes/minha-rotina',
  revisoes: '/execucoes/minha-rotina/revisoes',
};

export async function loadRoutineScopes(
  vaultReader: VaultReader,
  query: QueryFunctionContext,
): Promise<RoutineScopes> {
  return loadFromServerOrPhone(
    vaultReader,
    query,
    async () => {
      const path = `${PATHS.execucoes}/escopos`;
      const scopes = await responseData(ApiClient.get(path, { signal: query.signal }), routineScopes);
      // stores the allowed scopes, as the phone shows the team's list offline only if they include the team
      if (vaultReader.identity) {
        const kept = routineOfflineCoordinator.stageAndPersistScopes(vaultReader.identity, scopes);
        await kept.then(vaultReader.updateOfflineListStatus, () => {});
      }
      return scopes;
    },
    async (identity) => {
      const copy = await routineOfflineCoordinator.readScopesOffline(identity);
      return { ...copy, found: copy.data };
    },
  );
}

export async function loadRoutineRows<Kind extends RoutineKind>(
  vaultReader: VaultReader,
  kind: Kind,
  scope: RoutineScope,
  query: QueryFunctionContext,
  /** Adds data from the phone's storage to the rows. */
  finish: (rows: RoutineRows[Kind][]) => Promise<RoutineRows[Kind][]> = async (rows) => rows,
): Promise<RoutineRows[Kind][]> {
  return loadFromServerOrPhone(
    vaultReader,
    query,
    async () => {
      const request = ApiClient.get(PATHS[kind], { params: { escopo: scope }, signal: query.signal });
      const rows = await responseData(request, list(routineRows[kind]));
      if (vaultReader.identity) {
        const kept = routineOfflineCoordinator.stageAndPersistQueue(vaultReader.identity, kind, scope, rows);
        // not awaited, so that the rows appear before they are stored
        void kept.then(vaultReader.updateOfflineListStatus, () => {});
      }
      return finish(rows);
    },
    async (identity) => {
      const copy = await routineOfflineCoordinator.readQueueOffline(identity, kind, scope);
      return { ...copy, found: await finish(copy.items) };
    },
  );
}

async function loadFromServerOrPhone<Found>(
  vaultReader: VaultReader,
  query: QueryFunctionContext,
  fromServer: () => Promise<Found>,
  fromCopy: (identity: OfflineIdentity) => Promise<{ found: Found; status: RoutineOfflineStatus }>,
): Promise<Found> {
  const { identity } = vaultReader;
  if (!identity) return fromServer();
  async function readCopy(owner: OfflineIdentity): Promise<Found> {
    const { found, status } = await vaultReader.withOpenVault(owner, () => fromCopy(owner));
    vaultReader.updateOfflineListStatus(status);
    return found;
  }
  if (offlineNetworkUnavailable()) return readCopy(identity);
  return fetchOrReadPhoneCopy(query, fromServer, () => readCopy(identity));
}
