/*
 * Shows a reviewer's remarks on a question, one outlined box per remark. The observations are
 * first narrowed by `latestRoundObservations`, and the number that remains decides how each is
 * headed. Nothing is rendered if none remain.
 */
import { Paper, Stack, Typography } from '@mui/material';
import type { ReviewObservation } from '../../../form/records/reviewRecords';
import { reviewCycleLabel } from '../../../text/words/reviewCycles';
import { latestRoundObservations } from './reviewerGuidance';

interface ReviewerGuidanceBoxProps {
  /**
   * The question's id is left out because it isn't used here, which lets a card pass a lone remark
   * that it wraps itself with a placeholder id and round 1.
   */
  observations: readonly Omit<ReviewObservation, 'pergunta_id'>[];
  currentRodada?: number;
}

export function ReviewerGuidanceBox({ observations, currentRodada }: ReviewerGuidanceBoxProps) {
  const shown = latestRoundObservations(observations, currentRodada);
  // Returning null keeps an empty stack from taking up a gap in the card.
  if (shown.length === 0) return null;
  return (
    <Stack spacing={1} data-testid="execution-correction-guidance">
      {shown.map((observation) => (
        <Paper
          key={observation.id}
          variant="outlined"
          sx={{ p: 1.5, borderColor: 'warning.main', bgcolor: '#fff7e6', overflowWrap: 'anywhere' }}
        >
          <Typography variant="caption" component="p" sx={{ fontWeight: 600, color: 'warning.main' }}>
            Orientação do {shown.length > 1 ? reviewCycleLabel(observation.rodada, true) : 'revisor'}:
          </Typography>
          <Typography sx={{ whiteSpace: 'pre-line' }}>{observation.observacao}</Typography>
        </Paper>
      ))}
    </Stack>
  );
}
