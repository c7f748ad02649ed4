/** What the send queue lists: everything that was finished on this phone and that the server hasn't settled yet. */
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import { isTerminalConflict } from '../../../offline/localFirst/records/errorCodes';
import { finalizedOfflineCreatedExecutions, pendingLocalEntries } from '../../../offline/routine/localWork';
import type { LocalQueueEntry } from '../data/routineRows';

interface QueueSources {
  /** In the order of sending. */
  waiting: LocalQueueEntry[];
  /** Refused by the server and kept for whoever wants to look at them. */
  retained: LocalQueueEntry[];
  /** Created on this phone, the newest first. */
  created: OfflineCreatedExecution[];
}

/** The server has refused to create an execution that this phone has created. */
const CREATION_REFUSED = 'OFFLINE_CREATION_REFUSED';

/** The download no longer agrees with the work on the phone; what has become of the execution, only the server knows. */
const UNEXPLAINED_CONFLICTS = [
  'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  'WORK_PACKAGE_STATUS_CHANGED',
  'WORK_PACKAGE_LOCAL_CONFLICT',
];

export function queueEntries({ waiting, retained, created }: QueueSources, userId: string) {
  const queued = pendingLocalEntries(waiting);
  const queuedIds = new Set(queued.map(({ id }) => id));
  const known = [...queued, ...retained.filter(({ id }) => !queuedIds.has(id))];
  const createdHere = finalizedOfflineCreatedExecutions(created, 'EQUIPE', userId);
  return [
    ...known,
    ...createdHere.map((execution, place) => ({
      ...createdEntry(execution),
      sequence: known.length + place + 1,
    })),
  ];
}

export function createdEntry(created: OfflineCreatedExecution): LocalQueueEntry {
  const refusals = { CONFLICT: 'CONFLITO', ERROR: 'ERRO_RECUPERAVEL' } as const;
  const { localId: id, syncState, createdAt } = created;
  const isRefused = syncState === 'CONFLICT' || syncState === 'ERROR';
  return {
    id,
    state: isRefused ? refusals[syncState] : 'FINALIZADA_LOCALMENTE',
    ...(isRefused && { conflictCode: CREATION_REFUSED }),
    finalizedAt: createdAt,
    workItem: null,
    execution: {
      id,
      numero_execucao: created.numeroExecucao ?? 'OFFLINE',
      formulario_nome: created.formulario_nome,
      alvo_nome: created.alvo_nome,
    },
  };
}

export const isRefusedCreation = ({ conflictCode }: LocalQueueEntry) => conflictCode === CREATION_REFUSED;

/** Whether the worker may give up what they did: only when the server doesn't want it. */
export const isDiscardable = (entry: LocalQueueEntry) =>
  isRefusedCreation(entry) || isTerminalConflict(entry.state, entry.conflictCode);

export const unexplainedConflicts = (entries: readonly LocalQueueEntry[]) =>
  entries
    .filter(
      ({ state, conflictCode }) => state === 'CONFLITO' && UNEXPLAINED_CONFLICTS.includes(conflictCode ?? ''),
    )
    .map(({ id }) => id);
