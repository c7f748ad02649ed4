import { isExecutionOver } from '../../../offline/outbox/answerSending';
import { isOverruled } from '../state/operationsOverlay';
import { isLocal, isMediaWaiting, isWaitingForSync, unconfirmedOperations } from '../state/runnerFacts';
import { questionsIn, type RunnerState } from '../state/runnerState';

/**
 * Why the execution can't be finished on this device yet, and what the worker can do about it. Answers that only wait
 * to be sent are no obstacle as long as the finish can take them along.
 */
export function finishObstacle(
  state: RunnerState,
  theExecution: string,
  { canSend }: { canSend: boolean },
): string | null {
  if (!isLocal(state) && isWaitingForSync(state)) {
    const waiting = unconfirmedOperations(state);
    const titleOf = ({ question_id }: (typeof waiting)[number]) =>
      questionsIn(state.sections).find(({ id }) => id === question_id)?.titulo;
    // it isn't sent from here any more, with or without a connection
    const conflict = waiting.find((operation) => operation.state === 'CONFLICT' && titleOf(operation));
    if (conflict && isExecutionOver(conflict)) {
      return `As respostas deste aparelho chegaram tarde: ${theExecution} já não as aceitava. Confira-as e descarte-as na Fila de envio.`;
    }
    if (conflict && state.rivals[conflict.question_id]) {
      return `Escolha qual resposta vale em “${titleOf(conflict)}” antes de finalizar ${theExecution}.`;
    }
    // it came while the form was open, which was read before
    if (conflict && isOverruled(conflict)) {
      return `Outra pessoa também respondeu a “${titleOf(conflict)}”. A sua resposta continua guardada neste aparelho. Saia e abra ${theExecution} novamente, com internet, para escolher qual vale.`;
    }
    if (conflict) {
      return `O servidor não aceitou a resposta deste aparelho para “${titleOf(conflict)}”. Ela continua guardada aqui. Para finalizar ${theExecution}, acesse o sistema pelo navegador, confira as respostas e finalize por lá.`;
    }
    if (canSend) return null;
    const refused = waiting.find(({ last_error_message }) => last_error_message);
    if (refused) {
      return `O servidor não aceitou a resposta para “${titleOf(refused)}”: ${refused.last_error_message} Ela continua guardada neste aparelho. Corrija a resposta ou tente finalizar novamente mais tarde.`;
    }
    return `Não é possível finalizar ${theExecution} com respostas salvas apenas no dispositivo. Conecte-se à internet para sincronizá-las antes de finalizar.`;
  }
  return isMediaWaiting(state)
    ? 'Há fotografias aguardando confirmação de custódia local. Conclua ou remova as fotos pendentes antes de finalizar.'
    : null;
}
