/*
 * Runs `startAnswerRecovery` on runners built by `testRunner`, with the server, vault and phone
 * storage replaced where a test needs them to fail, stall or be locked. The first tests end one
 * runner and start another in the same stubbed tab, so that unsaved work can pass between the two
 * through the recovery store. Later ones keep one runner and check what makes it save again: a
 * timer, an opened vault, a returning connection or another successful save. `openTab` has to come
 * first, because recovery listens on `window` and `document` as soon as it starts.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, onTestFinished, test, vi } from 'vitest';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { choice, question, rule, section } from '../../../form/testForm';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { testRunner } from '../testRunner';
import { startAnswerRecovery } from './answerRecovery';

/**
 * A function, so that each runner in a test starts from its own sections.
 */
const form = () => [section('s', [question('who'), question('what')])];

/**
 * Gives the test a browser tab made of bare event targets and a `Map`. The map lives as long as
 * the test, so a second runner finds what the first one stored, as after a new sign-in in the same
 * tab. The globals are restored when the test ends, so nothing leaks into the next one.
 */
function openTab() {
  const stored = new Map<string, string>();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
}

/** Waits until the entries in `sessionStorage` were read. */
const whenEntriesRead = () => new Promise((resolve) => setImmediate(resolve));

test('restores and saves unsaved answers after the next sign-in', async () => {
  openTab();
  const before = testRunner(form());
  const end = startAnswerRecovery(before.runner);
  await whenEntriesRead();
  before.type('who', 'Ana');
  before.runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  // Ending recovery stores the record at once because the execution is still open, so the test
  // needn't wait for the debounce of 800 ms.
  end();

  // This worker may finalize but not answer. The final observation comes back, but “Ana” stays out
  // of the draft, and the stored entry has to survive this visit so that the next runner can still
  // restore it.
  const rights = { canStart: true, canRespond: false, canFinalize: true, canCancel: true };
  const reader = testRunner(form(), {}, { rights });
  const endReading = startAnswerRecovery(reader.runner);
  await whenEntriesRead();
  expect(reader.runner.store.getState()).toMatchObject({
    drafts: { who: { text: '' } },
    finalObservation: 'Voltar em maio',
  });
  endReading();

  const after = testRunner(form());
  onTestFinished(startAnswerRecovery(after.runner));
  await whenEntriesRead();
  expect(after.runner.store.getState()).toMatchObject({
    drafts: { who: { text: 'Ana' } },
    finalObservation: 'Voltar em maio',
  });
  // The server of this runner starts without answers, so “Ana” can get there only through an
  // automatic save of the restored draft. Nothing in the test asks for that save.
  await vi.waitFor(() => expect(after.server.texts()).toEqual({ who: 'Ana' }));

  // discarded entries are not restored
  after.type('what', 'Limpeza');
  after.runner.recovery.discardRecoveryRecord();
  const last = testRunner(form());
  onTestFinished(startAnswerRecovery(last.runner));
  await whenEntriesRead();
  expect(last.runner.store.getState().drafts.what?.text).toBe('');
});

/**
 * With these fields the runner stores answers through `deps.localFirst` and not on the server.
 */
