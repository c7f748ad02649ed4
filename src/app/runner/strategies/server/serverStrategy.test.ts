/*
 * Checks which way an answer takes, through the outbox or directly to the server, and that neither
 * way overwrites what another user has answered. The tests type into a runner, save, and compare
 * the fake server's texts with the runner's state. Replacing `server.connection` makes requests
 * fail, and calling `server.changeAnswer` directly plays another user, or a request that arrived
 * although its response was lost. What the phone knows is set by small outbox stubs, whose
 * `getPreparation` result decides most about the route. The last two tests follow refused and
 * conflicting answers until the execution can be finished.
 */
import { AxiosError } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { question, section } from '../../../../form/testForm';
import { OfflineAnswerOutbox } from '../../../../offline/outbox/answerOutbox';
import { type OfflineAnswerOperation, OUTBOX_QUEUE_KEY } from '../../../../offline/outbox/outboxRecords';
import { getFinishBlockedReason } from '../../finishing/getFinishBlockedReason';
import { openExecutionRunner } from '../../opened/openExecutionRunner';
import type { RunnerDeps } from '../../opened/runnerDeps';
import { PhonePreparation } from '../../route/phonePreparation';
import { isTransientFailure } from '../../saving/operationErrors';
import { testRunner } from '../../testRunner';

// `void` hides the return value of `stubBrowser` from Vitest, which would call a returned function
// as a clean-up.
beforeEach(() => void stubBrowser());

test('stores an answer on the phone only after the form itself was stored there', async () => {
  // Records the order of writes to the phone. The test adds “the form” itself, so a write that
  // came too early would stand before it and fail the comparison.
  const told: string[] = [];
  const outbox = {
    getPreparation: async () => null,
    getOperationsForExecution: async () => [],
    cacheRunnerAnswer: async () => told.push('the answer'),
    readRunnerStructure: async () => {},
    getActiveGrant: async () => 'grant',
    registerPreparation: async () => told.push('what the next one builds on'),
    verifyRunnerOfflineReady: async () => {},
  };
  const preparation = new PhonePreparation();
  // While the phone is still preparing, the answer goes to the server, but nothing about it may be
  // written to the phone.
  preparation.onOfflineAvailabilityChange({ state: 'preparing' });
  const { deps, server, opened } = testRunner([section('s', [question('who')])], {}, {
    identity: {},
    outbox,
    preparation,
  } as unknown as RunnerDeps);
  // The offer has no `answer`, so `storeRevisionForNextAnswer` caches none itself. The entry “the
  // answer” therefore comes from a separate call that stores the saved answer.
  Object.assign(deps.server, { prepareAnswer: async () => ({ base_revision: 'its' }) });
  const { store, saving } = openExecutionRunner(opened, deps);
  store.dispatch({ type: 'draftEdited', questionId: 'who', changes: { text: 'Ana' } });
  await saving.saveAnswer('who');
  expect(server.texts()).toEqual({ who: 'Ana' });

  told.push('the form');
  // Once the map is empty, `storeRevisionForNextAnswer` compares `saved` with itself, so the
  // answer counts as the last one and its revision is registered.
  preparation.answersMissingOnPhone.clear();
  preparation.onOfflineAvailabilityChange({ state: 'ready' });
  await vi.waitFor(() => expect(told).toEqual(['the form', 'the answer', 'what the next one builds on']));
});

test('after the first answer has started an execution, adds further ones to the outbox while offline', async () => {
  let isOffline = false;
  const outbox = {
    dropReplacedAnswers: async () => {},
    // No revision is known while online, so the first answer is sent directly and starts the
    // execution. Offline, a revision without an answer id stands for a question that nobody has
    // answered yet.
    getPreparation: async () => (isOffline ? { response_id: null } : null),
    getOperationsForExecution: async () => [],
    saveAnswerOffline: async (_: unknown, { payload }: { payload: object }) => ({
      payload,
      state: 'PENDING',
    }),
  };
  const sections = [section('s', [question('who'), question('where')])];
  const deps = { identity: {}, outbox, isOffline: () => isOffline } as unknown as RunnerDeps;
  const { runner, server, type } = testRunner(sections, { status: 'PENDENTE' }, deps);
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  // The execution was opened as `PENDENTE`, and that copy may be outdated by now. The outbox is
  // still found because `offlineProtocolOf` takes the status from the runner's state.
  isOffline = true;
  type('where', 'Recife');
  await runner.saving.saveAnswer('where');
  // “Recife” must be missing here, as it waits in the outbox.
  expect(server.texts()).toEqual({ who: 'Ana' });
  expect(runner.store.getState().answers.where).toMatchObject({
    valor_texto: 'Recife',
    _outbox_state: 'PENDING',
  });
});

