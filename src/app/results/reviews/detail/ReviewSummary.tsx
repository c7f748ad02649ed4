/*
 * Renders the key facts of a review in a card whose left border and main chip take the colour of
 * the status. Whether the review is still open decides the wording and which date is shown. The
 * reason and comment of the latest decision follow through DecisionReason, which adds nothing if
 * both are empty.
 */
import { Chip, Paper, Stack, Typography } from '@mui/material';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { getStatusDisplay, REVIEW_STATUSES } from '../../../../form/statuses';
import { formatCellValue, textOrDash } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { reviewCycleLabel } from '../../../../text/words/reviewCycles';
import { DescriptionList } from '../../DescriptionList';
import { isOpenReview } from '../openReviews';
import { DecisionReason } from './DecisionReason';

interface ReviewSummaryProps {
  review: ReviewRecord;
  /** Undefined if the score is hidden. */
  grade: string | undefined;
}

export function ReviewSummary({ review, grade }: ReviewSummaryProps) {
  const isOpen = isOpenReview(review.status);
  // A status without a colour falls back to "default", which Chip accepts but the theme's palette
  // lacks. The border therefore uses "divider" in that case instead of "default.main".
  const { label, color = 'default' } = getStatusDisplay(REVIEW_STATUSES, review.status);
  const when = (instant: string | null) => formatCellValue(instant, 'datetime');
  // The second fact depends on isOpen: an open review shows created_at as "Iniciada em", a closed
  // one shows revisado_em as "Revisado em", or created_at if that is empty. Either way there are
  // four facts, matching the four columns on wide screens.
  const facts: [string, string][] = [
    ['Revisor', review.revisor_nome || 'Sem revisor definido'],
    isOpen
      ? ['Iniciada em', when(review.created_at)]
      : ['Revisado em', when(review.revisado_em || review.created_at)],
    ['Executor', textOrDash(review.executor_nome)],
    ['Finalizada em', when(review.execucao_finalizada_em)],
  ];
  return (
    <Paper
      component="section"
      variant="outlined"
      data-testid="finalized-review-summary"
      sx={{ p: 2, borderLeft: 6, borderLeftColor: color === 'default' ? 'divider' : `${color}.main` }}
    >
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center', mb: 1.5 }}>
        <Typography component="h2" variant="h6">
          {formatExecutionNumber(review.numero_execucao)}
        </Typography>
        <Chip size="small" color={color} label={`${isOpen ? 'Status' : 'Decisão'}: ${label}`} />
        {review.rodada > 1 && <Chip size="small" label={reviewCycleLabel(review.rodada)} />}
        {grade && <Chip size="small" variant="outlined" label={grade} />}
      </Stack>
      <DescriptionList facts={facts} columns={{ xs: '1fr 1fr', md: 'repeat(4, 1fr)' }} />
      <DecisionReason
        decision={review}
        reasonCaption="Motivo da decisão"
        commentCaption="Comentário complementar da revisão:"
      />
    </Paper>
  );
}
