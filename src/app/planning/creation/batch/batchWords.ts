/*
 * Extends the general creation words with phrases about batches, made to agree with the configured
 * names for targets and executions. The hook reads the nomenclature and the creation words,
 * derives gender and articles from them, and returns fixed texts along with functions for texts
 * that depend on a count.
 */
import { countText } from '../../../../text/numbers';
import {
  articleOf,
  articlesOf,
  contractionDoOf,
  demonstrativeOf,
  noneOf,
} from '../../../../text/words/articles';
import { grammaticalGender } from '../../../../text/words/grammaticalGender';
import { usePortalNomenclature } from '../../../core/vocabulary/usePortalNomenclature';
import { lowerFirst } from '../../../targets/targetRecord';
import { useCreationWords } from '../creationWords';

/** The Portal's words for whoever creates many executions at once. */
export function useBatchWords() {
  const { alvo, execucao } = usePortalNomenclature().nomenclaturas;
  const words = useCreationWords();
  const { Target, Targets, execution } = words;
  const targets = lowerFirst(Targets);
  // An empty `quality` adds nothing, not even a space. The plural just appends an "s", so pass
  // only words that form it that way, such as "criado".
  const records = (count: number, quality = '') =>
    countText(
      count,
      `registro de ${execution}${quality && ` ${quality}`}`,
      `registros de ${execution}${quality && ` ${quality}s`}`,
    );
  // the article, too
  const o = grammaticalGender(alvo.singular) === 'f' ? 'a' : 'o';
  return {
    ...words,
    Executions: execucao.plural,
    theExecutions: `${articlesOf(execucao.singular)} ${words.executions}`,
    theFormName: `${articleOf(words.Form)} ${words.Form}`,
    thisForm: `${demonstrativeOf(words.Form)} ${words.Form}`,
    targets,
    theTargets: `${o}s ${Targets}`,
    allChosenTargets: `tod${o}s ${o}s ${Targets} selecionad${o}s`,
    fitChosenTargets: `${o}s ${Targets} apt${o}s selecionad${o}s`,
    ofTheChosenTargets: `${contractionDoOf(alvo.singular)}s ${targets} selecionad${o}s`,
    eachChosenTarget: `cada ${Target} selecionad${o}`,
    noTargetChosen: `${noneOf(alvo.singular, true)} ${words.target} selecionad${o}`,
    countedTargets: (count: number) => countText(count, Target, Targets),
    records,
    created: (count: number) => records(count, 'criado'),
    failures: (count: number) => countText(count, 'falha', 'falhas'),
  };
}

export type BatchWords = ReturnType<typeof useBatchWords>;
