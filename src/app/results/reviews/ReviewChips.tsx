import { Chip } from '@mui/material';
import type { ReviewRecord } from '../../../form/records/reviewRecords';
import { REVIEW_STATUSES } from '../../../form/statuses';
import { reviewCycleLabel } from '../../../text/words/reviewCycles';
import { StatusChip } from '../../core/widgets/chips/StatusChip';
import { roundOf } from '../answers/reportContent';

/** How far a review is. The first cycle goes without saying. */
export function ReviewChips({ review }: { review: ReviewRecord }) {
  const round = roundOf(review);
  return (
    <>
      {round > 1 && <Chip size="small" label={reviewCycleLabel(round)} />}
      <StatusChip value={review.status} looks={REVIEW_STATUSES} />
    </>
  );
}
