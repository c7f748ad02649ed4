/*
 * Words a review's action button: it names the execution if the review has yet to begin, and the
 * review itself otherwise.
 */
import type { ReviewRoutineRow } from '../../../form/records/executionRecords';
import type { PortalWords } from '../../core/vocabulary/portalWords';

export const reviewActionLabel = ({ acao_disponivel }: ReviewRoutineRow, words: PortalWords) =>
  acao_disponivel === 'REVISAR' ? `Revisar ${words.execution}` : `Continuar ${words.review}`;
