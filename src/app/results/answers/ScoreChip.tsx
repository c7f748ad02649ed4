import { Chip } from '@mui/material';
import { formatScore, type QuestionScore } from './answeredQuestions';

interface ScoreChipProps extends QuestionScore {
  /** Set where no column heading says that the numbers are points. */
  unit?: 'pts';
}

/** A question's score, coloured once points were given. */
export function ScoreChip({ obtained, possible, unit }: ScoreChipProps) {
  const text = formatScore({ obtained, possible });
  if (!text) return '—';
  const isGiven = obtained !== null;
  return (
    <Chip
      size="small"
      label={unit ? `${text} ${unit}` : text}
      color={isGiven ? 'primary' : 'default'}
      variant={isGiven ? 'filled' : 'outlined'}
    />
  );
}
