/** What the server doesn't take of the outbox, by execution, for the places where the worker looks. */
import type { RoutineRow } from '../../form/records/executionRecords';
import { isExecutionOver } from './answerSending';
import { readOperations } from './outboxStorage';
import { findStructure, type OutboxTransaction } from './runnerStructures';

export interface RefusedAnswers {
  id: string;
  /** It has ended without these answers, or was given to somebody else: the worker may give them up. */
  isOver: boolean;
  /** The server's own. */
  sentence: string;
  /** As it was when it was last opened here. */
  execution: Pick<RoutineRow, 'id' | 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;
}

export async function listRefusedAnswers(tx: OutboxTransaction): Promise<RefusedAnswers[]> {
  const refused = (await readOperations(tx)).filter(
    ({ state, last_error_code }) =>
      // where somebody else has changed the answer, the form says so: nothing else can be done about it
      state !== 'CONFIRMED' && last_error_code && last_error_code !== 'OFFLINE_REVISION_CONFLICT',
  );
  return Promise.all(
    [...new Set(refused.map(({ execution_id }) => execution_id))].map(async (id) => {
      const own = refused.filter(({ execution_id }) => execution_id === id);
      const told = own.find(isExecutionOver) ?? own[0];
      const copy = await findStructure(tx, id);
      return {
        id,
        isOver: own.some(isExecutionOver),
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
