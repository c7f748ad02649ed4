import { Box } from '@mui/material';
import type { ReactNode } from 'react';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { formatExecutionNumber } from '../../../../../text/executionNumbers';

/** Names the review in late notices, as the user may already be looking at another one. */
export const formatReviewId = ({ numero_execucao }: ReviewRecord) =>
  `ID ${formatExecutionNumber(numero_execucao)}`;

/** Names the review at the top of a dialog. Late error messages find this name by `data-subject`. */
export function ReviewInfoBox({ review, children }: { review: ReviewRecord; children: ReactNode }) {
  return (
    <Box
      role="group"
      aria-label={formatReviewId(review)}
      data-subject
      sx={{ p: 1.5, border: 1, borderColor: 'divider', borderRadius: 1 }}
    >
      {children}
    </Box>
  );
}
