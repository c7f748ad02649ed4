/*
 * Turns the Portal's configurable nouns for executions, targets and forms into ready phrases.
 * Articles, contractions and participles follow the grammatical gender of the configured noun, so
 * screens don't have to work out agreement themselves. The hook passes the current nomenclature to
 * the plain function, which can also be called without React.
 */
import type { NomenclatureModel } from '../../client/records/portal';
import { articleOf, contractionAoOf, contractionDoOf, demonstrativeOf } from '../../text/words/articles';
import { grammaticalGender } from '../../text/words/grammaticalGender';
import { usePortalNomenclature } from '../core/vocabulary/usePortalNomenclature';

const lower = (word: string) => word.toLocaleLowerCase('pt-BR');

/** The Portal's words as the list of executions and what is done from it use them. */
export function planningWords({ execucao, alvo, formulario }: NomenclatureModel) {
  // Looked up once here because `agreeing` needs it at each call. If the noun is feminine,
  // `agreeing('nova', 'novo')` gives 'nova'.
  const isFeminine = grammaticalGender(execucao.singular) === 'f';
  return {
    Executions: execucao.plural,
    executions: lower(execucao.plural),
    execution: lower(execucao.singular),
    toTheExecution: `${contractionAoOf(execucao.singular)} ${lower(execucao.singular)}`,
    thisExecution: `${demonstrativeOf(execucao.singular, true)} ${lower(execucao.singular)}`,
    /** The form of a word that agrees with the one for an execution. */
    agreeing: (feminine: string, masculine: string) => (isFeminine ? feminine : masculine),
    Target: alvo.singular,
    Targets: alvo.plural,
    target: lower(alvo.singular),
    theTarget: `${articleOf(alvo.singular)} ${lower(alvo.singular)}`,
    linkedTarget: grammaticalGender(alvo.singular) === 'f' ? 'vinculada' : 'vinculado',
    ofTheTarget: `${contractionDoOf(alvo.singular)} ${alvo.singular}`,
    Form: formulario.singular,
    Forms: formulario.plural,
    form: lower(formulario.singular),
    filledForm: grammaticalGender(formulario.singular) === 'f' ? 'preenchida' : 'preenchido',
  };
}

/**
 * Derived from the returned object, so a word added there is typed for its users at once.
 */
export type PlanningWords = ReturnType<typeof planningWords>;

export function usePlanningWords(): PlanningWords {
  // Builds a new object at each call, so don't use the result as an effect dependency.
  return planningWords(usePortalNomenclature().nomenclaturas);
}