test('offline, adds a date to the outbox even if a photo of its question was uploaded before', async () => {
  const outbox = {
    getOperationsForExecution: async () => [],
    // The upload has created an answer without a date, so the phone knows its id but no value.
    // This has to match a form in which the worker hasn't entered a date either.
    getPreparation: async () => ({ response_id: 'answer of when', answer: { pergunta_id: 'when' } }),
    saveAnswerOffline: async (_: unknown, { payload }: { payload: object }) => ({
      payload,
      state: 'PENDING',
    }),
  };
  // The default value is only a suggestion. If it counted as the form's answer, 2026-05-04 would
  // be compared with the phone's empty answer, the revision would seem outdated, and saving
  // offline would be refused.
  const when = question('when', {
    tipo_pergunta_codigo: 'DATA',
    valor_padrao: '2026-05-04',
    exige_foto: true,
  });
  const deps = { identity: {}, outbox, isOffline: () => true } as unknown as RunnerDeps;
  const { store, saving } = testRunner([section('s', [when])], {}, deps).runner;
  const photo = { questionId: 'when', answerId: 'answer of when', uploadId: 'photo' };
  store.dispatch({ type: 'evidenceConfirmed', ...photo });
  store.dispatch({ type: 'draftEdited', questionId: 'when', changes: { date: '2026-05-05' } });
  // `valor_data` shows that the whole payload was passed on, as with protocol 2. With protocol 1,
  // the outbox would get just the question and `valor_texto`.
  expect(await saving.saveAnswer('when')).toMatchObject({
    valor_data: '2026-05-05',
    _outbox_state: 'PENDING',
  });
});

test('treats a network error as temporary if an answer can’t be added to the outbox', async () => {
  // With neither a revision nor a waiting answer, the outbox is passed over and the answer is sent
  // directly, where it meets the broken connection.
  const outbox = { getPreparation: async () => null, getOperationsForExecution: async () => [] };
  const deps = { identity: {}, outbox } as unknown as RunnerDeps;
  const { runner, server, type } = testRunner([section('s', [question('who')])], {}, deps);
  server.connection = () => Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK));
  type('who', 'Ana');
  // Turns the rejection into a value, so that the error itself can be examined.
  const failure = await runner.saving.saveAnswer('who').catch((reason: unknown) => reason);
  expect(isTransientFailure(failure)).toBe(true);
});

test('checks the server for other users’ answers only once if two answers are saved together', async () => {
  const sections = [section('s', [question('who'), question('where'), question('when')])];
  const { deps, server, opened } = testRunner(sections);
  // Holds the pending requests for the server's answers. Calling an entry lets that response
  // arrive, so the test controls how requests overlap.
  const looks: (() => void)[] = [];
  deps.server.answers = () => {
    // Copied when the request starts, not when it ends, as a slow response may describe answers
    // that have changed since.
    const found = [...server.answers.values()];
    return new Promise((resolve) => looks.push(() => resolve(found)));
  };
  const { store, saving } = openExecutionRunner(opened, deps);
  const enter = (questionId: string, text: string) => {
    store.dispatch({ type: 'draftEdited', questionId, changes: { text } });
    return saving.saveAnswer(questionId);
  };
  const first = [enter('who', 'Ana'), enter('where', 'Recife')];
  // Both saves wait for the same request, as `ServerAnswers.findAnswer` keeps a running one in
  // `reading`.
  await vi.waitFor(() => expect(looks).toHaveLength(1));
  looks[0]?.();
  await Promise.all(first);
  expect(server.texts()).toEqual({ who: 'Ana', where: 'Recife' });

  const other = enter('when', 'Ontem');
  // The first request has ended and was forgotten, so this save starts a second one. It stays
  // open, and its copy still has “Ana” for `who`.
  await vi.waitFor(() => expect(looks).toHaveLength(2));
  server.connection = () => Promise.reject(new AxiosError('Network Error'));
  // Even a failed change clears `reading`, because the server may have stored the answer before
  // the connection broke.
  await expect(enter('who', 'Ana Maria')).rejects.toThrow();
  server.connection = async () => {};
  await server.changeAnswer('', 'answer of who', { pergunta_id: 'who', valor_texto: 'Bia' });
  const again = saving.saveAnswer('who');
  // A third request is needed although the second is still running. Sharing the second would show
  // “Ana” instead of “Bia”, and the retry would overwrite the other user's answer.
  await vi.waitFor(() => expect(looks).toHaveLength(3));
  // Ending the first request again has no effect, as a promise settles just once.
  for (const end of looks) end();
  await Promise.all([other, again]);
  expect(server.texts()).toEqual({ who: 'Bia', where: 'Recife', when: 'Ontem' });
});

