/*
 * Checks the progress marks of a single question and the totals of a whole form, both through
 * `computeRunnerProgress`. The cases start from a state in which nothing is filled and override
 * the inputs they are about. The shared operation and receipt have the same four delivery fields,
 * so a case can break their match by changing one of them.
 */
import { describe, expect, it, test } from 'vitest';
import type { FormQuestion } from '../records/formRecords';
import { question, section } from '../testForm';
import { createLocalAnswerId } from './localAnswerIds';
import { computeRunnerProgress } from './runnerProgress';

type Filled = Parameters<typeof computeRunnerProgress>[1];

const NOTHING: Filled = {
  answers: {},
  operations: [],
  unsaved: new Set(),
  mediaOf: () => ({ photos: [], files: [], signature: null }),
};

/**
 * The marks are spread last, so a case can replace the id with a local one, which stops the answer
 * from counting as known to the server.
 */
const answered = (id: string, marks: { id?: string; _outbox_state?: string } = {}) => ({
  [id]: { id: `answer-${id}`, pergunta_id: id, valor_texto: 'ok', ...marks },
});

const sent = { operation_id: 'op', protocol: 2, response_id: 'r', base_revision: 'b' };
const operation = {
  ...sent,
  state: 'CONFIRMED',
  question_id: 'q',
  payload: { pergunta_id: 'q', valor_texto: 'ok' },
};
const receipt = { ...sent, state: 'CONFIRMED' };

describe('one question', () => {
  // The refused answer has no operation, so it is pending but not a conflict, a mark that comes
  // from the operation's state. In the emptied case, the null in `next_draft` overrides the sent
  // text, so nothing counts as stored although sending goes on.
  it.each<[string, Partial<Filled>, string]>([
    ['without an answer', {}, ''],
    ['with a saved answer', { answers: answered('q') }, 'stored confirmed'],
    ['with unsaved text', { answers: answered('q'), unsaved: new Set(['q']) }, 'stored unsaved'],
    ['stored only on the phone', { answers: answered('q', { id: createLocalAnswerId('q') }) }, 'stored'],
    ['with a refused answer', { answers: answered('q', { _outbox_state: 'CONFLICT' }) }, 'stored pending'],
    ['with an unsent answer', { operations: [{ ...operation, state: 'PENDING' }] }, 'stored pending'],
    [
      'emptied after it was sent',
      {
        answers: answered('q'),
        operations: [{ ...operation, state: 'SENDING', next_draft: { pergunta_id: 'q', valor_texto: null } }],
      },
      'pending',
    ],
    ['with a conflict', { operations: [{ ...operation, state: 'CONFLICT' }] }, 'stored pending conflict'],
    ['with a receipt', { operations: [{ ...operation, offline_receipt: receipt }] }, 'stored confirmed'],
    [
      'with the receipt of another answer',
      { operations: [{ ...operation, offline_receipt: { ...receipt, operation_id: 'other' } }] },
      '',
    ],
    ['with an unsent photo', { answers: answered('q'), queued: new Set(['q']) }, 'stored pending'],
    ['before the phone has listed its unsent work', { answers: answered('q'), verified: false }, 'stored'],
  ])('a question %s gets the progress marks $2', (_, filled, expected) => {
    const progress = computeRunnerProgress([section('s', [question('q')])], { ...NOTHING, ...filled });
    const flags = Object.entries(progress.byQuestion.q ?? {}).filter(([, isSet]) => isSet);
    // The expected words must follow the key order of the returned progress object.
    expect(flags.map(([flag]) => flag).join(' ')).toBe(expected);
  });
});

test('counts a photo as an answer only if the question asks for photos', () => {
  const photos = question('photos', { tipo_pergunta_codigo: 'FOTO' });
  const sections = [section('s', [photos, question('text')])];
  // Reports the same photo for both questions, so the text question has to ignore it.
  const mediaOf = () => ({ photos: [{}], files: [], signature: null });
  const saved = computeRunnerProgress(sections, { ...NOTHING, mediaOf });
  expect(saved).toMatchObject({ answered: 1, confirmed: 1 });
  // A queued upload stands for the answer of the photo question, but not of the text question.
  const waiting = computeRunnerProgress(sections, { ...NOTHING, queued: new Set(['photos', 'text']) });
  expect(waiting).toMatchObject({ answered: 1, confirmed: 0 });
});

// 199 of 200 is 99.5, which would round to 100 but is capped at 99. An empty form gives 0 instead
// of dividing by zero.
test.each([
  [0, 0, 0],
  [9, 10, 90],
  [199, 200, 99],
  [200, 200, 100],
])('shows %i of %i confirmed answers as %i percent', (confirmed, total, percent) => {
  const questions: FormQuestion[] = Array.from({ length: total }, (_, index) => question(`${index}`));
  const answers = Object.assign({}, ...questions.slice(0, confirmed).map(({ id }) => answered(id)));
  expect(computeRunnerProgress([section('s', questions)], { ...NOTHING, answers })).toMatchObject({
    confirmed,
    total,
    percent,
  });
});
