import { Chip } from '@mui/material';
import type { ReviewRecord } from '../../../form/records/reviewRecords';
import { REVIEW_STATUSES } from '../../../form/statuses';
import { reviewCycleLabel } from '../../../text/words/reviewCycles';
import { StatusChip } from '../../core/widgets/chips/StatusChip';

/** Shows a review's status, and its round from the second one on. */
export function ReviewStatusChips({ review: { rodada, status } }: { review: ReviewRecord }) {
  return (
    <>
      {rodada > 1 && <Chip size="small" label={reviewCycleLabel(rodada)} />}
      <StatusChip value={status} looks={REVIEW_STATUSES} />
    </>
  );
}