const onPhone = { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' } as const;

// The rows differ in where the answer and the finishing go: to `localFirst.filling` in the first,
// to the server in the other two. `changes` is spread last into the dependencies, so the third row
// differs from the second by having an identity beside the outbox.
test.each([
  ['in the vault', onPhone, { identity: {} }],
  ['in a browser', {}, {}],
  ['on a phone with an outbox', {}, { identity: {} }],
])('finishing a form %s first saves unsaved answers of an earlier visit', async (_, execution, changes) => {
  openTab();
  const typed = { ...emptyAnswerDraft(), text: 'Ana' };
  const work = { entries: { who: { typed, builtOn: [''] } }, signatures: {}, ending: null };
  let tell = (_works: object[]) => {};
  // The test resolves this promise by hand and so decides when the stored entries arrive. The
  // executor runs at once, so `tell` is already the real resolver when the runner reads.
  const read = new Promise<object[]>((resolve) => (tell = resolve));
  const stored = vi.fn();
  // The order is checked inside the call. If “Ana” hasn't been stored when the execution is
  // finished, the expectation throws, the mock rejects and `toHaveResolved` fails at the end.
  const finish = vi.fn(async () => expect(stored).toHaveBeenCalledWith('Ana'));
  const { runner, server } = testRunner(form(), execution, {
    recoveryStore: { read: () => read, write: async () => true, forget: async () => {} },
    localFirst: {
      media: { readMediaAttachments: async () => [], readPendingMedia: async () => ({ items: [] }) },
      filling: {
        // The rest parameter skips the first two arguments, as the payload alone matters here.
        async save(...[, , payload]: [unknown, unknown, AnswerPayload]) {
          stored(payload.valor_texto);
          return payload;
        },
        saveFinalObservation: async () => {},
        finish,
      },
    },
    outbox: {
      resetBackoff: async () => {},
      sync: async () => {},
      getOperationsForExecution: async () => [],
      getPreparation: async () => null,
    },
    ...changes,
  } as never);
  const { finish: finishOnServer } = runner.deps.server;
  // Gives the two server rows the same check as the vault row. The text that the server holds at
  // this moment is passed to `stored`. If the answer hasn't arrived yet, that is `undefined`, and
  // `finish` rejects before the real request is made.
  runner.deps.server.finish = async (...request) => {
    stored(server.texts().who);
    await finish();
    return finishOnServer(...request);
  };

  onTestFinished(startAnswerRecovery(runner));
  const finished = runner.finishing.finishExecution();
  // Leaves time for finishing to run ahead of the pending read. It must still be waiting after
  // these 20 ms, otherwise it would close the execution without the entries of the earlier visit.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(finish).not.toHaveBeenCalled();
  tell([work]);
  await finished;
  expect(finish).toHaveResolved();
});

test('finishing an execution includes a file that couldn’t be restored while the vault was locked', async () => {
  openTab();
  // Shared by `read` and `saveFinalObservation` below: the first refuses the file while this is
  // true, the second sets it to false.
  const phone = { isLocked: true };
  const work = { entries: {}, signatures: {}, files: { plan: { questionId: 'plan', kind: 'ARQUIVO' } } };
  const kept: string[] = [];
  const finish = vi.fn(async () => expect(kept).toEqual(['plan.pdf']));
  const { runner, told } = testRunner([section('s', [question('plan')])], onPhone, {
    identity: {},
    recoveryStore: {
      // The record of the execution can be read while the vault is locked, but the copy of the
      // file can't. The runner therefore knows at the start that a file exists, without being able
      // to restore it.
      async read(place: string) {
        if (place === 'execution') return [work];
        if (phone.isLocked) throw new Error('OFFLINE_SCOPE_LOCKED');
        return [{ name: 'plan.pdf', type: 'application/pdf', bytes: 'cGxhbg==' }];
      },
      write: async () => true,
      forget: async () => {},
    },
    localFirst: {
      media: {
        readMediaAttachments: async () => [],
        readPendingMedia: async () => ({ items: [] }),
        async saveMediaAttachment(...[, , { name }]: [unknown, unknown, { name: string }]) {
          kept.push(name);
          return { items: [] };
        },
      },
      filling: { saveFinalObservation: async () => void Object.assign(phone, { isLocked: false }), finish },
    },
  } as never);
  onTestFinished(startAnswerRecovery(runner));
  await whenEntriesRead();
  await runner.finishing.finishExecution();
  // Arrays in `toMatchObject` must have the same length, so this expects exactly one call of
  // `finish`, which found the file stored, and exactly one message to the worker.
  expect([finish.mock.settledResults, told]).toMatchObject([[{ type: 'fulfilled' }], [expect.any(String)]]);
});

test('restoring a photo doesn’t save an empty answer to its question', async () => {
  openTab();
  const plan = question('plan', { tipo_pergunta_codigo: 'FOTO' });
  const who = { typed: { ...emptyAnswerDraft(), text: 'Ana' }, builtOn: [''] };
  const work = { entries: { who }, signatures: {}, files: { photo: { questionId: 'plan', kind: 'FOTO' } } };
  const saved: string[] = [];
  const { runner } = testRunner([section('s', [question('who'), plan])], onPhone, {
    identity: {},
    // Resolves once the photo is in the draft, so whatever waits for the vault goes on with the
    // photo already restored. `runner` may be used here although it is still being declared,
    // because the function is called later.
    openVault: () => vi.waitFor(() => expect(runner.store.getState().drafts.plan?.files).toHaveLength(1)),
    recoveryStore: {
      // Serves both kinds of reads: the record for the execution, and the file's content for any
      // other place.
      read: async (place: string) => [place === 'execution' ? work : { name: 'a.jpg', type: '', bytes: '' }],
      write: async () => true,
      forget: async () => {},
    },
    localFirst: {
      media: { saveMediaAttachment: () => new Promise(() => {}) },
      filling: {
        async save(...[, , payload]: [unknown, unknown, AnswerPayload]) {
          saved.push(payload.pergunta_id);
          return payload;
        },
      },
    },
  } as never);
  onTestFinished(startAnswerRecovery(runner));
  await vi.waitFor(() => expect(saved).toContain('who'));
  // One more turn, so that a wrong save of `plan` would have time to show up. The upload of the
  // photo never settles, which leaves that question with a file but no text during the whole test.
  await whenEntriesRead();
  expect(saved).toEqual(['who']);
});

test('uploads a signature after the next sign-in if the session ended during its upload', async () => {
  openTab();
  const pad = question('manager', { tipo_pergunta_codigo: 'ASSINATURA' });
  const before = testRunner([section('s', [pad])]);
  // The server never responds, so the upload is still pending when the session ends.
  before.server.connection = () => new Promise(() => {});
  const end = startAnswerRecovery(before.runner);
  await whenEntriesRead();
  // each stroke hands over the whole signature
  for (const drawn of ['M.', 'M. Souza']) {
    // Not awaited, as these saves can't settle. The second image replaces the first, and the next
    // runner must upload “M. Souza” alone.
    void before.runner.signatures.saveSignature(pad, new File([drawn], 'assinatura.png'));
  }
  end();
  const { recoveryStore } = before.deps;
  // The bytes of the image are read asynchronously, so the record written by `end` may still lack
  // the signature. Recovery writes the record again after the read, even though it has been
  // stopped, and this waits for that second write.
  await vi.waitFor(async () =>
    expect(await recoveryStore.read('execution')).toHaveProperty('0.signatures.manager'),
  );

  const after = testRunner([section('s', [pad])]);
  onTestFinished(startAnswerRecovery(after.runner));
  await vi.waitFor(() => expect([...after.server.signatures.values()]).toEqual(['M. Souza']));
});

test('keeps no recovery copy of a signature that was uploaded while the copy was being made', async () => {
  openTab();
  const pad = question('manager', { tipo_pergunta_codigo: 'ASSINATURA' });
  const { runner, server, deps } = testRunner([section('s', [pad])]);
  onTestFinished(startAnswerRecovery(runner));
  await whenEntriesRead();
  const image = new File(['M. Souza'], 'assinatura.png');
  // Read before the method is replaced, so that the delayed read can later deliver the real bytes.
  const bytes = await image.arrayBuffer();
  let finishReading = () => {};
  // Holds back the first read, which is the one for the recovery copy or the upload, whichever
  // comes first. Later reads use the real method again.
  vi.spyOn(image, 'arrayBuffer').mockReturnValueOnce(
    new Promise((resolve) => {
      finishReading = () => resolve(bytes);
    }),
  );
  await runner.signatures.saveSignature(pad, image);
  expect([...server.signatures.values()]).toEqual(['M. Souza']);
  // The read ends after the upload has succeeded and leads to another write of the record. That
  // record has to be built from the current state, without the signature, or the next start would
  // upload it again.
  finishReading();
  await whenEntriesRead();
  expect(await deps.recoveryStore.read('execution')).toEqual([]);
});

test('while the worker types, stores the text for recovery without opening the vault', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Rejects as a locked vault would, but the test is about the number of calls, which has to stay
  // at zero.
  const openVault = vi.fn(() => Promise.reject(new Error('OFFLINE_SCOPE_LOCKED')));
  const { runner, type, deps } = testRunner(form(), { _offline_created: true }, {
    identity: {},
    openVault,
  } as never);
  onTestFinished(startAnswerRecovery(runner));
  await vi.advanceTimersByTimeAsync(0);
  type('what', 'Tudo');
  type('what', 'Tudo certo');
  runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  // events that aren't keystrokes must not restart the debounce
  for (const isRecovering of [true, false, true]) {
    // The text typed at 0 ms is due at 800 ms. The other events come at 500, 1000 and 1500 ms. If
    // each restarted the debounce, the first write would be due at 1800 ms at the earliest, and
    // the read below would find nothing at 1500 ms.
    await vi.advanceTimersByTimeAsync(500);
    runner.store.dispatch(isRecovering ? { type: 'recoveryStarted' } : { type: 'recoveryEnded' });
  }
  expect(JSON.stringify(await deps.recoveryStore.read('execution'))).toMatch(/Tudo certo.*Voltar em maio/);
  expect([openVault.mock.calls, runner.store.getState().saves.failures.size]).toEqual([[], 0]);
});

