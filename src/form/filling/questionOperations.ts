/** Answers on their way to the server, one by one. A question may have several: the phone keeps those that arrived. */

interface QuestionOperation {
  question_id: string;
  state: string;
}

/** For each question the one that speaks for it: what is still on its way, else the last that arrived. */
export function latestOperations<Operation extends QuestionOperation>(
  operations: readonly Operation[],
): Map<string, Operation> {
  const latest = new Map<string, Operation>();
  for (const operation of operations) {
    const known = latest.get(operation.question_id);
    const isOvertaken = operation.state === 'CONFIRMED' && known && known.state !== 'CONFIRMED';
    if (!isOvertaken) latest.set(operation.question_id, operation);
  }
  return latest;
}

export function latestQuestionOperation<Operation extends QuestionOperation>(
  operations: readonly Operation[],
  questionId: string,
): Operation | undefined {
  return latestOperations(operations).get(questionId);
}
