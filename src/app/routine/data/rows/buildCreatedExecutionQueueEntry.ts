/*
 * Turns the record of an execution created on this phone into a send queue entry. Id and names are
 * copied from the record under its local id, while state, refusal text and flags come from one
 * chain of checks whose order decides the result.
 */
import {
  formatRefusals,
  isExecutionEndedElsewhere,
  isExecutionPartlySent,
  isExecutionRefused,
} from '../../../../offline/creation/createdRefusals';
import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import type { LocalQueueEntry } from './routineRows';

export function buildCreatedExecutionQueueEntry(created: OfflineCreatedExecution): LocalQueueEntry {
  const { localId: id } = created;
  return {
    id,
    saveStrategy: 'created',
    ...buildQueueEntryState(created),
    ...(!created.serverExecutionId && { isOnlyHere: true }),
    workItem: null,
    execution: {
      id,
      numero_execucao: created.numeroExecucao ?? 'OFFLINE',
      formulario_nome: created.formulario_nome,
      alvo_nome: created.alvo_nome,
    },
  };
}

/**
 * The first matching case wins: partly sent, not refused, ended elsewhere, then a refusal that may
 * still be dealt with.
 */
function buildQueueEntryState(
  created: OfflineCreatedExecution,
): Omit<LocalQueueEntry, 'id' | 'workItem' | 'execution'> {
  const refusal = formatRefusals(created);
  if (isExecutionPartlySent(created)) {
    return { state: 'CONFLITO', conflictCode: 'OFFLINE_CREATION_SENT_IN_PART', isUnwanted: true, refusal };
  }
  // A refusal text can exist although the execution doesn't count as refused. It is then shown
  // without changing the state.
  if (!isExecutionRefused(created)) return { state: 'FINALIZADA_LOCALMENTE', ...(refusal && { refusal }) };
  if (isExecutionEndedElsewhere(created)) {
    return { state: 'CONFLITO', conflictCode: created.errorCode, isUnwanted: true, refusal };
  }
  // An unfinished execution stays open for filling. A finished one refused at 'answers' becomes
  // completable, while one refused at a step outside COMPLETABLE_STEPS gets neither flag.
  const isFinished = created.localStatus === 'FINALIZADA_LOCALMENTE';
  return {
    state: created.syncState === 'CONFLICT' ? 'CONFLITO' : 'ERRO_RECUPERAVEL',
    refusal,
    ...(!isFinished && { isStillOpen: true }),
    ...(isFinished && COMPLETABLE_STEPS.includes(created.refusedStep) && { isCompletable: true }),
  };
}

/** If the server refuses one of these upload steps, the worker can correct the entries in the form. */
const COMPLETABLE_STEPS: readonly OfflineCreatedExecution['refusedStep'][] = [
  'answers',
  'evidence',
  'finish',
];
