/*
 * Draws one execution as a card, with its number, status, form, target, date and score, and its
 * buttons below. Tapping the card opens the result, while the buttons call the other handlers.
 * Which buttons appear depends on the row and the user's rights, as decided by the functions in
 * executionActions.
 */
import { Button, Stack, Typography } from '@mui/material';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { scheduledDateTimeText } from '../../../../text/time/scheduledDateTime';
import type { ExecutionStart } from '../../../core/executions/useStartExecution';
import { RecordCard } from '../../../core/grid/cards/RecordCard';
import { RowCheckbox } from '../../../core/grid/table/SelectionCheckboxes';
import type { RowSelection } from '../../../core/grid/table/useRowSelection';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import type { PlanningRights } from '../../planningRights';
import { formatTarget } from '../columns/executionTexts';
import {
  canEditExecution,
  getStartOrFillAction,
  type RowHandlers,
  runStartOrFillAction,
} from '../executionActions';
import { getExecutionCardId } from './getExecutionCardId';

interface ExecutionCardProps {
  row: ExecutionSummary;
  rights: PlanningRights;
  handlers: RowHandlers;
  /** The execution that is being started, on this card or another one. */
  start: ExecutionStart | null;
  /**
   * Without it the card shows the plain number and no checkbox.
   */
  selection?: RowSelection<ExecutionSummary>;
}

export function ExecutionCard({ row, rights, handlers, start, selection }: ExecutionCardProps) {
  // This is '—' if the execution has no due date; the card then shows the creation time in its
  // place, still under the label 'Programada'.
  const scheduledText = scheduledDateTimeText(
    row.data_programada_data,
    row.data_programada_hora,
    row.data_programada,
  );
  // Built once because it is used in two places: as the content of the checkbox, or alone when
  // rows can't be selected.
  const number = (
    <Typography variant="body2" sx={{ fontWeight: 700 }}>
      ID {formatExecutionNumber(row.numero_execucao)}
    </Typography>
  );
  // The element id must come from getExecutionCardId, since the list finds the card by it when
  // scrolling back. The score is compared with null, so a score of 0 is still shown.
  return (
    <RecordCard
      id={getExecutionCardId(row.id)}
      isSelected={selection?.has(row)}
      onOpen={() => handlers.openResult(row.id)}
      actions={<ExecutionCardActions {...{ row, rights, handlers, start }} />}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
        {selection ? (
          <RowCheckbox row={row} selection={selection}>
            {number}
          </RowCheckbox>
        ) : (
          number
        )}
        <StatusChip value={row.status} compact />
      </Stack>
      <div>
        <Typography noWrap title={textOrDash(row.formulario_nome)} sx={{ fontWeight: 700 }}>
          {textOrDash(row.formulario_nome)}
        </Typography>
        <Typography noWrap variant="body2" title={formatTarget(row)}>
          {formatTarget(row)}
        </Typography>
      </div>
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between' }}>
        <Typography variant="body2">
          Programada: {scheduledText === '—' ? formatCellValue(row.created_at, 'datetime') : scheduledText}
        </Typography>
        {row.tem_pontuacao && row.nota_final !== null && (
          <Typography variant="body2">Nota: {formatCellValue(row.nota_final, 'number')}</Typography>
        )}
      </Stack>
    </RecordCard>
  );
}

function ExecutionCardActions({ row, rights, handlers, start }: Omit<ExecutionCardProps, 'selection'>) {
  // This one value is the button's text, sets its colour and is passed to runStartOrFillAction, so
  // the button runs what it says.
  const action = getStartOrFillAction(row, rights);
  // With no start under way, `start` is null and this is false. When it is true, TypeScript also
  // knows that `start` is set, which the button's text below relies on.
  const isStarting = start?.id === row.id;
  // While any execution is starting, 'Iniciar' is disabled on every card, so a second start can't
  // begin from here. Other actions on other cards stay available. The card being started shows its
  // progress, or 'Preparando...' as long as the progress text is empty.
  return (
    <>
      {canEditExecution(row, rights) && (
        <Button variant="outlined" onClick={() => handlers.edit(row)} sx={TOUCHABLE}>
          Editar
        </Button>
      )}
      <Button
        variant={action === 'Visualizar' ? 'outlined' : 'contained'}
        color={action === 'Visualizar' ? 'info' : 'success'}
        disabled={action === 'Iniciar' && start !== null}
        loading={isStarting}
        loadingPosition="start"
        onClick={() => runStartOrFillAction(action, row, handlers)}
        sx={TOUCHABLE}
      >
        {isStarting ? start.progress || 'Preparando...' : action}
      </Button>
    </>
  );
}

const TOUCHABLE = { minHeight: 44 };
