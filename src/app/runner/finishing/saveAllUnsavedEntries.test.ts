/*
 * Fills a form through the runner's store, then tries to leave it with `returnToPreviousScreen`
 * and looks at `left`. An empty list means that an unsaved entry kept the worker in the form, and
 * a path means that leaving went through. Two of the tests leave twice with the same runner, first
 * while the refused question is visible and then after a rule has hidden it, so the order of their
 * steps matters.
 */
import { expect, test } from 'vitest';
import { INCOMPLETE } from '../../../form/filling/answerDraft';
import { choice, question, rule, section } from '../../../form/testForm';
import { refusal, testRunner } from '../testRunner';

test('lets the worker leave the form while a camera photo still has to be recovered', async () => {
  const capture = { id: 'c', question_id: 'who', capture_name: 'camera.jpg', size: 3 };
  const saved: unknown[] = [];
  const localFirst = {
    media: {
      // Recovery fails, but the capture is still listed as pending. On leaving, files only have to
      // be recoverable, so this must not block the worker.
      recoverPendingMedia: () => Promise.reject(new Error('OFFLINE_SCOPE_LOCKED')),
      readMediaAttachments: async () => [],
      readPendingMedia: async () => ({ items: [capture] }),
    },
    filling: {
      save: async (_: unknown, _id: string, payload: { valor_texto: string }) => {
        saved.push(payload.valor_texto);
        return payload;
      },
    },
  };
  const { runner, type, left } = testRunner(
    [section('s', [question('who', { exige_foto: true })])],
    { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
    { localFirst: localFirst as never, identity: {} as never },
  );
  // Same name and size as the pending capture, so the failed file on screen has a counterpart on
  // the device.
  const file = { name: 'camera.jpg', size: 3, type: 'image/jpeg' };
  runner.store.dispatch({
    type: 'filesPicked',
    questionId: 'who',
    files: [{ id: 'f', kind: 'FOTO', file, status: 'error' }],
  });
  type('who', 'Ana');
  await runner.pages.returnToPreviousScreen();
  expect(runner.store.getState().leaveRefusal).toBeNull();
  // The photo's failure must not stop the typed text from being stored.
  expect(saved).toEqual(['Ana']);
  expect(left).toEqual(['/minha-rotina']);
});

// 13 is below the maximum of 50, so only the server's refusal can get that draft discarded.
test.each([
  ['an invalid number', '12-3'],
  ['a number above the maximum', '77'],
  ['a number that the server refuses', '13'],
])('lets the worker leave the form despite %s in a question that was hidden since', async (_, number) => {
  const { runner, server, left } = testRunner([
    section('s', [
      choice('closed', [rule('OCULTAR_PERGUNTA', 'customers')]),
      question('customers', { tipo_pergunta_codigo: 'NUMERO', valor_maximo: 50 }),
    ]),
  ]);
  server.connection = async () => {
    // Depends on the draft, so the refusal ends once the draft is withdrawn.
    if (runner.store.getState().drafts.customers?.number === number) throw refusal(422, 'VALIDATION_ERROR');
  };
  const edit = (questionId: string, changes: object) =>
    runner.store.dispatch({ type: 'draftEdited', questionId, changes });
  edit('customers', { number });
  await runner.saving.saveAnswer('customers').catch(() => {});
  await runner.pages.returnToPreviousScreen();
  expect(left).toEqual([]);

  edit('closed', { optionId: 'yes' });
  await runner.pages.returnToPreviousScreen();
  expect(left).toEqual(['/minha-rotina']);
});

test('lets the worker leave the form despite a refused signature in a question that was hidden since', async () => {
  const pad = question('manager', { tipo_pergunta_codigo: 'ASSINATURA' });
  const rules = [rule('OCULTAR_PERGUNTA', 'manager')];
  const { runner, left } = testRunner([section('s', [choice('closed', rules), pad])]);
  // Fails on retries too, so the second attempt can't succeed by uploading the signature after
  // all.
  runner.deps.server.uploadSignature = () => Promise.reject(refusal(422, 'VALIDATION_ERROR'));
  await runner.signatures.saveSignature(pad, new File(['M. Souza'], 'assinatura.png', { type: 'image/png' }));
  await runner.pages.returnToPreviousScreen();
  expect(left).toEqual([]);

  runner.store.dispatch({ type: 'draftEdited', questionId: 'closed', changes: { optionId: 'yes' } });
  await runner.pages.returnToPreviousScreen();
  expect(left).toEqual(['/minha-rotina']);
});

test('saves the answers after half a time, although that keeps the worker in the form', async () => {
  // The half time comes first in the form, yet `findNextUnsavedQuestion` prefers valid answers, so
  // “who” is saved before the error ends the loop.
  const questions = [question('since', { tipo_pergunta_codigo: 'HORA' }), question('who')];
  const { runner, server, left, type } = testRunner([section('s', questions)]);
  runner.store.dispatch({ type: 'draftEdited', questionId: 'since', changes: { time: INCOMPLETE } });
  type('who', 'Ana');
  await runner.pages.returnToPreviousScreen();
  expect(left).toEqual([]);
  expect([...server.answers.values()]).toMatchObject([{ pergunta_id: 'who', valor_texto: 'Ana' }]);
});
