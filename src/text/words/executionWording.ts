/** Labels and error texts for executions; `execution` is the Portal's own term for one. */
import { inflect, phrase } from './agreement';
import { lowerCase, upperFirst } from './casing';

interface LoadFailure {
  code?: string | null;
  status?: number | null;
}

/** Shows `detail` as the reason, unless the execution doesn't exist. */
export function executionLoadErrorMessage(execution: string, detail: string, failure: LoadFailure): string {
  const isMissing = failure.code === 'EXECUTION_NOT_FOUND' || failure.status === 404;
  const reason = isMissing ? `${upperFirst(execution)} não ${inflect('encontrada', execution)}.` : detail;
  return `Não foi possível carregar ${phrase('a', lowerCase(execution))}. ${reason}`.trim();
}

const ACTION_VERBS: Record<string, string> = {
  INICIAR: 'Iniciar',
  CONTINUAR: 'Continuar',
  CORRIGIR: 'Corrigir',
};

/** Label for opening a row; without an action, the execution is only viewed. */
export function runnerActionLabel(action: string | null | undefined, execution: string): string {
  const verb = ACTION_VERBS[action ?? ''];
  return verb ? `${verb} preenchimento` : `Visualizar ${execution}`;
}

/** The label of a card's action button. */
export function routineActionLabel(action: string, execution: string): string {
  return `${ACTION_VERBS[action] ?? 'Corrigir'} ${execution}`;
}