test('restores the whole final observation if the phone had stored only its beginning', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Never settles, so the phone doesn't confirm any text and the observation stays unsaved for the
  // recovery record.
  const saveFinalObservationOffline = () => new Promise(() => {});
  const before = testRunner(form(), { _offline_created: true }, {
    created: { saveFinalObservationOffline },
    identity: {},
  } as never);
  const end = startAnswerRecovery(before.runner);
  await vi.advanceTimersByTimeAsync(0);
  before.runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar' });
  before.runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  // Longer than the debounce of 800 ms, so the whole text is in the record before the runner ends.
  await vi.advanceTimersByTimeAsync(1000);
  end();

  // The phone now reports “Voltar”, which differs from the empty text the worker started with. It
  // is still the worker's own beginning of “Voltar em maio”, so the longer text has to be restored
  // and not set aside as a conflict.
  const { runner } = testRunner(form(), { _offline_created: true, observacao_final: 'Voltar' });
  onTestFinished(startAnswerRecovery(runner));
  await vi.advanceTimersByTimeAsync(0);
  expect(runner.store.getState()).toMatchObject({
    finalObservation: 'Voltar em maio',
    conflictingDrafts: {},
  });
});

test.each(['the worker opens the vault', 'another answer is stored'])(
  'if the vault was locked when an answer was saved, stores the answer as soon as %s',
  async (occasion) => {
    openTab();
    // Just the first call fails, as if the vault had been locked at that moment.
    const saveAnswerOffline = vi.fn().mockRejectedValueOnce(new Error('OFFLINE_SCOPE_LOCKED'));
    const { runner, type } = testRunner(
      form(),
      { _offline_created: true },
      { created: { saveAnswerOffline } as never, identity: {} as never },
    );
    onTestFinished(startAnswerRecovery(runner));
    type('who', 'Ana');
    await expect(runner.saving.saveAnswer('who')).rejects.toThrow();

    saveAnswerOffline.mockImplementation(async (_identity, _execution, _question, payload) => payload);
    // Saving `what` changes the stored answers while `who` still counts as failed, and recovery
    // takes that as a sign that the vault is open. The other occasion needs no save, since the
    // event alone starts one.
    if (occasion === 'another answer is stored') await runner.saving.saveAnswer('what');
    else window.dispatchEvent(new Event(VAULT_UNLOCKED_EVENT));
    await vi.waitFor(() => expect(runner.store.getState().answers.who?.valor_texto).toBe('Ana'));
  },
);

