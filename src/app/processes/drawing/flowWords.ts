/** The viewer's many short labels stand side by side, so it writes all words alike, whatever capitals the Portal uses. */
import { useMemo } from 'react';
import type { NomenclatureModel } from '../../../client/records/portal';
import { capitalizeWord } from '../../../text/words/casing';
import { type PortalWords, portalWords } from '../../core/vocabulary/portalWords';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';

/**
 * Only the `singular` and `plural` of five terms change. Their other fields, and the rest of the
 * nomenclature, reach `portalWords` as they came.
 */
export function flowWords(nomenclature: NomenclatureModel): PortalWords {
  // Trims before it capitalizes, so that a leading space can't take the place of the first letter.
  // The spread comes first, or it would overwrite the new forms.
  const alike = <Words extends { singular: string; plural: string }>(words: Words): Words => ({
    ...words,
    singular: capitalizeWord(words.singular.trim()),
    plural: capitalizeWord(words.plural.trim()),
  });
  return portalWords({
    ...nomenclature,
    execucao: alike(nomenclature.execucao),
    formulario: alike(nomenclature.formulario),
    alvo: alike(nomenclature.alvo),
    revisao: alike(nomenclature.revisao),
    classificacaoAlvo: alike(nomenclature.classificacaoAlvo),
  });
}

export function useFlowWords(): PortalWords {
  const { nomenclaturas } = usePortalNomenclature();
  // Builds the words again only if the nomenclature is another object, so renders in between get
  // the same result.
  return useMemo(() => flowWords(nomenclaturas), [nomenclaturas]);
}
