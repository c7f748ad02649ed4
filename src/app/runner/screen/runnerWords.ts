/** The Portal's words, as the sentences around a form need them. */
import type { NomenclatureModel } from '../../../client/records/portal';
import { articleOf } from '../../../text/words/articles';

export interface RunnerWords {
  /** "Visita" */
  Execution: string;
  execution: string;
  Executions: string;
  executions: string;
  /** "a visita" */
  theExecution: string;
  article: string;
  /**
   * Keeps its capitals, unlike `execution` and `form`.
   */
  routine: string;
  Target: string;
  form: string;
}

/**
 * Derives all forms from the configured nomenclature. 'Visita' gives `execution` 'visita' and,
 * with the article 'a', `theExecution` 'a visita'. An empty name of the routine, target or form is
 * replaced by a fixed word.
 */
export function runnerWords({ execucao, rotina, alvo, formulario }: NomenclatureModel): RunnerWords {
  // The fixed locale makes the result independent of the device's language.
  const lower = (word: string) => word.toLocaleLowerCase('pt-BR');
  const Execution = execucao.singular;
  const execution = lower(Execution);
  return {
    Execution,
    execution,
    Executions: execucao.plural,
    executions: lower(execucao.plural),
    theExecution: `${articleOf(Execution)} ${execution}`,
    article: articleOf(Execution),
    routine: rotina.label || 'Meu Trabalho',
    Target: alvo.singular || 'Alvo',
    form: lower(formulario.singular || 'Formulário'),
  };
}
