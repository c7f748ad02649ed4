/** Status of the automatic preparation: how many of the worker's executions can be filled without a connection. */
import { grantsPermission, hasGlobalRole } from '../../../client/session/permissions';
import { SessionStore } from '../../../client/session/sessionStore';
import { throwCoded } from '../../../text/data/codedErrors';
import { announceWorkPackageChange } from '../../localChanges';
import { routineOfflineCoordinator } from '../../offlineStores';
import { getOfflineContextOfCurrentUser } from '../../vault/currentContext';
import {
  isOfflineAuthorityConfigured,
  type OfflineIdentity,
  offlineNetworkUnavailable,
} from '../../vault/offlineAvailability';
import type { AutomaticPreparationStatus } from './preparationStatus';

/** Fired on the window when the status changes, with the `AutomaticPreparationStatus` as its detail. */
export const AUTOMATIC_PREPARATION_EVENT = 'tovalin-offline-auto-preparation';

let publishedStatus: AutomaticPreparationStatus | null = null;

const findUserIfOfflineSupported = () =>
  isOfflineAuthorityConfigured() ? getOfflineContextOfCurrentUser() : null;

/** Identifies the signed-in user. Null without a login, or if this device can't store executions. */
export const automaticPreparationContextKey = (): string | null => findUserIfOfflineSupported()?.key ?? null;

const discardStatusOfOtherWorker = (status: AutomaticPreparationStatus | null) =>
  status !== null && status.contextKey === automaticPreparationContextKey() ? status : null;

export const automaticPreparationStatus = () => discardStatusOfOtherWorker(publishedStatus);

/** Reads the status that the last preparation has stored on the phone. */
export async function readAutomaticPreparationStatus(): Promise<AutomaticPreparationStatus | null> {
  const worker = findCurrentWorker();
  if (!worker) return null;
  const stored = await routineOfflineCoordinator.readAutoPreparation(worker.identity);
  return discardStatusOfOtherWorker(stored as AutomaticPreparationStatus | null);
}

export function publishPreparationStatus(status: AutomaticPreparationStatus): void {
  publishedStatus = status;
  window.dispatchEvent(new CustomEvent(AUTOMATIC_PREPARATION_EVENT, { detail: status }));
}

export async function storePreparationStatus(status: AutomaticPreparationStatus): Promise<void> {
  const worker = findCurrentWorker();
  if (worker?.key !== status.contextKey) throwCoded('OFFLINE_CONTEXT_CHANGED');
  await routineOfflineCoordinator.recordAutoPreparation(worker.identity, status);
  // the worker's list shows which executions can be filled without a connection
  if (status.consulted > 0) announceWorkPackageChange(worker.identity);
}

export interface PreparationWorker {
  /** Identifies the worker's server, Portal, login and permissions. */
  key: string;
  identity: OfflineIdentity;
}

function findCurrentWorker(): PreparationWorker | null {
  const context = findUserIfOfflineSupported();
  const session = SessionStore.get();
  const permissions = session?.user.permissoes;
  const mayFill =
    grantsPermission(permissions, 'ATIVIDADES_VISUALIZAR') &&
    grantsPermission(permissions, 'EXECUCOES_RESPONDER');
  if (!context || !mayFill || hasGlobalRole(session)) return null;
  const { key, serverId, usuarioId, empresaId } = context;
  return { key, identity: { serverId, usuarioId, empresaId, canOperateExecutions: true } };
}

export const findWorkerIfConnected = () => (offlineNetworkUnavailable() ? null : findCurrentWorker());
