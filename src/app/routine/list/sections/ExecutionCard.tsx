/*
 * Shows one execution as a card with its status, schedule and available action. The card fills the
 * slots of `ExecutionCardLayout`, and what the row holds in `local` takes precedence over its
 * status from the list. Tapping the card calls `opening.open`, while the button calls
 * `opening.performAction`. All cards share one `opening`, so a start triggered on one card also
 * changes the buttons of the others.
 */
import EventIcon from '@mui/icons-material/Event';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import { Button, Chip, Stack, Typography } from '@mui/material';
import {
  EXECUTION_STATUSES,
  getStatusLabel,
  OVERDUE_DISPLAY,
  type StatusColor,
} from '../../../../form/statuses';
import { inflect } from '../../../../text/words/agreement';
import { routineActionLabel } from '../../../../text/words/executionWording';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { RoutineListRow } from '../../data/rows/routineRows';
import { formatScheduledDateOfRow } from '../formatScheduledDateOfRow';
import { RoutineReadinessChip } from '../opening/RoutineReadinessChip';
import type { ExecutionOpening } from '../opening/useExecutionOpener';
import { ExecutionCardLayout } from './ExecutionCardLayout';

interface ExecutionCardProps {
  row: RoutineListRow;
  color: StatusColor;
  words: PortalWords;
  /** Whether to show if the execution can be filled on this phone. */
  showsReadiness: boolean;
  opening: ExecutionOpening;
}

export function ExecutionCard({ row, color, words, showsReadiness, opening }: ExecutionCardProps) {
  const { local, acao_disponivel: action } = row;
  const { text, isLate } = formatScheduledDateOfRow(row);
  const ScheduleIcon = isLate ? WarningAmberIcon : EventIcon;
  // The chip switches to the local label as soon as `local.state` is set, but the note below the
  // number depends on `local.hasStarted`, and a conflict turns it to the error colour. A row
  // without an action gets no button and can still be opened by tapping the card. An empty `text`
  // means that no date is set, so the line reads 'Sem programação' instead of a label followed by
  // a date.
  return (
    <ExecutionCardLayout
      row={row}
      words={words}
      onOpen={() => opening.open(row)}
      chips={
        <>
          {showsReadiness && <RoutineReadinessChip row={row} words={words} />}
          <Chip
            size="small"
            color={color}
            label={local?.state ? local.label : getStatusLabel(EXECUTION_STATUSES, row.status)}
          />
        </>
      }
      note={
        local?.hasStarted && (
          <Typography variant="caption" color={local.hasConflict ? 'error' : 'textSecondary'}>
            {local.label}
          </Typography>
        )
      }
      action={
        action && (
          <ExecutionActionButton
            row={row}
            label={routineActionLabel(action, words.execution)}
            opening={opening}
          />
        )
      }
    >
      <Stack
        direction="row"
        spacing={0.5}
        sx={{ alignItems: 'center', color: isLate ? `${OVERDUE_DISPLAY.color}.main` : 'text.secondary' }}
      >
        <ScheduleIcon fontSize="small" />
        <Typography variant="body2">
          {text
            ? `${inflect(isLate ? OVERDUE_DISPLAY.label : 'Programada', words.execution)} · ${text}`
            : 'Sem programação'}
        </Typography>
      </Stack>
    </ExecutionCardLayout>
  );
}

function ExecutionActionButton({
  row,
  label,
  opening,
}: {
  row: RoutineListRow;
  label: string;
  opening: ExecutionOpening;
}) {
  const { start, performAction } = opening;
  // `start` describes the one start in progress, or is null. While row A is starting, its button
  // shows the progress text, and the buttons of other rows with `INICIAR` are disabled, so a
  // second start can't be triggered from them. Buttons with other actions, such as `CORRIGIR`,
  // stay usable.
  const isStarting = start?.id === row.id;
  return (
    <Button
      fullWidth
      variant="contained"
      color={row.acao_disponivel === 'CORRIGIR' ? 'warning' : 'primary'}
      disabled={start !== null && row.acao_disponivel === 'INICIAR'}
      loading={isStarting}
      loadingPosition="start"
      onClick={() => performAction(row)}
    >
      {isStarting ? start.progress : label}
    </Button>
  );
}
