import {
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
  const isPastAnswers = created.refusedStep === 'evidence' || created.refusedStep === 'finish';
  return {
    state: created.syncState === 'CONFLICT' ? 'CONFLITO' : 'ERRO_RECUPERAVEL',
    conflictCode: CREATION_REFUSED,
    refusal,
    ...(created.localStatus !== 'FINALIZADA_LOCALMENTE' && { isStillOpen: true }),
    ...(isPastAnswers && { isCompletable: true }),
  };
}

export const isRefusedCreation = ({ conflictCode }: LocalQueueEntry) =>
  conflictCode === CREATION_REFUSED || conflictCode === SENT_IN_PART;

/** Nothing of it can be sent any more. */
export const isSettledCreation = ({ conflictCode }: LocalQueueEntry) => conflictCode === SENT_IN_PART;
