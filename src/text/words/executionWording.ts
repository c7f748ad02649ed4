/** What screens call an execution's actions and failures; `execution` is the Portal's word for one. */
import { inflect, phrase } from './agreement';
import { lowerCase, upperFirst } from './casing';

interface LoadFailure {
  code?: string | null;
  status?: number | null;
}

/** `execution` as the Portal writes it; `detail` explains any other failure than a missing execution. */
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

/** Names what opening a row does; without an action it only shows the execution. */
export function runnerActionLabel(action: string | null | undefined, execution: string): string {
  const verb = ACTION_VERBS[action ?? ''];
  return verb ? `${verb} preenchimento` : `Visualizar ${execution}`;
}

/** The label of a card's action button. */
export function routineActionLabel(action: string, execution: string): string {
  return `${ACTION_VERBS[action] ?? 'Corrigir'} ${execution}`;
}
