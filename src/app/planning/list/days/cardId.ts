/** By it a card is found again when somebody comes back from its execution. */
export const cardId = (executionId: string) => `execution-mobile-card-${executionId}`;
