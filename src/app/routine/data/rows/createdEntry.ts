import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import type { LocalQueueEntry } from './routineRows';

/** The server has refused to create an execution that this phone has created. */
const CREATION_REFUSED = 'OFFLINE_CREATION_REFUSED';
const REFUSALS = { CONFLICT: 'CONFLITO', ERROR: 'ERRO_RECUPERAVEL' } as const;

/** An execution that was created and finished on this phone, as an entry of the send queue. */
export function createdEntry(created: OfflineCreatedExecution): LocalQueueEntry {
  const { localId: id, syncState } = created;
  const isRefused = syncState === 'CONFLICT' || syncState === 'ERROR';
  return {
    id,
    state: isRefused ? REFUSALS[syncState] : 'FINALIZADA_LOCALMENTE',
    ...(isRefused && { conflictCode: CREATION_REFUSED }),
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
