const PREFIX = 'local-offline-';

/** Returns a temporary id for an answer that has none from the server yet. */
export const createLocalAnswerId = (questionId: string) => PREFIX + questionId;

export const isLocalAnswerId = (answerId: string) => answerId.startsWith(PREFIX);
