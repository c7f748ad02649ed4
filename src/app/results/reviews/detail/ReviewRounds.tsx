/*
 * Renders one card per review round, in the order given: cycle label, status, reviewer, time of
 * the decision, and its reason with comment. Reviewer and time are left out while they are empty,
 * so an undecided round shrinks to its heading.
 */
import { Paper, Stack, Typography } from '@mui/material';
import type { ReviewRound } from '../../../../form/records/reviewRecords';
import { REVIEW_STATUSES } from '../../../../form/statuses';
import { formatCellValue } from '../../../../text/cells';
import { reviewCycleLabel } from '../../../../text/words/reviewCycles';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { DecisionReason } from './DecisionReason';

interface ReviewRoundsProps {
  rounds: ReviewRound[];
  /** The round that is not decided yet. */
  current?: ReviewRound;
}

/**
 * The current round is matched by identity, not by id: pass the very object that is in rounds, as
 * a copy would not get the "(Atual)" mark. Without current, as in ReviewScreen, no card is marked.
 */
export function ReviewRounds({ rounds, current }: ReviewRoundsProps) {
  return (
    <Stack spacing={1}>
      {rounds.map((round) => (
        <Paper key={round.id} variant="outlined" sx={{ p: 1.5 }}>
          <Stack direction="row" spacing={1} sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
            <Typography variant="body2" sx={{ fontWeight: 700 }}>
              {reviewCycleLabel(round.rodada)}
              {round === current && ' (Atual)'}
            </Typography>
            <StatusChip value={round.status} looks={REVIEW_STATUSES} compact />
          </Stack>
          {round.revisor_nome && <Typography variant="body2">Revisor: {round.revisor_nome}</Typography>}
          {round.revisado_em && (
            <Typography variant="body2">
              Decisão em: {formatCellValue(round.revisado_em, 'datetime')}
            </Typography>
          )}
          <DecisionReason decision={round} reasonCaption="Motivo" />
        </Paper>
      ))}
    </Stack>
  );
}
