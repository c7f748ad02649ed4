/** Answers in the outbox that the server refuses, by execution, for the worker's lists. */
import type { RoutineRow } from '../../form/records/executionRecords';
import { isAnswerOfEndedExecution } from './answerSending';
import { readOutboxOperations } from './outboxStorage';
import { findCachedExecution, type OutboxTransaction } from './runnerStructures';

export interface RefusedAnswers {
  id: string;
  /** The execution has ended or was given to another worker, so these answers can be discarded. */
  isOver: boolean;
  /** The server's explanation. */
  sentence: string;
  /** The execution as it was last opened on this phone. */
  execution: Pick<RoutineRow, 'id' | 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;
}

export async function listRefusedAnswers(tx: OutboxTransaction): Promise<RefusedAnswers[]> {
  const refused = (await readOutboxOperations(tx)).filter(
    ({ state, last_error_code }) =>
      // leaves out conflicts, as the form asks the worker which answer to keep
      state !== 'CONFIRMED' && last_error_code && last_error_code !== 'OFFLINE_REVISION_CONFLICT',
  );
  return Promise.all(
    [...new Set(refused.map(({ execution_id }) => execution_id))].map(async (id) => {
      const own = refused.filter(({ execution_id }) => execution_id === id);
      const told = own.find(isAnswerOfEndedExecution) ?? own[0];
      const copy = await findCachedExecution(tx, id);
      return {
        id,
        isOver: own.some(isAnswerOfEndedExecution),
        sentence: told?.last_error_message ?? '',
        execution: copy?.structure.execution ?? {
          id,
          numero_execucao: id,
          formulario_nome: '',
          alvo_nome: '',
        },
      };
    }),
  );
}
