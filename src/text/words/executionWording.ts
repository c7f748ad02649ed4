/** What screens call an execution's actions and failures. */
import { grammaticalGender } from './grammaticalGender';

interface LoadFailure {
  code?: string | null;
  status?: number | null;
}

/** `word` is the Portal's name for an execution, `detail` the sentence that explains any other failure. */
export function executionLoadErrorMessage(word: string, detail: string, failure: LoadFailure): string {
  const name = word.trim() || 'Execução';
  const ending = grammaticalGender(name) === 'f' ? 'a' : 'o';
  const isMissing = failure.code === 'EXECUTION_NOT_FOUND' || failure.status === 404;
  const reason = isMissing ? `${name} não encontrad${ending}.` : detail;
  return `Não foi possível carregar ${ending} ${name.toLocaleLowerCase('pt-BR')}. ${reason}`.trim();
}

const ACTION_VERBS: Record<string, string> = {
  INICIAR: 'Iniciar',
  CONTINUAR: 'Continuar',
  CORRIGIR: 'Corrigir',
};

/** Names what opening a row does; without an action it only shows the execution. */
export function runnerActionLabel(action: string | null | undefined): string {
  const verb = ACTION_VERBS[action ?? ''];
  return verb ? `${verb} preenchimento` : 'Visualizar execução';
}

/** The label of a card's action button, in the Portal's word for an execution. */
export function routineActionLabel(action: string, word: string): string {
  return `${ACTION_VERBS[action] ?? 'Corrigir'} ${word.trim().toLocaleLowerCase('pt-BR') || 'tarefa'}`;
}