test('offline, adds an answer to the outbox as soon as the worker opens the locked vault', async () => {
  openTab();
  const saveAnswerOffline = vi.fn().mockRejectedValueOnce(new Error('OFFLINE_SCOPE_LOCKED'));
  const outbox = {
    saveAnswerOffline,
    getOperationsForExecution: async () => [],
    getPreparation: async () => ({ response_id: null }),
  };
  const { runner, type } = testRunner(form(), {}, {
    identity: {},
    outbox,
    // Without a connection and without the phone fields of the previous test, the answer goes to
    // the outbox.
    isOffline: () => true,
  } as never);
  onTestFinished(startAnswerRecovery(runner));
  type('who', 'Ana');
  await expect(runner.saving.saveAnswer('who')).rejects.toThrow();

  // The outbox returns the payload with its state, and the runner shows it as the stored answer
  // although no server has received it.
  saveAnswerOffline.mockImplementation(async (_, { payload }) => ({ payload, state: 'PENDING' }));
  window.dispatchEvent(new Event(VAULT_UNLOCKED_EVENT));
  await vi.waitFor(() => expect(runner.store.getState().answers.who?.valor_texto).toBe('Ana'));
});

test('automatic retries don’t reopen the dialog about a missing start position', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { runner, device, type } = testRunner(
    form(),
    {
      status: 'PENDENTE',
      _localfirst: true,
      _localfirst_state: 'EM_PREENCHIMENTO_LOCAL',
      geolocalizacao_modo_efetivo: 'EXIGE_INICIO_E_FINALIZACAO',
    } as never,
    { identity: {} } as never,
  );
  runner.gate.beginStartPositionCheck();
  onTestFinished(startAnswerRecovery(runner));
  // The position is switched off although the form requires one at the start, so the next save is
  // blocked.
  device.state = { isSwitchedOn: false, isPermitted: true };
  type('who', 'Ana');
  // Resolves even though the position is missing. The refusal shows up as `positions.block`, which
  // opens the dialog.
  await runner.saving.saveAnswer('who');
  expect(runner.store.getState().positions.block).not.toBeNull();
  runner.store.dispatch({ type: 'positionDialogClosed' });
  // Time enough for an automatic retry, which must meet the same obstacle without setting `block`
  // again.
  await vi.advanceTimersByTimeAsync(3000);
  expect(runner.store.getState().positions.block).toBeNull();
});

