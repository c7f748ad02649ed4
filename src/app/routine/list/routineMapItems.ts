/** The list's rows as the map takes them. */
import type { ReviewRoutineRow } from '../../../form/executionRecords';
import { routineActionLabel, runnerActionLabel } from '../../../text/words/executionWording';
import type { RoutineListRow } from '../data/routineRows';
import type { RoutineMapItem } from '../map/mapItems';
import { reviewActionLabel } from './reviewActionLabel';
import { EXECUTION_STATUS_LABELS, REVIEW_STATUS_LABELS } from './routineGroups';
import type { RoutineWords } from './routineWords';

export function executionMapItems(
  rows: RoutineListRow[],
  { words, isPhone, act }: { words: RoutineWords; isPhone: boolean; act: (row: RoutineListRow) => unknown },
): RoutineMapItem[] {
  return rows.map((row) => {
    const { local, acao_disponivel: action } = row;
    return {
      ...row,
      kind: 'EXECUCAO',
      status_label: (local?.state && local.label) || EXECUTION_STATUS_LABELS[row.status],
      acao_label: isPhone
        ? runnerActionLabel(action)
        : action
          ? routineActionLabel(action, words.Execution)
          : '',
      onAction: action ? () => act(row) : undefined,
    };
  });
}

export function reviewMapItems(
  rows: ReviewRoutineRow[],
  words: RoutineWords,
  open: (row: ReviewRoutineRow) => void,
): RoutineMapItem[] {
  return rows.map(({ usuario_id: _, ...row }) => ({
    ...row,
    kind: 'REVISAO',
    status_label: REVIEW_STATUS_LABELS[row.status],
    acao_label: reviewActionLabel(row as ReviewRoutineRow, words),
    onAction: () => open(row as ReviewRoutineRow),
  }));
}