test('while the vault is locked, sends answers directly without overwriting those of other users', async () => {
  const sections = [section('s', [question('who'), question('where')])];
  // The worker is online but the vault stays closed, so `chooseOutboxOrServer` can't read the
  // outbox and has to decide by the operations in the runner's state.
  const openVault = () => Promise.reject(new Error('OFFLINE_SCOPE_LOCKED'));
  const deps = { identity: {}, openVault } as unknown as RunnerDeps;
  const { runner, server, type } = testRunner(sections, {}, deps);
  // This older answer still waits in the outbox. If “Recife” were sent directly, the two would
  // conflict later, so saving `where` passes on the vault's error instead.
  const older = { question_id: 'where', state: 'PENDING', payload: { valor_texto: 'Natal' } };
  runner.store.dispatch({ type: 'operationsRead', operations: [older as OfflineAnswerOperation] });
  type('who', 'Ana');
  type('where', 'Recife');
  await runner.saving.saveAnswer('who');
  await expect(runner.saving.saveAnswer('where')).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  expect(server.texts()).toEqual({ who: 'Ana' });

  // Another user replaces “Ana” after the form has shown it as saved.
  await server.changeAnswer('', '', { pergunta_id: 'who', valor_texto: 'Bia' });
  type('who', 'Ana Maria');
  // This save doesn't reject: it sends nothing, and the worker's text moves to
  // `conflictingDrafts`, where it can still be chosen.
  await runner.saving.saveAnswer('who');
  expect([server.texts(), runner.store.getState().conflictingDrafts.who?.text]).toEqual([
    { who: 'Bia' },
    'Ana Maria',
  ]);
});

test.each([
  ['is still locked', true],
  ['is open again', false],
])(
  'a retry after a lost response doesn’t overwrite another user’s answer while the vault %s',
  async (...row) => {
    const phone = { isLocked: true };
    const outbox = {
      getOperationsForExecution: async () => [],
      // Names the answer but not its value, so the phone's copy differs from any text that the
      // form shows as saved.
      getPreparation: async () => ({ response_id: 'answer of who' }),
      saveAnswerOffline: vi.fn(),
    };
    const openVault = async () => {
      if (phone.isLocked) throw new Error('OFFLINE_SCOPE_LOCKED');
    };
    const deps = { identity: {}, outbox, openVault } as unknown as RunnerDeps;
    const { runner, server, type } = testRunner([section('s', [question('who')])], {}, deps);
    const { store, saving } = runner;
    const saveInVain = async () => {
      // The request fails for the runner. Whether the server got the answer is up to the test,
      // which changes the server's answer afterwards if it did.
      server.connection = () => Promise.reject(new AxiosError('Network Error'));
      await expect(saving.saveAnswer('who')).rejects.toThrow();
      server.connection = async () => {};
    };
    type('who', 'Ana');
    await saveInVain();
    // Nobody else has answered in the meantime, so the retry is sent as it is.
    await saving.saveAnswer('who');
    expect(server.texts()).toEqual({ who: 'Ana' });

    // the worker's own answer, which arrived without a response, is no conflict
    type('who', 'Ana Maria');
    await saveInVain();
    await server.changeAnswer('', 'answer of who', { pergunta_id: 'who', valor_texto: 'Ana Maria' });
    // The server has “Ana Maria” while the form last saw “Ana” confirmed. A comparison with the
    // confirmed text alone would report a conflict, so the text of the failed attempt has to be
    // remembered too.
    type('who', 'Ana');
    await saving.saveAnswer('who');
    expect([server.texts(), store.getState().conflictingDrafts]).toEqual([{ who: 'Ana' }, {}]);

    type('who', 'Ana Maria');
    await saveInVain();
    // This time the server's text is neither the confirmed “Ana” nor the attempted “Ana Maria”, so
    // it must come from someone else.
    await server.changeAnswer('', 'answer of who', { pergunta_id: 'who', valor_texto: 'Bia' });
    // An open vault makes the outbox available again. It must not take the retry, which would skip
    // the check for the other user's answer.
    phone.isLocked = row[1];
    await saving.saveAnswer('who');
    expect([server.texts(), outbox.saveAnswerOffline.mock.calls]).toEqual([{ who: 'Bia' }, []]);
    const { drafts, conflictingDrafts } = store.getState();
    // The form now shows the server's answer, and the worker's text is kept beside it.
    expect([drafts.who?.text, conflictingDrafts.who?.text]).toEqual(['Bia', 'Ana Maria']);
  },
);

