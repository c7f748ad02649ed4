/** Element id of a question's card, to scroll to it. */
export const questionAnchorId = (questionId: string) => `execution-question-${questionId}`;
