import { expect, test } from 'vitest';
import { question } from '../../../../form/testForm';
import type { RefusedAnswerDetails } from '../../../../offline/creation/creationRecords';
import type { RunnerAnswer } from '../../opened/openedExecution';
import { explainEarlierAnswerRefusal } from './explainEarlierAnswerRefusal';

const NOON = '2030-05-06T12:00:00.000Z';

test.each<[string, string | null | undefined, string | undefined, boolean]>([
  ['stands beside the answer from before', NOON, NOON, true],
  ['stands where the server has no answer', null, undefined, true],
  ['is over once the question is answered', null, NOON, false],
  ['is over once the question is answered anew', NOON, '2030-05-06T12:00:01.000Z', false],
  ['of which a former version noted too little is not told', undefined, NOON, false],
])('a refused answer %s', (_, standingSince, updated_at, isTold) => {
  const refused = {
    questionId: 'who',
    sentence: 'Nome desconhecido.',
    answer: { valor_texto: 'Diretora' },
    standingSince,
  } as RefusedAnswerDetails;
  const present = updated_at && ({ updated_at } as RunnerAnswer);
  expect(explainEarlierAnswerRefusal(question('who'), [refused], present || undefined)).toBe(
    isTold ? 'O servidor não aceitou a resposta “Diretora”: Nome desconhecido.' : undefined,
  );
});