test('if the worker has refused the screen lock, doesn’t ask again when the connection returns', async () => {
  openTab();
  const saveAnswerOffline = vi.fn().mockRejectedValue(new Error('DEVICE_AUTHENTICATION_CANCELLED'));
  let lineReturns = () => {};
  const openVault = vi.fn().mockRejectedValue(new Error('OFFLINE_SCOPE_LOCKED'));
  const { runner, type } = testRunner(
    form(),
    { _offline_created: true },
    {
      created: { saveAnswerOffline } as never,
      identity: {} as never,
      openVault,
      // Keeps the listener, so that the test can announce the returned connection itself.
      onConnectionChange(listener) {
        lineReturns = listener;
        return () => {};
      },
    },
  );
  onTestFinished(startAnswerRecovery(runner));
  type('who', 'Ana');
  await expect(runner.saving.saveAnswer('who')).rejects.toThrow();
  lineReturns();
  // Shows that the automatic save did start and got as far as the vault. Without this wait, the
  // count below could pass because nothing had happened yet.
  await vi.waitFor(() => expect(openVault).toHaveBeenCalledWith('confirmed'));
  // The single call is the worker's own save. The automatic one stops at the refused vault and
  // doesn't reach the phone's storage.
  expect(saveAnswerOffline).toHaveBeenCalledTimes(1);
});

