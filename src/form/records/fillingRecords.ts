/** What the server says beside the execution while somebody fills it. */
import { flag, type Infer, id, list, number, orNull, record, text, transform } from '../../text/data/schema';
import { executionAnswer } from './executionRecords';
import { questionType, sentForm } from './formRecords';

/** An execution that follows by itself once this one is finished, on a day that the worker chooses. */
export const scheduleProposal = record({
  acao_id: id,
  formulario_destino_nome: text(),
  data_programada: text(),
});
export type ScheduleProposal = Infer<typeof scheduleProposal>;

/** What the next answer to a question has to build on when it is given without a connection. */
export const answerPreparation = record({
  protocol: transform(number(), (sent): 1 | 2 => (sent === 2 ? 2 : 1)),
  /** The answer will start the execution, too. */
  pending_start: flag(),
  execution_id: text(),
  question_id: text(),
  answer_type: questionType,
  formulario_snapshot: orNull(sentForm),
  base_revision: text(),
  respostas: list(executionAnswer),
  answer: orNull(executionAnswer),
});
export type AnswerPreparation = Infer<typeof answerPreparation>;
