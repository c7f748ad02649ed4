import { Chip } from '@mui/material';
import { type QuestionScore, scoreText } from './answeredQuestions';

interface ScoreChipProps extends QuestionScore {
  /** Where no heading says what is counted. */
  unit?: 'pts';
}

/** The score of one question; the colour tells that it has been given. */
export function ScoreChip({ obtained, possible, unit }: ScoreChipProps) {
  const text = scoreText({ obtained, possible });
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
