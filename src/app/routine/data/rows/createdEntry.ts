import {
  CREATED_CANCELLED,
  CREATED_GONE,
  isEndedElsewhere,
  isRefused,
  isSentInPart,
  type OfflineCreatedExecution,
} from '../../../../offline/creation/creationRecords';
import { refusalText } from '../../../../offline/creation/refusalText';
import type { LocalQueueEntry } from './routineRows';

/** The server has refused an execution that this phone has created, or some of its answers. */
const CREATION_REFUSED = 'OFFLINE_CREATION_REFUSED';
const SENT_IN_PART = 'OFFLINE_CREATION_SENT_IN_PART';

/** An execution that was created on this phone, as an entry of the send queue. */
export function createdEntry(created: OfflineCreatedExecution): LocalQueueEntry {
  const { localId: id } = created;
  return {
    id,
    ...stateOf(created),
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

function stateOf(
  created: OfflineCreatedExecution,
): Pick<LocalQueueEntry, 'state' | 'conflictCode' | 'refusal' | 'isStillOpen' | 'isCompletable'> {
  const refusal = refusalText(created);
  if (isSentInPart(created)) return { state: 'CONFLITO', conflictCode: SENT_IN_PART, refusal };
  if (!isRefused(created)) return { state: 'FINALIZADA_LOCALMENTE', ...(refusal && { refusal }) };
  if (isEndedElsewhere(created)) return { state: 'CONFLITO', conflictCode: created.errorCode, refusal };
  const isFinished = created.localStatus === 'FINALIZADA_LOCALMENTE';
  return {
    state: created.syncState === 'CONFLICT' ? 'CONFLITO' : 'ERRO_RECUPERAVEL',
    conflictCode: CREATION_REFUSED,
    refusal,
    ...(!isFinished && { isStillOpen: true }),
    ...(isFinished && COMPLETABLE.includes(created.refusedStep) && { isCompletable: true }),
  };
}

/** The server has the execution, and whoever opens its form there can do something about the refusal. */
const COMPLETABLE: readonly OfflineCreatedExecution['refusedStep'][] = ['answers', 'evidence', 'finish'];

const SETTLED: readonly unknown[] = [SENT_IN_PART, CREATED_CANCELLED, CREATED_GONE];

/** Nothing of it can be sent any more. */
export const isSettledCreation = ({ conflictCode }: LocalQueueEntry) => SETTLED.includes(conflictCode);

export const isRefusedCreation = (entry: LocalQueueEntry) =>
  entry.conflictCode === CREATION_REFUSED || isSettledCreation(entry);
