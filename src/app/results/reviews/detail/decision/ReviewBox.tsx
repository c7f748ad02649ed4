import { Box } from '@mui/material';
import type { ReactNode } from 'react';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { formatExecutionNumber } from '../../../../../text/executionNumbers';

/** By this people tell one review from the next, which they may have opened before the server responds. */
export const reviewName = ({ numero_execucao }: ReviewRecord) =>
  `ID ${formatExecutionNumber(numero_execucao)}`;

/** What a dialog says first of the review that it changes. A late failure is told with the review's name. */
export function ReviewBox({ review, children }: { review: ReviewRecord; children: ReactNode }) {
  return (
    <Box
      role="group"
      aria-label={reviewName(review)}
      data-subject
      sx={{ p: 1.5, border: 1, borderColor: 'divider', borderRadius: 1 }}
    >
      {children}
    </Box>
  );
}
