import { isLocal, isMediaWaiting, isWaitingForSync } from '../state/runnerFacts';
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
    const conflicts = state.operations.filter((operation) => operation.state === 'CONFLICT');
    const refused = questionsIn(state.sections).find(({ id }) =>
      conflicts.some(({ question_id }) => question_id === id),
    );
    // neither it nor what follows it is sent from here any more, with or without a connection
    if (refused) {
      return `O servidor não aceitou a resposta deste aparelho para “${refused.titulo}”. Ela continua guardada aqui. Para finalizar ${theExecution}, acesse o sistema pelo navegador, confira as respostas e finalize por lá.`;
    }
    if (canSend) return null;
    return `Não é possível finalizar ${theExecution} com respostas salvas apenas no dispositivo. Conecte-se à internet para sincronizá-las antes de finalizar.`;
  }
  return isMediaWaiting(state)
    ? 'Há fotografias aguardando confirmação de custódia local. Conclua ou remova as fotos pendentes antes de finalizar.'
    : null;
}