test('doesn’t overwrite another user’s answer with one that has waited for the connection', async () => {
  const line = { isOff: false };
  const changes = { isOffline: () => line.isOff };
  const { runner, server, type } = testRunner([section('s', [question('who')])], {}, changes);
  // Saving without a connection rejects here, but the typed text stays in the form. The later
  // `saveAnswer` calls therefore send it without typing it again.
  const typeWithoutLine = async (text: string) => {
    line.isOff = true;
    type('who', text);
    await expect(runner.saving.saveAnswer('who')).rejects.toThrow('não está disponível offline');
    line.isOff = false;
  };
  await typeWithoutLine('Ana');
  await runner.saving.saveAnswer('who');
  // The wait alone is no conflict: nobody else has answered, so “Ana” is sent.
  expect([server.texts(), runner.store.getState().conflictingDrafts]).toEqual([{ who: 'Ana' }, {}]);

  await typeWithoutLine('Carla');
  // “Bia” arrives while “Carla” is waiting, so the form still takes “Ana” for the server's answer.
  await server.changeAnswer('', '', { pergunta_id: 'who', valor_texto: 'Bia' });
  await runner.saving.saveAnswer('who');
  expect([server.texts(), runner.store.getState().conflictingDrafts.who?.text]).toEqual([
    { who: 'Bia' },
    'Carla',
  ]);
});

test('doesn’t send an answer if it can’t check whether another user has answered the question', async () => {
  const openVault = () => Promise.reject(new Error('OFFLINE_SCOPE_LOCKED'));
  const sections = [section('s', [question('who')])];
  const { deps, server, opened } = testRunner(sections, {}, { identity: {}, openVault } as never);
  const office = (text: string) => server.changeAnswer('', '', { pergunta_id: 'who', valor_texto: text });
  // The form opens with “Ana”, and the server changes to “Bia” right after. The order of the two
  // `office` calls matters, as the form would otherwise know the newer answer.
  const execution = { ...opened.execution, respostas: [await office('Ana')] };
  await office('Bia');
  // Just the first check fails; the next one reaches the fake server again.
  const look = vi.spyOn(deps.server, 'answers').mockRejectedValueOnce(new AxiosError('Network Error'));
  const { store, saving } = openExecutionRunner({ sections, execution, askedAt: '2026-05-04' }, deps);
  store.dispatch({ type: 'draftEdited', questionId: 'who', changes: { text: 'Ana Maria' } });
  const failure = await saving.saveAnswer('who').catch((reason: unknown) => reason);
  // Without the check, the answer isn't sent on the chance that nothing has changed. The error
  // counts as temporary, so that saving can be tried again.
  expect([isTransientFailure(failure), server.texts()]).toEqual([true, { who: 'Bia' }]);
  await saving.saveAnswer('who');
  expect([server.texts(), store.getState().conflictingDrafts.who?.text]).toEqual([
    { who: 'Bia' },
    'Ana Maria',
  ]);
  // One request for each attempt: the failed check must not be reused for the second.
  expect(look).toHaveBeenCalledTimes(2);
});

