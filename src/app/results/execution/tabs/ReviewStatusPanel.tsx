import { Stack, Typography } from '@mui/material';
import type { ReviewRecord, ReviewRound } from '../../../../form/records/reviewRecords';
import { formatCellValue } from '../../../../text/cells';
import { DecisionReason } from '../../reviews/detail/DecisionReason';
import { ReviewRounds } from '../../reviews/detail/ReviewRounds';
import { ReviewStatusChips } from '../../reviews/ReviewStatusChips';

interface ReviewStatusPanelProps {
  review: ReviewRecord;
  /** The Portal's word for a review. */
  title: string;
}

/** Shows the status of an execution's review, and the decisions of its rounds. */
export function ReviewStatusPanel({ review, title }: ReviewStatusPanelProps) {
  return (
    <section data-testid="execution-review-summary">
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center', mb: 1 }}>
        <Typography component="h2" variant="h6">
          {title}
        </Typography>
        <ReviewStatusChips review={review} />
      </Stack>
      {review.rodadas.length > 0 ? (
        <ReviewRounds rounds={listReviewRounds(review)} current={review} />
      ) : (
        <SingleRoundDecision review={review} />
      )}
    </section>
  );
}

/** Adds the current round, which `rodadas` lacks until it is decided. */
function listReviewRounds(review: ReviewRecord): ReviewRound[] {
  const { rodadas } = review;
  const isDecided = rodadas.some(({ rodada }) => rodada === review.rodada);
  return isDecided ? rodadas : [...rodadas, review];
}

/** Leaves out the status, which the heading above shows. */
function SingleRoundDecision({ review }: { review: ReviewRecord }) {
  return (
    <>
      {review.revisor_nome && <Typography variant="body2">Revisor: {review.revisor_nome}</Typography>}
      {review.revisado_em && (
        <Typography variant="body2">
          Revisado em: {formatCellValue(review.revisado_em, 'datetime')}
        </Typography>
      )}
      <DecisionReason decision={review} reasonCaption="Motivo" commentCaption="Comentário complementar:" />
    </>
  );
}
