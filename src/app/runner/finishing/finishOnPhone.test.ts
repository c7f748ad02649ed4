/*
 * Runs the finish of an execution kept on the phone against a fake local store, passed to the test
 * runner as `localFirst`. Both executions are marked `_localfirst`, so the finish ends in the fake
 * `finish` function and not in a server request. Each test reads the outcome from what the worker
 * was told, from the runner's state or from the calls that the fakes received.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { choice, question, rule, section } from '../../../form/testForm';
import { UnfinishedError } from '../../../offline/localFirst/store/finishing';
import { testRunner } from '../testRunner';
import { getFinishBlockedReason } from './getFinishBlockedReason';

// The stub has `removeItem` alone, so code that reads or writes `sessionStorage` in these tests
// would throw.
beforeEach(() => void vi.stubGlobal('sessionStorage', { removeItem: () => {} }));

test('an execution can’t be finished while a camera photo is missing, unless its question is hidden', async () => {
  let items = [{ id: 'c', question_id: 'stall', capture_name: 'camera.jpg', size: 3 }];
  const finish = vi.fn(async () => {});
  const localFirst = {
    media: {
      // The missing file has the name of the pending item above, which ties it to the question
      // `stall`.
      recoverPendingMedia: async () => ({ errors: [], missing: ['camera.jpg'], recovered: 0 }),
      readMediaAttachments: async () => [],
      readPendingMedia: async () => ({ items }),
      async removePendingMedia() {
        items = [];
        return { items };
      },
    },
    filling: {
      finish,
      saveFinalObservation: async () => {},
      save: async (...[, , payload]: object[]) => payload,
    },
  };
  const hides = choice('closed', [rule('OCULTAR_PERGUNTA', 'stall')]);
  const sections = [section('s', [hides, question('stall', { tipo_pergunta_codigo: 'FOTO' })])];
  const phone = { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' } as const;
  const { runner, told } = testRunner(sections, phone, { localFirst, identity: {} } as never);
  const obstacle = () => getFinishBlockedReason(runner.store.getState(), 'a visita', { canSend: true });
  await runner.finishing.finishExecution();
  // One message, an obstacle and no call of `finish`: the attempt stopped before the store was
  // asked.
  expect([told.length, obstacle(), finish.mock.calls.length]).toEqual([1, expect.any(String), 0]);

  runner.store.dispatch({ type: 'draftEdited', questionId: 'closed', changes: { optionId: 'yes' } });
  expect(obstacle()).toBeNull();
  await runner.finishing.finishExecution();
  // The hidden question's photo no longer blocks the finish, and its pending item has been
  // removed.
  expect([finish.mock.calls.length, items]).toEqual([1, []]);
});

test('if an execution can’t be finished for lack of photos, asks for the missing photo', async () => {
  // One of two required photos was found, so `stall` gets the photo text. `who` is listed without
  // a violation and gets the text for a required answer.
  const violations = [{ pergunta_id: 'stall', minimo_fotos: 2, maximo_fotos: 0, fotos_encontradas: 1 }];
  const details = { questionIds: ['stall', 'who'], violations };
  const finish = () => Promise.reject(new UnfinishedError('LOCALFIRST_PHOTO_REQUIREMENTS_NOT_MET', details));
  const localFirst = {
    media: {
      recoverPendingMedia: async () => ({ errors: [], missing: [], recovered: 0 }),
      readMediaAttachments: async () => [],
      readPendingMedia: async () => ({ items: [] }),
    },
    filling: { finish, saveFinalObservation: async () => {} },
  };
  const sections = [section('s', [question('stall', { tipo_pergunta_codigo: 'FOTO' }), question('who')])];
  const phone = { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' } as const;
  const { runner } = testRunner(sections, phone, { localFirst, identity: {} } as never);
  await runner.finishing.finishExecution();
  expect(runner.store.getState().issues).toEqual([
    { questionId: 'stall', label: 'Adicione a foto obrigatória antes de continuar.' },
    { questionId: 'who', label: 'Preencha esta pergunta obrigatória.', labelIfOptional: '' },
  ]);
});