test('shows no conflict with the worker’s own older answer while a newer one is in the outbox', async () => {
  const phone = { isBusy: false };
  const outbox = {
    // As an answer is already waiting, `chooseOutboxOrServer` doesn't compare the form with the
    // phone's copy; the new answer builds on the waiting one.
    getOperationsForExecution: async () => [{ question_id: 'who', state: 'PENDING' }],
    getPreparation: async () => ({ response_id: 'answer of who' }),
    async saveAnswerOffline(_: unknown, { payload }: { payload: object }) {
      if (phone.isBusy) throw new Error('OFFLINE_TRANSACTION_BUSY');
      return { question_id: 'who', payload, state: 'PENDING' };
    },
    // Sends nothing, so the server keeps “Ana” throughout the test while newer texts are in the
    // outbox.
    sync: async () => {},
  };
  const deps = { identity: {}, outbox } as unknown as RunnerDeps;
  const { runner, server, type } = testRunner([section('s', [question('who')])], {}, deps);
  await server.changeAnswer('', 'answer of who', { pergunta_id: 'who', valor_texto: 'Ana' });
  type('who', 'Ana Maria');
  await runner.saving.saveAnswer('who');
  type('who', 'Ana Maria Braga');
  // The outbox now fails once, after “Ana Maria” was stored. The retry must not look at the
  // server's “Ana” and take the worker's own older answer for another user's.
  phone.isBusy = true;
  await expect(runner.saving.saveAnswer('who')).rejects.toThrow();
  phone.isBusy = false;
  expect(await runner.saving.saveAnswer('who')).toMatchObject({ valor_texto: 'Ana Maria Braga' });
  expect(runner.store.getState().conflictingDrafts).toEqual({});
});

test('offline, doesn’t add an answer to the outbox if the previous one was sent without it', async () => {
  const phone = { isLocked: true, isOffline: false };
  const outbox = {
    cacheRunnerAnswer: async () => {},
    dropReplacedAnswers: async () => {},
    // This revision is older than “Ana”, which is sent without the outbox while the vault is
    // locked.
    getPreparation: async () => ({ response_id: null }),
    getOperationsForExecution: async () => [],
    readRunnerStructure: async () => {},
    saveAnswerOffline: vi.fn(),
  };
  const openVault = async () => {
    if (phone.isLocked) throw new Error('OFFLINE_SCOPE_LOCKED');
  };
  const deps = { identity: {}, outbox, openVault, isOffline: () => phone.isOffline };
  const { runner, server, type } = testRunner([section('s', [question('who')])], {}, deps as never);
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  // The vault opens just as the connection is lost, so the outbox could now take an answer, but
  // the revision that it knows is outdated.
  Object.assign(phone, { isLocked: false, isOffline: true });
  type('who', 'Bia');
  // In the outbox, “Bia” would be based on the state before “Ana” and later be refused as a
  // conflict. Saving therefore rejects, and the text waits in the form.
  await expect(runner.saving.saveAnswer('who')).rejects.toThrow('segue quando houver conexão');

  phone.isOffline = false;
  await runner.saving.saveAnswer('who');
  expect(server.texts()).toEqual({ who: 'Bia' });
  expect(outbox.saveAnswerOffline).not.toHaveBeenCalled();
});

test('if the phone’s copy is outdated, sends an answer directly, but never over a newer one', async () => {
  // The phone still knows “Ana”, while the execution is opened with the server's newer “Bia”.
  const phone = { isOffline: false, known: { valor_texto: 'Ana' } };
  const outbox = {
    // The third argument is the answer; keeping it lets `getPreparation` return what was cached
    // last.
    cacheRunnerAnswer: async (...[, , known]: (typeof phone.known)[]) => void Object.assign(phone, { known }),
    getActiveGrant: async () => 'grant',
    getOperationsForExecution: async () => [],
    getPreparation: async () => ({ response_id: 'answer of who', answer: phone.known }),
    readRunnerStructure: async () => {},
    registerPreparation: vi.fn(async () => {}),
    saveAnswerOffline: vi.fn(),
    verifyRunnerOfflineReady: async () => {},
  };
  const sections = [section('s', [question('who')])];
  const changes = { identity: {}, outbox, isOffline: () => phone.isOffline };
  const { deps, server, opened } = testRunner(sections, {}, changes as never);
  const office = (text: string) => server.changeAnswer('', '', { pergunta_id: 'who', valor_texto: text });
  // Another user answers “Davi” just before the server makes its offer, so the offered revision
  // belongs to “Davi” and not to the “Carla” that was just saved.
  const prepareAnswer = async () => ({ base_revision: 'its', answer: await office('Davi') });
  Object.assign(deps.server, { prepareAnswer });
  const execution = { ...opened.execution, respostas: [await office('Bia')] };
  const { store, saving } = openExecutionRunner({ sections, execution, askedAt: '2026-05-04' }, deps);
  const enter = (text: string) => {
    store.dispatch({ type: 'draftEdited', questionId: 'who', changes: { text } });
    return saving.saveAnswer('who');
  };

  phone.isOffline = true;
  await expect(enter('Carla')).rejects.toThrow('segue quando houver conexão');
  phone.isOffline = false;
  expect(await enter('Carla')).toMatchObject({ id: 'answer of who', valor_texto: 'Carla' });

  // The revision is fetched after the save has returned, so the test has to wait until it is
  // registered.
  await vi.waitFor(() => expect(outbox.registerPreparation).toHaveBeenCalled());
  // The form shows “Carla” but the phone knows “Davi”. With the phone's revision, “Elis” would
  // silently replace an answer that the worker has never seen; sent directly, it is checked first
  // and becomes a conflict.
  await enter('Elis');
  expect([server.texts(), store.getState().conflictingDrafts.who?.text]).toEqual([{ who: 'Davi' }, 'Elis']);
  expect(outbox.saveAnswerOffline).not.toHaveBeenCalled();
});

