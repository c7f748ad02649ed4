/*
 * Shows one review as a card in the layout that executions use. Tapping the card and pressing its
 * button do the same: both pass the row to `onOpen`.
 */
import { Button, Typography } from '@mui/material';
import type { ReviewRoutineRow } from '../../../../form/records/executionRecords';
import { REVIEW_STATUSES } from '../../../../form/statuses';
import { formatDateTimePtBr } from '../../../../text/time/deviceDateTime';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { reviewActionLabel } from '../reviewActionLabel';
import { ExecutionCardLayout } from './ExecutionCardLayout';

interface ReviewCardProps {
  row: ReviewRoutineRow;
  words: PortalWords;
  onOpen: (row: ReviewRoutineRow) => void;
}

export function ReviewCard({ row, words, onOpen }: ReviewCardProps) {
  // The full text goes into the tooltip and the card shows what precedes the first comma, so
  // `05/03/2025, 14:30` is shortened to `05/03/2025`. The dash for a missing date has no comma and
  // stays as it is.
  const waitingSince = formatDateTimePtBr(row.created_at) ?? '—';
  return (
    <ExecutionCardLayout
      row={row}
      words={words}
      onOpen={() => onOpen(row)}
      chips={<StatusChip value={row.status} looks={REVIEW_STATUSES} />}
      action={
        <Button fullWidth variant="contained" onClick={() => onOpen(row)}>
          {reviewActionLabel(row, words)}
        </Button>
      }
    >
      <Typography variant="body2" title={waitingSince}>
        Aguardando desde {waitingSince.split(',')[0]}
      </Typography>
      <Typography variant="body2">Designado: {row.designado_nome}</Typography>
    </ExecutionCardLayout>
  );
}
