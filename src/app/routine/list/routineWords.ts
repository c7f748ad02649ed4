import type { NomenclatureModel } from '../../../client/records/portal';
import { articleOf, contractionDoOf, noneOf as noOf } from '../../../text/words/articles';

const lower = (word: string) => word.toLocaleLowerCase('pt-BR');

/** "Nenhuma visita", "Nenhum chamado" */
export const noneOf = (word: string) => `${noOf(word, true)} ${lower(word)}`;

/** The Portal's words as the worker's list puts them into its sentences. */
export function routineWords({ execucao, revisao, alvo, formulario, rotina }: NomenclatureModel) {
  const Execution = execucao.singular;
  return {
    routine: rotina.label,
    Execution,
    execution: lower(Execution),
    /** "a" or "o", with which participles end as well. */
    article: articleOf(Execution),
    /** "da" or "do" */
    of: contractionDoOf(Execution),
    Executions: execucao.plural,
    executions: lower(execucao.plural),
    Review: revisao.singular,
    review: lower(revisao.singular),
    Reviews: revisao.plural,
    reviews: lower(revisao.plural),
    Target: alvo.singular,
    Targets: alvo.plural,
    Form: formulario.singular,
  };
}

export type RoutineWords = ReturnType<typeof routineWords>;