test('shows no conflict if a response about an older version of the answer arrives late', async () => {
  const phone = { prepared: null as object | null, known: {} };
  const outbox = {
    // Caching an answer also drops the revision, so a usable one exists only after a later
    // `registerPreparation`.
    async cacheRunnerAnswer(...[, , known]: object[]) {
      Object.assign(phone, { known, prepared: null });
    },
    getActiveGrant: async () => 'grant',
    getOperationsForExecution: async () => [],
    getPreparation: async () => phone.prepared && { ...phone.prepared, answer: phone.known },
    readRunnerStructure: async () => {},
    registerPreparation: async () =>
      void Object.assign(phone, { prepared: { response_id: 'answer of who' } }),
    saveAnswerOffline: vi.fn(),
    verifyRunnerOfflineReady: vi.fn(async () => {}),
  };
  const sections = [section('s', [question('who')])];
  const { deps, server, opened } = testRunner(sections, {}, { identity: {}, outbox } as never);
  let respond = () => {};
  const prepareAnswer = vi.fn(() => {
    // Fixed when the request is made, so the response describes “Ana” however late `respond` is
    // called.
    const offer = { base_revision: 'its', answer: server.answers.get('who') };
    return new Promise((resolve) => (respond = () => resolve(offer)));
  });
  Object.assign(deps.server, { prepareAnswer });
  const { store, saving } = openExecutionRunner(opened, deps);
  const enter = (text: string) => {
    store.dispatch({ type: 'draftEdited', questionId: 'who', changes: { text } });
    return saving.saveAnswer('who');
  };
  await enter('Ana');
  await vi.waitFor(() => expect(prepareAnswer).toHaveBeenCalled());
  server.connection = () => Promise.reject(new AxiosError('Network Error'));
  await expect(enter('Bia')).rejects.toThrow();
  server.connection = async () => {};
  // “Bia” has reached the server, and just its response was lost.
  await server.changeAnswer('', 'answer of who', { pergunta_id: 'who', valor_texto: 'Bia' });
  respond();
  // `storeRevisionForNextAnswer` ends with this call whether or not it has registered the
  // revision, so the late response is dealt with by then.
  await vi.waitFor(() => expect(outbox.verifyRunnerOfflineReady).toHaveBeenCalled());
  // The late revision belongs to “Ana”. “Carla” must be sent directly, and “Bia” recognised as the
  // worker's own earlier attempt.
  await enter('Carla');
  expect([server.texts(), store.getState().conflictingDrafts]).toEqual([{ who: 'Carla' }, {}]);
  expect(outbox.saveAnswerOffline).not.toHaveBeenCalled();
});

