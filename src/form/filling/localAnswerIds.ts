const PREFIX = 'local-offline-';

/** Stands in for the id of an answer until the server has given one. */
export const localAnswerId = (questionId: string) => PREFIX + questionId;

export const isLocalAnswerId = (answerId: string) => answerId.startsWith(PREFIX);
