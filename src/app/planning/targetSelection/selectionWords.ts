/*
 * Derives the wording for choosing targets from the configured nomenclature. The gender of the
 * singular noun decides the endings and articles, so that phrases agree with whatever a target is
 * called.
 */
import type { NomenclatureModel } from '../../../client/records/portal';
import { noneOf } from '../../../text/words/articles';
import { grammaticalGender } from '../../../text/words/grammaticalGender';
import { buildTargetLabelSet, type TargetLabelSet } from '../../targets/targetRecord';

/** The Portal's words for whoever chooses targets. */
export interface SelectionWords {
  labels: TargetLabelSet;
  /**
   * Both labels of responsibles are taken over as configured, without a change of case.
   */
  mainResponsible: string;
  supportResponsible: string;
  /** "Nenhuma loja encontrada" */
  noneFound: (quality: string) => string;
  /** "todas as lojas" */
  allTargets: string;
}

export function selectionWords(nomenclature: NomenclatureModel): SelectionWords {
  const labels = buildTargetLabelSet(nomenclature);
  const { targetSingularLower: target, targetPluralLower: targets } = labels;
  const isFeminine = grammaticalGender(target) === 'f';
  return {
    labels,
    mainResponsible: nomenclature.responsavelPrincipal.label,
    supportResponsible: nomenclature.responsavelApoio.label,
    noneFound: (quality) =>
      `${noneOf(target, true)} ${target} ${quality}${isFeminine ? 'encontrada' : 'encontrado'}`,
    allTargets: `${isFeminine ? 'todas as' : 'todos os'} ${targets}`,
  };
}
