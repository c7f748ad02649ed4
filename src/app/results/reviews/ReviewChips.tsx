/*
 * Renders the status chip of a review, preceded by a cycle chip once rodada exceeds 1: round 1
 * yields one chip, round 2 yields two.
 */
import { Chip } from '@mui/material';
import type { ReviewRecord } from '../../../form/records/reviewRecords';
import { REVIEW_STATUSES } from '../../../form/statuses';
import { reviewCycleLabel } from '../../../text/words/reviewCycles';
import { StatusChip } from '../../core/widgets/chips/StatusChip';

/** How far a review is. The first cycle goes without saying. */
export function ReviewChips({ review: { rodada, status } }: { review: ReviewRecord }) {
  return (
    <>
      {rodada > 1 && <Chip size="small" label={reviewCycleLabel(rodada)} />}
      <StatusChip value={status} looks={REVIEW_STATUSES} />
    </>
  );
}
