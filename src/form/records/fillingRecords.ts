/** What the server sends besides the execution itself while it is being filled. */
import { flag, type Infer, id, list, number, orNull, record, text, transform } from '../../text/data/schema';
import { executionAnswer } from './executionRecords';
import { questionType, rawFormSnapshot } from './formRecords';

/** An execution that is created automatically after this one, on a day that the worker chooses. */
export const scheduleProposal = record({
  acao_id: id,
  formulario_destino_nome: text(),
  data_programada: text(),
});
export type ScheduleProposal = Infer<typeof scheduleProposal>;

/** State of a question that the phone needs to accept its next answer offline. */
export const answerPreparation = record({
  protocol: transform(number(), (sent): 1 | 2 => (sent === 2 ? 2 : 1)),
  /** The answer will also start the execution. */
  pending_start: flag(),
  execution_id: text(),
  question_id: text(),
  answer_type: questionType,
  formulario_snapshot: orNull(rawFormSnapshot),
  base_revision: text(),
  respostas: list(executionAnswer),
  answer: orNull(executionAnswer),
});
export type AnswerPreparation = Infer<typeof answerPreparation>;