test('removes the error about an invalid number after a rule has hidden the question', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const customers = question('customers', { tipo_pergunta_codigo: 'NUMERO' });
  // Choosing “yes” hides `customers`.
  const closed = choice('closed', [rule('OCULTAR_PERGUNTA', 'customers')]);
  const { runner } = testRunner([section('s', [closed, customers])]);
  const { store, saving } = runner;
  onTestFinished(startAnswerRecovery(runner));
  store.dispatch({ type: 'draftEdited', questionId: 'customers', changes: { number: '12-3' } });
  await saving.saveAnswer('customers').catch(() => {});
  // While the question is visible, the error must outlast the automatic retries, as the worker
  // still has to correct the number.
  await vi.advanceTimersByTimeAsync(3000);
  expect(store.getState().saves.failures.size).toBe(1);

  store.dispatch({ type: 'draftEdited', questionId: 'closed', changes: { optionId: 'yes' } });
  // Recovery discards invalid drafts of hidden questions when its debounce ends, which is 800 ms
  // after the choice.
  await vi.advanceTimersByTimeAsync(3000);
  expect(store.getState().saves.failures.size).toBe(0);
});

test('retries a save by itself after status 503, but not after status 422', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { runner, server, type } = testRunner(form());
  onTestFinished(startAnswerRecovery(runner));
  // Saves once by hand with a connection that fails with `status`, lets `seconds` pass and returns
  // the number of requests. Each call has its own mock, so the counts start at zero, and its own
  // text, so there is something new to save.
  const failing = async (status: number, seconds: number) => {
    const response = { status, data: {} } as AxiosResponse;
    const line = vi.fn().mockRejectedValue(new AxiosError('', undefined, undefined, null, response));
    server.connection = line;
    type('who', `Ana ${status}`);
    await runner.saving.saveAnswer('who').catch(() => {});
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return line.mock.calls.length;
  };
  expect(await failing(422, 600)).toBe(1);
  const tries = await failing(503, 600);
  // More than 10 and fewer than 40 requests in 600 seconds mean one every 15 to 60 seconds on
  // average. The lower bound shows that the retries go on, the upper one that they are spaced out.
  expect(tries).toBeGreaterThan(10);
  expect(tries).toBeLessThan(40);

  server.connection = async () => {};
  // The pause before the next retry has to be shorter than this minute, as nothing else sends the
  // answer.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server.texts()).toEqual({ who: 'Ana 503' });
  expect(runner.store.getState().saves.failures.size).toBe(0);
});

test('retries an answer and the final observation after the phone has failed to store them', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Returns a new mock each time, so the answer and the observation each fail once, independently
  // of each other.
  const fails = () => vi.fn().mockRejectedValueOnce(new Error('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED'));
  const created = { saveAnswerOffline: fails(), saveFinalObservationOffline: fails() };
  const { runner, type } = testRunner(
    form(),
    { _offline_created: true },
    { created: created as never, identity: {} as never },
  );
  onTestFinished(startAnswerRecovery(runner));
  type('who', 'Ana');
  await runner.saving.saveAnswer('who').catch(() => {});
  runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  await runner.observation.saveFinalObservation().catch(() => {});
  expect(runner.store.getState().saves.failures.size).toBe(2);

  // The runner takes the stored answer from the result, so this mock has to return the payload.
  // The one for the observation resolves without a value after its first failure, and that is
  // enough.
  created.saveAnswerOffline.mockImplementation(async (_identity, _execution, _question, payload) => payload);
  await vi.advanceTimersByTimeAsync(3000);
  expect(runner.store.getState().saves.failures.size).toBe(0);
  expect(runner.store.getState().answers.who?.valor_texto).toBe('Ana');
  expect(created.saveFinalObservationOffline).toHaveBeenLastCalledWith({}, 'execution', 'Voltar em maio');
});
