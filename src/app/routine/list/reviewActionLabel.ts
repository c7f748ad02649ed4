import type { ReviewRoutineRow } from '../../../form/executionRecords';
import type { RoutineWords } from './routineWords';

export const reviewActionLabel = ({ acao_disponivel }: ReviewRoutineRow, words: RoutineWords) =>
  acao_disponivel === 'REVISAR' ? `Revisar ${words.execution}` : `Continuar ${words.review}`;
