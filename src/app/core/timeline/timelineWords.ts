/** The Portal's words in the forms that the sentences of a history need. */
import type { NomenclatureModel } from '../../../client/records/portal';
import { articleOf, capitalizeWord } from '../../../text/words/articles';
import { grammaticalGender } from '../../../text/words/grammaticalGender';

/**
 * Derives articles, participle and lower-case forms from the configured words, so that sentences
 * agree with whatever a Portal calls its things. The article and the participle come from the same
 * execution word and therefore match in gender.
 */
export function timelineWords(words: NomenclatureModel) {
  const execution = capitalizeWord(words.execucao.singular, 'Execução');
  const target = capitalizeWord(words.alvo.singular, 'Alvo');
  const classification = capitalizeWord(words.classificacaoAlvo.singular, 'Classificação');
  return {
    execution,
    executionArticle: articleOf(execution),
    executionLower: execution.toLocaleLowerCase('pt-BR'),
    executionsLower: words.execucao.plural.toLocaleLowerCase('pt-BR'),
    created: grammaticalGender(execution) === 'f' ? 'criada' : 'criado',
    target,
    theTarget: `${articleOf(target)} ${target}`,
    theClassification: `${articleOf(classification)} ${classification}`,
    form: capitalizeWord(words.formulario.singular, 'Formulário'),
    reviewLower: words.revisao.singular.toLocaleLowerCase('pt-BR'),
  };
}

/**
 * Inferred from the function, so a new form needs no second declaration.
 */
export type TimelineWords = ReturnType<typeof timelineWords>;
