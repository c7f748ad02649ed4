/**
 * The Portal's terms for the process viewer. All are capitalised in the same way, as many short labels stand side by
 * side.
 */
import { useMemo } from 'react';
import type { PortalVocabulary } from '../../../client/records/portal';
import { capitalizeWord } from '../../../text/words/casing';
import { type PortalWords, toPortalWords } from '../../core/vocabulary/portalWords';
import { usePortalVocabulary } from '../../core/vocabulary/usePortalWords';

/**
 * Changes both forms of five terms and passes the others on as they are. The tests call it
 * directly with a default vocabulary, as it needs no React context.
 */
export function buildProcessTerms(vocabulary: PortalVocabulary): PortalWords {
  // The generic type keeps further fields of a term, which the spread copies. Trimming has to come
  // first, or a leading space would be treated as the first letter.
  const withSameCasing = <Words extends { singular: string; plural: string }>(words: Words): Words => ({
    ...words,
    singular: capitalizeWord(words.singular.trim()),
    plural: capitalizeWord(words.plural.trim()),
  });
  return toPortalWords({
    ...vocabulary,
    execucao: withSameCasing(vocabulary.execucao),
    formulario: withSameCasing(vocabulary.formulario),
    alvo: withSameCasing(vocabulary.alvo),
    revisao: withSameCasing(vocabulary.revisao),
    classificacaoAlvo: withSameCasing(vocabulary.classificacaoAlvo),
  });
}

export function useProcessTerms(): PortalWords {
  const { vocabulary } = usePortalVocabulary();
  // Depends on the identity of the vocabulary: the terms stay the same object between renders
  // until another vocabulary object arrives.
  return useMemo(() => buildProcessTerms(vocabulary), [vocabulary]);
}
