/**
 * Operations of the outbox, each of which sends one answer. A question may have several, as the phone keeps confirmed
 * ones.
 */

interface QuestionOperation {
  question_id: string;
  state: string;
}

/** Returns the last unconfirmed operation of each question, else its last confirmed one. */
export function findLatestOperationOfEachQuestion<Operation extends QuestionOperation>(
  operations: readonly Operation[],
): Map<string, Operation> {
  const latest = new Map<string, Operation>();
  for (const operation of operations) {
    const known = latest.get(operation.question_id);
    const hasUnconfirmed = operation.state === 'CONFIRMED' && known && known.state !== 'CONFIRMED';
    if (!hasUnconfirmed) latest.set(operation.question_id, operation);
  }
  return latest;
}

export function latestQuestionOperation<Operation extends QuestionOperation>(
  operations: readonly Operation[],
  questionId: string,
): Operation | undefined {
  return findLatestOperationOfEachQuestion(operations).get(questionId);
}
