/** The element id of a question's card, by which the screen brings it into view. */
export const questionAnchorId = (questionId: string) => `execution-question-${questionId}`;
