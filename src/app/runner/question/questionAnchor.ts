/** The element id of a question's card, by which the screen brings it into view. */
export const questionAnchorId = (questionId: string) => `execution-question-${questionId}`;

/**
 * Leaves room, with the page's own padding, for the bars that stay above the questions. They are highest where the
 * halves of the progress panel stand one above the other; in a low window the panel scrolls away with the page.
 */
export const BELOW_BARS = {
  scrollMarginTop: { xs: '52px', sm: '186px', lg: '134px' },
  '@media (max-height: 640px)': { scrollMarginTop: '52px' },
};
