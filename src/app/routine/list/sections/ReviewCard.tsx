import { Button, Chip, Typography } from '@mui/material';
import type { StatusColor } from '../../../../form/executionLists/executionGroups';
import type { ReviewRoutineRow } from '../../../../form/executionRecords';
import { formatDateTimePtBr } from '../../../../text/time/deviceDateTime';
import { reviewActionLabel } from '../reviewActionLabel';
import { REVIEW_STATUS_LABELS } from '../routineGroups';
import type { RoutineWords } from '../routineWords';
import { WorkCard } from './WorkCard';

interface ReviewCardProps {
  row: ReviewRoutineRow;
  color: StatusColor;
  words: RoutineWords;
  onOpen: (row: ReviewRoutineRow) => void;
}

export function ReviewCard({ row, color, words, onOpen }: ReviewCardProps) {
  const waitingSince = formatDateTimePtBr(row.created_at) ?? '—';
  return (
    <WorkCard
      row={row}
      words={words}
      onOpen={() => onOpen(row)}
      chips={<Chip size="small" color={color} label={REVIEW_STATUS_LABELS[row.status]} />}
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
    </WorkCard>
  );
}
