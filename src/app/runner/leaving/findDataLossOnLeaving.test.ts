/*
 * Checks what happens to unsaved entries when the worker leaves a form: whether the form closes,
 * what the warning names and what is discarded. The result of `recoveryStore.write` decides
 * whether this device counts as having a copy, and each test runs with both outcomes. Navigation
 * is observed through `left`, and a refusal to leave through `leaveRefusal` in the store.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import { openExecutionRunner } from '../opened/openExecutionRunner';
import { restoreUnsavedEntries } from '../saving/restoreUnsavedEntries';
import { collectUnsavedEntries } from '../state/unsavedEntries';
import { refusal, testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

// The last column lists the keys that are still unsaved after leaving. “Nome” stays among them
// only if a copy exists, as it is then not one of the lost keys that get discarded.
test.each([
  ['on a phone that stores the others', true, '“Loja” e “Rua”', ['Nome', '__final_observation']],
  ['in a browser that stores none', false, '“Loja” e “Rua”', ['__final_observation']],
])('names answers that would be lost on leaving the form, and discards only these %s', async (...row) => {
  const [, isSafe, named, waiting] = row;
  const questions = ['Loja', 'Nome', 'Rua'].map((id) => question(id));
  const recoveryStore = { read: async () => [], write: async () => isSafe, forget: async () => {} };
  const { deps, opened, left } = testRunner([section('s', questions)], {}, { recoveryStore });
  deps.server.addAnswer = async (_, { pergunta_id }: AnswerPayload) => {
    // “Nome” fails without any response, as on a lost connection, while the server itself rejects
    // the other two. Those two are named as lost even if a copy is stored.
    throw pergunta_id === 'Nome' ? new Error('Sem linha.') : refusal(422, 'Responda de outro modo.');
  };
  const runner = openExecutionRunner(opened, deps);
  await restoreUnsavedEntries(runner);
  for (const { id } of questions) {
    runner.store.dispatch({ type: 'draftEdited', questionId: id, changes: { text: 'x' } });
    await runner.saving.saveAnswer(id).catch(() => {});
  }
  runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });

  await runner.pages.returnToPreviousScreen();
  const { leaveRefusal } = runner.store.getState();
  expect(leaveRefusal).toContain(`as respostas de ${named}`);
  expect(leaveRefusal?.includes('“Nome”')).toBe(!isSafe);
  // Discards the keys remembered with the refusal, then runs the interrupted navigation, which
  // adds the path to `left`.
  await runner.pages.leaveWithoutSaving();
  expect(left).toEqual(['/minha-rotina']);
  expect(Object.keys(collectUnsavedEntries(runner.store.getState()).entries)).toEqual(waiting);
});

test.each([
  ['on a phone with a copy', true, 1],
  ['in a browser without one', false, 0],
])('closes the form without waiting for a save only if a copy is stored: %s', async (_, isSafe, count) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const recoveryStore = { read: async () => [], write: async () => isSafe, forget: async () => {} };
  const questions = ['Loja', 'Rua'].map((id) => question(id));
  const { runner, server, type, left } = testRunner([section('s', questions)], {}, { recoveryStore });
  await restoreUnsavedEntries(runner);
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  server.connection = () => held;
  type('Loja', 'x');
  void runner.saving.saveAnswer('Loja');
  type('Rua', 'x');
  // Not awaited, as it can't settle before the fake timers advance.
  const back = runner.pages.returnToPreviousScreen();
  // Lies between the two limits of 3000 and 10000 ms: with a copy the form has closed after 3000,
  // without one it still waits.
  await vi.advanceTimersByTimeAsync(5000);
  expect(left).toHaveLength(count);
  // Makes 11000 ms in total, so the longer limit has passed and the worker is asked.
  await vi.advanceTimersByTimeAsync(6000);
  const { leaveRefusal } = runner.store.getState();
  // With a copy there is no refusal text, so the optional call yields `undefined` rather than
  // `false`.
  expect(leaveRefusal?.includes('de “Loja” e “Rua”: O servidor ainda não respondeu.')).toBe(
    isSafe ? undefined : true,
  );

  release();
  await back;
  await vi.advanceTimersByTimeAsync(0);
  // on a phone, the save of “Rua” doesn't begin after leaving, as the reopened form restores that answer
  expect(Object.keys(server.texts())).toEqual(isSafe ? ['Loja'] : ['Loja', 'Rua']);
  // The refusal kept the navigation for later, so accepting the loss closes the form, and both
  // cases end with one entry in `left`.
  if (!isSafe) await runner.pages.leaveWithoutSaving();
  expect(left).toHaveLength(1);
});

test.each([
  ['with a copy', true],
  ['without a copy', false],
])('warns on leaving that the final observation is lost if no copy is stored: %s', async (_, isSafe) => {
  const recoveryStore = { read: async () => [], write: async () => isSafe, forget: async () => {} };
  const sections = [section('s', [question('Loja')])];
  // After a successful save, leaving checks for a lost final observation only in the Android app,
  // so the flag is needed here.
  const { runner, left } = testRunner(sections, {}, { recoveryStore, isInAndroidApp: true });
  runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  await runner.pages.returnToPreviousScreen();
  expect(left).toHaveLength(isSafe ? 1 : 0);
  expect(Boolean(runner.store.getState().leaveRefusal?.includes('a observação final'))).toBe(!isSafe);
});
