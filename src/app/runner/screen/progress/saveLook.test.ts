/*
 * Tests `saveLook` with a test runner whose form has two questions: one answer is typed and saved,
 * then the other is typed, and the look is compared after each step. The progress is recomputed
 * from the store's state at every call.
 */
import { expect, test } from 'vitest';
import { computeRunnerProgress } from '../../../../form/filling/runnerProgress';
import { question, section } from '../../../../form/testForm';
import { unsavedQuestions } from '../../state/unsavedDrafts';
import { testRunner } from '../../testRunner';
import { saveLook } from './saveLook';

test('answers look safe only while nothing has been typed since they were saved', async () => {
  const sections = [section('s', [question('who'), question('what')])];
  const { runner, type } = testRunner(sections);
  const look = () => {
    const state = runner.store.read();
    const progress = computeRunnerProgress(sections, {
      hiddenQuestions: new Set(),
      answers: state.answers,
      operations: [],
      unsaved: unsavedQuestions(state),
      mediaOf: () => ({ photos: [], files: [], signature: null }),
      queued: new Set(),
      verified: true,
    });
    return saveLook(state, progress);
  };
  expect(look()).toBeNull();
  type('who', 'Ana');
  // Kept as a promise, so that the look can be checked before the save ends.
  const saved = runner.saving.save('who');
  expect(look()?.tone).toBe('default');
  await saved;
  expect(look()).toEqual({ tone: 'success', text: '1/2 respostas confirmadas no servidor' });
  // Nothing saves this text, so `unsaved` is above 0 and the tone can't be 'success'.
  type('what', 'Limpeza');
  expect(look()).toEqual({ tone: 'warning', text: 'Há alterações ainda não gravadas' });
});
