/*
 * Checks when the explanation of a refused answer appears and when it vanishes, by comparing the
 * time noted at the refusal with the time of the present answer.
 */
import { expect, test } from 'vitest';
import { question } from '../../../../form/testForm';
import type { RefusedAnswerDetails } from '../../../../offline/creation/creationRecords';
import type { RunnerAnswer } from '../../opened/openedExecution';
import { explainEarlierAnswerRefusal } from './explainEarlierAnswerRefusal';

const NOON = '2030-05-06T12:00:00.000Z';

// Each row gives the noted time, the present answer's time and whether the text is expected. In
// the fourth row, one second of difference is enough to hide it.
test.each<[string, string | null | undefined, string | undefined, boolean]>([
  ['the older answer is unchanged', NOON, NOON, true],
  ['there is no other answer', null, undefined, true],
  ['the question was answered', null, NOON, false],
  ['the older answer was changed', NOON, '2030-05-06T12:00:01.000Z', false],
  ['not if a former version stored it', undefined, NOON, false],
])('shows why an answer was refused until it is replaced: %s', (_, standingSince, updated_at, isTold) => {
  const refused = {
    questionId: 'who',
    sentence: 'Nome desconhecido.',
    answer: { valor_texto: 'Diretora' },
    standingSince,
  } as RefusedAnswerDetails;
  // Without a time there is no present answer at all, not an answer lacking a time.
  const present = updated_at && ({ updated_at } as RunnerAnswer);
  expect(explainEarlierAnswerRefusal(question('who'), [refused], present || undefined)).toBe(
    isTold ? 'O servidor não aceitou a resposta “Diretora”: Nome desconhecido.' : undefined,
  );
});
