/** What screens call an execution's actions and failures; `execution` is the Portal's word for one. */
import { agree, phrase } from './agreement';
import { capitalizeWord } from './casing';

interface LoadFailure {
  code?: string | null;
  status?: number | null;
}

/** `detail` is the sentence that explains any other failure than a missing execution. */
export function executionLoadErrorMessage(execution: string, detail: string, failure: LoadFailure): string {
  const isMissing = failure.code === 'EXECUTION_NOT_FOUND' || failure.status === 404;
  const reason = isMissing ? `${capitalizeWord(execution)} não ${agree('encontrada', execution)}.` : detail;
  return `Não foi possível carregar ${phrase('a', execution)}. ${reason}`.trim();
}

const ACTION_VERBS: Record<string, string> = {
  INICIAR: 'Iniciar',
  CONTINUAR: 'Continuar',
  CORRIGIR: 'Corrigir',
};

/** Names what opening a row does; without an action it only shows the execution. */
export function runnerActionLabel(action: string | null | undefined, execution: string): string {
  const verb = ACTION_VERBS[action ?? ''];
  return verb ? `${verb} preenchimento` : `Visualizar ${execution}`;
}

/** The label of a card's action button. */
export function routineActionLabel(action: string, execution: string): string {
  return `${ACTION_VERBS[action] ?? 'Corrigir'} ${execution}`;
}
