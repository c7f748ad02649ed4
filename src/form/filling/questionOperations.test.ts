/*
 * Checks which of a question's operations counts as its latest.
 */
import { expect, test } from 'vitest';
import { latestQuestionOperation } from './questionOperations';

test('returns a question’s unsent answer, or the last one that the server confirmed if all were sent', () => {
  // For a, 2 replaces 1 and 3 replaces 2, but the confirmed 4 can't replace the pending 3.
  const operations = [
    { id: 1, question_id: 'a', state: 'CONFIRMED' },
    { id: 2, question_id: 'a', state: 'CONFLICT' },
    { id: 3, question_id: 'a', state: 'PENDING' },
    { id: 4, question_id: 'a', state: 'CONFIRMED' },
    { id: 5, question_id: 'b', state: 'CONFIRMED' },
    { id: 6, question_id: 'b', state: 'CONFIRMED' },
  ];
  const latest = ['a', 'b', 'c'].map((id) => latestQuestionOperation(operations, id)?.id);
  expect(latest).toEqual([3, 6, undefined]);
});
