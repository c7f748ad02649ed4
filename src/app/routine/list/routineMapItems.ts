/*
 * Turns rows of the routine into items for the map, one item per row and in the same order. Each
 * item keeps the fields of its row and adds a kind, finished label texts and a callback bound to
 * that row.
 */
import type { ReviewRoutineRow } from '../../../form/records/executionRecords';
import { EXECUTION_STATUSES, getStatusLabel, REVIEW_STATUSES } from '../../../form/statuses';
import { routineActionLabel, runnerActionLabel } from '../../../text/words/executionWording';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { RoutineListRow } from '../data/rows/routineRows';
import type { RoutineMapItem } from '../map/work/mapItems';
import { reviewActionLabel } from './reviewActionLabel';

export function toExecutionMapItems(
  rows: RoutineListRow[],
  {
    words,
    isPhone,
    performAction,
  }: { words: PortalWords; isPhone: boolean; performAction: (row: RoutineListRow) => unknown },
): RoutineMapItem[] {
  return rows.map((row) => {
    const { local, acao_disponivel: action } = row;
    // The local label wins over the row's status unless `local.state` or the label itself is
    // empty. Without an action, the desktop label is empty and `onAction` is undefined, while on a
    // phone `runnerActionLabel` still receives the missing action and supplies the text.
    return {
      ...row,
      kind: 'EXECUCAO',
      status_label: (local?.state && local.label) || getStatusLabel(EXECUTION_STATUSES, row.status),
      acao_label: isPhone
        ? runnerActionLabel(action, words.execution)
        : action
          ? routineActionLabel(action, words.execution)
          : '',
      onAction: action ? () => performAction(row) : undefined,
    };
  });
}

export function toReviewMapItems(
  rows: ReviewRoutineRow[],
  words: PortalWords,
  open: (row: ReviewRoutineRow) => void,
): RoutineMapItem[] {
  return rows.map((row) => ({
    ...row,
    usuario_id: '',
    kind: 'REVISAO',
    status_label: getStatusLabel(REVIEW_STATUSES, row.status),
    acao_label: reviewActionLabel(row, words),
    // Set for each review whatever its status, whereas an execution needs an available action.
    onAction: () => open(row),
  }));
}
