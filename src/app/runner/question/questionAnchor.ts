/** Element id of a question's card, to scroll to it. */
export const questionAnchorId = (questionId: string) => `execution-question-${questionId}`;

/**
 * Scroll margin that, with the page's padding, keeps cards clear of the sticky bars. These are highest where the two
 * halves of the progress panel are stacked; in low windows the panel isn't sticky.
 */
export const STICKY_BARS_MARGIN = {
  scrollMarginTop: { xs: '52px', sm: '186px', lg: '134px' },
  '@media (max-height: 640px)': { scrollMarginTop: '52px' },
};
