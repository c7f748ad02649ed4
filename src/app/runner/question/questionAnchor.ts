/** Element id of a question's card, to scroll to it. */
export const questionAnchorId = (questionId: string) => `execution-question-${questionId}`;

/**
 * Scroll margin that keeps cards clear of the sticky bars. It is largest where the progress panel has two rows, and
 * small in low windows, where the panel isn't sticky.
 */
export const STICKY_BARS_MARGIN = {
  scrollMarginTop: { xs: '52px', sm: '186px', lg: '134px' },
  '@media (max-height: 640px)': { scrollMarginTop: '52px' },
};
