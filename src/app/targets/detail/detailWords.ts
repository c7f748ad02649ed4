/*
 * Turns the Portal's nomenclature into a flat set of words, with lower-case forms for use within
 * sentences. The hook fetches the nomenclature and the plain function derives the words from it on
 * each call.
 */
import type { NomenclatureModel } from '../../../client/records/portal';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';

/** The Portal's words as the sentences of this page hold them. */
export function useDetailWords() {
  const { nomenclaturas } = usePortalNomenclature();
  return detailWords(nomenclaturas);
}

function detailWords(nomenclature: NomenclatureModel) {
  const { alvo, execucao, responsaveis, classificacaoAlvo } = nomenclature;
  // Names the locale, so that the result doesn't depend on the device's language.
  const lower = (word: string) => word.toLocaleLowerCase('pt-BR');
  return {
    nomenclature,
    target: alvo.singular,
    targetLower: lower(alvo.singular),
    targetsLower: lower(alvo.plural),
    executions: execucao.plural,
    executionLower: lower(execucao.singular),
    executionsLower: lower(execucao.plural),
    responsibles: responsaveis.plural,
    responsiblesLower: lower(responsaveis.plural),
    classificationsLower: lower(classificacaoAlvo.plural),
  };
}

export type DetailWords = ReturnType<typeof detailWords>;
