import type { FormQuestion } from '../../../form/records/formRecords';
import { isAnswerOfEndedExecution } from '../../../offline/outbox/answerSending';
import { isRevisionConflict } from '../state/operationsOverlay';
import {
  hasFillingEnded,
  isLocalFirst,
  isSavedOnPhone,
  isWaitingForSync,
  listUnconfirmedOperations,
} from '../state/runnerFacts';
import { questionsIn, type RunnerState } from '../state/runnerState';
import { getVisibleForm, listHiddenQuestions } from '../state/visibleForm';

/**
 * Returns why the execution can't be finished yet and how the worker can solve that, or null. Ignores hidden questions
 * and, if `canSend`, answers that the finish will send.
 */
export function getFinishBlockedReason(
  state: RunnerState,
  theExecution: string,
  { canSend }: { canSend: boolean },
): string | null {
  const [undecided] = listQuestionsWithConflictingAnswers(state);
  if (undecided) {
    return `Escolha qual resposta vale em “${undecided.titulo}” antes de finalizar ${theExecution}.`;
  }
  if (!isSavedOnPhone(state) && isWaitingForSync(state)) {
    const isVisible = createVisibleQuestionFilter(state);
    const waiting = listUnconfirmedOperations(state).filter(({ question_id }) => isVisible(question_id));
    if (waiting.length === 0 && state.operationsLoaded && !hasFillingEnded(state)) return null;
    const titleOf = ({ question_id }: (typeof waiting)[number]) =>
      questionsIn(state.sections).find(({ id }) => id === question_id)?.titulo;
    // answers that were refused for good aren't sent again, even with a connection
    const refusedForGood = waiting.find((operation) => operation.state === 'CONFLICT' && titleOf(operation));
    if (refusedForGood && isAnswerOfEndedExecution(refusedForGood)) {
      return `As respostas deste aparelho chegaram tarde: ${theExecution} já não as aceitava. Confira-as e descarte-as na Fila de envio.`;
    }
    // the conflict arose while the form was open, so the other answer appears only when the form is reopened
    if (refusedForGood && isRevisionConflict(refusedForGood)) {
      return `Outra pessoa também respondeu a “${titleOf(refusedForGood)}”. A sua resposta continua guardada neste aparelho. Saia e abra ${theExecution} novamente, com internet, para escolher qual vale.`;
    }
    if (refusedForGood) {
      return `O servidor não aceitou a resposta deste aparelho para “${titleOf(refusedForGood)}”. Ela continua guardada aqui. Para finalizar ${theExecution}, acesse o sistema pelo navegador, confira as respostas e finalize por lá.`;
    }
    if (canSend) return null;
    const refused = waiting.find(({ last_error_message }) => last_error_message);
    if (refused) {
      return `O servidor não aceitou a resposta para “${titleOf(refused)}”: ${refused.last_error_message} Ela continua guardada neste aparelho. Corrija a resposta ou tente finalizar novamente mais tarde.`;
    }
    return `Não é possível finalizar ${theExecution} com respostas salvas apenas no dispositivo. Conecte-se à internet para sincronizá-las antes de finalizar.`;
  }
  return hasUnstoredPhotos(state)
    ? 'Há fotografias aguardando confirmação de custódia local. Conclua ou remova as fotos pendentes antes de finalizar.'
    : null;
}

/**
 * Lists the questions that another user has answered differently. The worker must choose an answer to each before the
 * finish, which would drop their own.
 */
export function listQuestionsWithConflictingAnswers(state: RunnerState): FormQuestion[] {
  const { conflictingDrafts } = state;
  if (Object.keys(conflictingDrafts).length === 0) return [];
  return questionsIn(getVisibleForm(state).sections).filter(({ id }) => conflictingDrafts[id]);
}

function createVisibleQuestionFilter(state: RunnerState): (questionId: string) => boolean {
  const hidden = new Set(listHiddenQuestions(state).map(({ id }) => id));
  return (id) => !hidden.has(id);
}

/** Whether the vault still lacks photos of an execution that is filled on this phone. */
function hasUnstoredPhotos(state: RunnerState): boolean {
  if (!isLocalFirst(state)) return false;
  const waiting = [
    ...state.media.captures.map(({ question_id }) => question_id),
    ...Object.keys(state.drafts).filter((id) => state.drafts[id]?.files[0]),
  ];
  return waiting.length > 0 && waiting.some(createVisibleQuestionFilter(state));
}