test('an execution can’t be finished until each refused answer was replaced', async () => {
  const identity = { serverId: 'tovalin-prod', usuarioId: 'joao', empresaId: 'sabia' };
  const operations = ['who', 'where'].map((id) => ({
    operation_id: id,
    execution_id: 'execution',
    question_id: id,
    response_id: null,
    state: 'CONFLICT',
    last_error_code: 'OFFLINE_REVISION_CONFLICT',
    payload: { pergunta_id: id, valor_texto: 'refused' },
  }));
  // Stands in for the vault's storage. As it is created outside `visit`, the queue survives when
  // the form is opened a second time.
  const records = new Map<string, unknown>([[OUTBOX_QUEUE_KEY, { ...identity, operations }]]);
  const vault = {
    get: async (key: string) => records.get(key),
    putJson: async (key: string, json: string) => void records.set(key, JSON.parse(json)),
  };
  const vaultSession = { transaction: (_access: string, work: (tx: typeof vault) => unknown) => work(vault) };
  // The real outbox is used here, as the test is about which operations remain in its stored
  // queue.
  const outbox = new OfflineAnswerOutbox({
    isSupported: () => true,
    vaultSession: () => vaultSession,
  } as never);
  const sections = [section('s', [question('who'), question('where')])];
  // Opens the form anew with the operations that the queue still has, as when the worker comes
  // back later.
  const visit = async () => {
    const deps = { identity, outbox } as unknown as RunnerDeps;
    const opened = testRunner(sections, { status: 'CORRECAO_SOLICITADA' }, deps);
    const waiting = await outbox.getOperationsForExecution(identity as never, 'execution');
    opened.runner.store.dispatch({ type: 'operationsRead', operations: waiting });
    const obstacle = () =>
      getFinishBlockedReason(opened.runner.store.getState(), 'a visita', { canSend: true });
    return { ...opened, obstacle };
  };

  const { runner, server, type, obstacle } = await visit();
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  expect(server.texts()).toEqual({ who: 'Ana' });
  // Replacing the refused answer to `who` isn't enough, as the one to `where` is still unresolved.
  expect(obstacle()).toContain('“where”');

  const next = await visit();
  // The refused text of `who` doesn't come back, so its operation has left the queue. That of
  // `where` is still there and fills the form again.
  expect(next.runner.store.getState().drafts).toMatchObject({
    who: { text: '' },
    where: { text: 'refused' },
  });
  next.type('where', 'Recife');
  await next.runner.saving.saveAnswer('where');
  expect(next.obstacle()).toBeNull();
  expect(await outbox.getQueue(identity as never)).toEqual([]);
});

test('an execution can be finished only after the worker has resolved conflicting answers', async () => {
  const held = {
    ...{ execution_id: 'execution', question_id: 'who', state: 'CONFLICT' },
    last_error_code: 'OFFLINE_REVISION_CONFLICT',
    payload: { pergunta_id: 'who', valor_texto: 'Ana' },
  } as unknown as OfflineAnswerOperation;
  const outbox = {
    cacheRunnerAnswer: vi.fn(async () => {}),
    dropReplacedAnswers: vi.fn(async () => {}),
    // With no stored operation and no revision, the chosen answer is sent directly. The conflict
    // is known from the runner's state, where the test puts it below.
    getOperationsForExecution: async () => [],
    getPreparation: async () => null,
  };
  const sections = [section('s', [question('who')])];
  const { deps, server, opened } = testRunner(sections, {}, { identity: {}, outbox } as never);
  const theirs = await server.addAnswer('', { pergunta_id: 'who', valor_texto: 'Bia' });
  const execution = { ...opened.execution, respostas: [theirs] };
  const { store, saving } = openExecutionRunner({ sections, execution, askedAt: '2026-05-04' }, deps);
  store.dispatch({ type: 'operationsRead', operations: [held] });
  expect(store.getState()).toMatchObject({
    drafts: { who: { text: 'Bia' } },
    conflictingDrafts: { who: { text: 'Ana' } },
  });
  // The form already shows a valid answer, but finishing now would silently decide against the
  // worker's “Ana”.
  expect(getFinishBlockedReason(store.getState(), 'a visita', { canSend: true })).toContain('Escolha');

  // Takes the worker's “Ana” instead of the server's “Bia”. After this choice, the save may
  // overwrite the other user's answer.
  store.dispatch({ type: 'rivalSettled', key: 'who', isTaken: true });
  await saving.saveAnswer('who');
  expect(server.texts()).toEqual({ who: 'Ana' });
  // The refused operation must also leave the outbox, or it would go on blocking the finish.
  expect(outbox.dropReplacedAnswers).toHaveBeenCalledOnce();
  expect(getFinishBlockedReason(store.getState(), 'a visita', { canSend: true })).toBeNull();
});
