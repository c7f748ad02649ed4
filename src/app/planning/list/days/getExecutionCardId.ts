/** Element id of an execution's card, by which the list scrolls back to it. */
export const getExecutionCardId = (executionId: string) => `execution-mobile-card-${executionId}`;
