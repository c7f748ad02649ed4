/*
 * Tests the save status with a test runner whose form has two questions. One test follows typed
 * and saved answers through the tones, the other makes the server's connection fail and compares
 * the longer sentences. Both read the status through a helper that recomputes the progress from
 * the store's current state.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, test } from 'vitest';
import { computeRunnerProgress } from '../../../../form/filling/runnerProgress';
import { question, section } from '../../../../form/testForm';
import { getUnsavedQuestionIds } from '../../state/unsavedDrafts';
import { testRunner } from '../../testRunner';
import { describeSaveStatus } from './describeSaveStatus';

const sections = [section('s', [question('who'), question('what')])];

function openForm() {
  const { runner, server, type } = testRunner(sections);
  // A function, as the state must be read anew after each step; a value computed here would stay
  // at the one before the first save.
  const saveStatus = () => {
    const state = runner.store.getState();
    const progress = computeRunnerProgress(sections, {
      answers: state.answers,
      operations: [],
      unsaved: getUnsavedQuestionIds(state),
      mediaOf: () => ({ photos: [], files: [], signature: null }),
      queued: new Set(),
      verified: true,
    });
    return describeSaveStatus(state, progress);
  };
  return { runner, server, type, saveStatus };
}

test('shows success only after the server has confirmed all answers in their current version', async () => {
  const { runner, type, saveStatus } = openForm();
  expect(saveStatus()).toBeNull();
  type('who', 'Ana');
  const saved = runner.saving.saveAnswer('who');
  // The save isn't awaited yet, so the status is read while it is still running.
  expect(saveStatus()?.tone).toBe('default');
  await saved;
  // One of two questions is confirmed: nothing is unsaved, but `confirmed === total` is false, so
  // the tone isn't 'success'.
  expect(saveStatus()).toMatchObject({ tone: 'warning', text: '1/2 respostas confirmadas no servidor' });
  type('what', 'Limpeza');
  expect(saveStatus()).toMatchObject({ tone: 'warning', text: 'Há alterações ainda não gravadas' });
  await runner.saving.saveAnswer('what');
  expect(saveStatus()).toMatchObject({ tone: 'success', text: '2/2 respostas confirmadas no servidor' });
  // Both answers were confirmed, but an edit makes `unsaved` greater than 0, which is enough to
  // lose 'success'.
  type('what', 'Limpeza e reposição');
  expect(saveStatus()?.tone).toBe('warning');
});

test.each([
  [
    'a lost connection',
    new AxiosError('Network Error', 'ERR_NETWORK'),
    'Erro ao salvar. Verifique sua conexão.',
  ],
  [
    'status 422',
    new AxiosError('', '', undefined, null, { status: 422, data: {} } as AxiosResponse),
    'Erro ao salvar',
  ],
])('mentions the connection in the save status only if it was lost: %s', async (_name, failure, sentence) => {
  const { runner, server, type, saveStatus } = openForm();
  server.connection = () => Promise.reject(failure);
  type('who', 'Ana');
  // Waits for the rejection, so that the failure is in the state before the status is read.
  await expect(runner.saving.saveAnswer('who')).rejects.toThrow();
  expect(saveStatus()).toMatchObject({ tone: 'error', text: 'Erro ao salvar', sentence });
});
