/** Tests for each save strategy that entries outlive the app when the phone ends it a second later. */
import { QueryClient } from '@tanstack/react-query';
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Execution } from '../../../../standins/backend/data/executions';
import { changeFrozenForm } from '../../../../standins/backend/testing/frozenForm';
import { startTestServer } from '../../../../standins/backend/testing/testServer';
import type { Intercept } from '../../../../workday/phone/simulatedPhone';
import { created, FILES } from '../../../../workday/refusals/scenarios';
import { COLLEAGUE, SimulatedShift, WORKER } from '../../../../workday/refusals/simulatedShift';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { CodedError } from '../../../text/data/codedErrors';
import { TestDevice } from '../../core/location/testDevice';
import type { Runner } from '../opened/openExecutionRunner';
import { PhonePreparation } from '../route/phonePreparation';
import { isLocalFirst } from '../state/runnerFacts';
import { type EndRequest, questionsIn } from '../state/runnerState';

/**
 * One server serves the whole file, while each test builds its own `SimulatedShift` on it. `atEnd`
 * takes the hook of the test runner, so that the server can end after the last test and not after
 * each one.
 */
const server = await startTestServer({ atEnd: afterAll, serverId: 'tovalin-prod', isSparing: true });

// Undoes what single tests change globally: one stubs `sessionStorage`, another replaces `write`
// of the recovery store. Without this, later tests would run with those replacements.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** The last error message, and the address to which the screen was left. */
const seen = { told: '', left: '' };
// Changes the object in place, as the `stage` callbacks of each opened form write to this same
// object. `void` makes the hook return nothing, as the test runner gives a meaning to what a hook
// returns.
beforeEach(() => void Object.assign(seen, { told: '', left: '' }));

/**
 * `canRespond` matters most here: `saveAnswer` refuses a form that isn't editable with these
 * rights, and without it the recovery would bring back only the final observation.
 */
const allRights = { canStart: true, canRespond: true, canFinalize: true, canCancel: true };

/** Opens the form with freshly imported modules, as after a restart of the app. */
async function openForm(
  { phone, identity: worker }: SimulatedShift,
  id: string,
  { hasVault = true } = {},
): Promise<Runner & { close(): void }> {
  // Without a vault the identity is null everywhere below: when opening the execution, in the
  // runner, and for the recovery store. A restart has to pass the same `hasVault`, or the second
  // opening would use a recovery store with another identity.
  const identity = hasVault ? worker : null;
  const { stores, evidenceContext } = phone.app;
  // Imported at each call, since imports at the top of the file would tie every opening to the
  // module instances of the first one, and state kept in those modules would survive the simulated
  // restart.
  const { openExecution } = await import('../route/openExecution');
  const { openExecutionRunner } = await import('../opened/openExecutionRunner');
  const { subscribeToPhoneEvents } = await import('../opened/subscribeToPhoneEvents');
  const { startAnswerRecovery } = await import('./answerRecovery');
  const { runnerEvidence } = await import('../opened/runnerEvidence');
  const { runnerServer } = await import('../opened/runnerServer');
  const { openRecoveryStore } = await import('../../../offline/recoveryStore');
  const { ensureOfflineScopeUnlocked } = await import('../../../offline/vault/authorizedVault');
  const { offlineNetworkUnavailable } = await import('../../../offline/vault/offlineAvailability');
  const nothing = () => {};
  // The same instance goes to `openExecution` and to the runner, so both work with one state of
  // the preparation.
  const preparation = new PhonePreparation();
  return phone.runInApp(async () => {
    const opened = await openExecution({
      id,
      identity,
      prefersPhone: false,
      inspectsLocalData: false,
      onServerOpened: nothing,
      preparation,
      onAvailability: nothing,
      query: { client: new QueryClient(), queryKey: ['form'] },
    });
    // The runner gets real stores, server access and evidence, but empty callbacks for the screen.
    // What a test checks therefore comes from the store, the phone, the portal or `seen`.
    const runner = openExecutionRunner(opened, {
      executionId: opened.execution.id,
      identity,
      prefersPhone: () => false,
      isInAndroidApp: true,
      rights: allRights,
      returnTo: '/minha-rotina',
      theExecution: () => 'a visita',
      isOffline: offlineNetworkUnavailable,
      // Returns an empty unsubscriber and never calls a listener. The runner hears nothing of a
      // new connection this way, which is why some tests save again themselves after they
      // reconnect.
      onConnectionChange: () => nothing,
      // Resolves to null without an identity. Otherwise it really tries to unlock the offline
      // scope, so a refusal simulated by `meetLock` reaches the runner as an error.
      openVault: async (access) => identity && ensureOfflineScopeUnlocked(identity, access),
      recoveryStore: openRecoveryStore(identity, evidenceContext()),
      localFirst: stores.localFirstRunnerCoordinator,
      outbox: stores.offlineOutboxCoordinator,
      created: stores.offlineManualCreationCoordinator,
      server: runnerServer,
      evidence: runnerEvidence,
      location: new TestDevice(),
      cache: {
        // The runner is told of no media on the server. `listEvidenceTypes` therefore reads sent
        // files from the portal and not from the runner's state.
        serverMedia: () => [],
        refreshServerMedia: async () => {},
        serverMediaRead: async () => {},
        confirmed: nothing,
        executionChanged: nothing,
        endedElsewhere: nothing,
        finished: nothing,
      },
      stage: {
        succeed: nothing,
        // Keeps only the latest message. A test can compare `told` with the empty string to show
        // that nothing failed on the screen since the test began.
        fail: (text) => Object.assign(seen, { told: text }),
        clear: nothing,
        showQuestion: nothing,
        showTop: nothing,
        leaveTo: (path) => Object.assign(seen, { left: path }),
      },
      bringUpToDate: async () => {},
      preparation,
      announceLocalProgress: nothing,
      announceStoredAnswer: nothing,
      reconcileCancelled: async () => {},
    });
    // Both calls return a function that ends them. `close` runs these in the same order, for tests
    // in which the worker leaves the form before the app ends; the other tests end the app with
    // the form still open.
    const ends = [subscribeToPhoneEvents(runner), startAnswerRecovery(runner)];
    const close = () => {
      for (const end of ends) end();
    };
    return { ...runner, close };
  });
}

/** Each prepares an execution to be filled, and returns its id. */
const STRATEGIES = {
  // The execution is planned before the app opens and syncs, so that the sync can already find it
  // on the server.
  async 'in the work package'(shift: SimulatedShift) {
    const id = await shift.planExecution(shift.addForm());
    await shift.openAppAndSignIn();
    await shift.phone.runInApp(() =>
      shift.phone.app.stores.mobileWorkPackageCoordinator.sync(shift.identity),
    );
    return id;
  },
  // Runs the preparing steps one by one, in the order in which the scenario lists them, before the
  // step that creates the execution. The id is the local one of the first execution in the phone's
  // list, or an empty string if nothing was created.
  async 'created on the phone'(shift: SimulatedShift) {
    const { morning, field } = created(shift);
    await shift.openAppAndSignIn();
    for (const act of [...Object.values(morning), field['creates an execution']]) {
      await shift.phone.runInApp(async () => act?.());
    }
    const { offlineManualCreationCoordinator: store } = shift.phone.app.stores;
    const [entry] = await shift.phone.runInApp(() => store.listOfflineExecutions(shift.identity));
    return entry?.localId ?? '';
  },
  'started in a browser': (shift: SimulatedShift) => onServer(shift, 'EM_ANDAMENTO'),
  'sent back for correction': (shift: SimulatedShift) => onServer(shift, 'CORRECAO_SOLICITADA'),
  'without offline support': (shift: SimulatedShift) => onServer(shift, 'EM_ANDAMENTO'),
};

/**
 * Prepares three of the strategies. Two of them use the same status and differ only later, when
 * the restart test opens one of them without a vault.
 */
async function onServer(shift: SimulatedShift, status: ExecutionStatus): Promise<string> {
  const id = await shift.planExecution(shift.addForm());
  // The start is requested directly from the server, so the app has no part in it. The status is
  // set afterwards, which lets a test begin in a later state such as `CORRECAO_SOLICITADA`, and
  // before sign-in, so that the app never sees the earlier one.
  await shift.sendRequestAs(WORKER, `POST /execucoes/${id}/iniciar`);
  Object.assign(shift.portal.execucoes.get(id)?.record ?? {}, { status });
  await shift.openAppAndSignIn();
  return id;
}

const strategies = Object.keys(STRATEGIES) as (keyof typeof STRATEGIES)[];

/** Picks a picture, takes a photo, and signs. */
async function addMedia({ store, media, signatures }: Runner, { phone }: SimulatedShift) {
  // Questions are picked by position: the third takes photos and the fourth a signature. The
  // restart test takes its typed answers from the first, second and fifth, so the two don't
  // overlap.
  const [, , photo, signature] = questionsIn(store.getState().sections);
  if (!photo || !signature) throw new Error('The form lacks questions.');
  const [{ bytes: picture }, { bytes: drawing }] = FILES;
  const type = 'image/png';
  const taken = new Uint8Array(drawing);
  // The first file is merely picked, while the second also passes through the phone's simulated
  // camera, which supplies its file name. Both count as `FOTO`, hence two of them in the expected
  // lists.
  const images = [
    new File([picture], 'loja.png', { type }),
    new File([taken], phone.takePhoto(taken), { type }),
  ];
  const files = images.map((file) => ({ id: crypto.randomUUID(), kind: 'FOTO' as const, file }));
  // The files enter the state before they are saved, under the same ids, as they would after a
  // pick on the screen.
  store.dispatch({ type: 'filesPicked', questionId: photo.id, files });
  // Neither save is awaited, so `addMedia` resolves while both may still be running. A test can
  // then end the app in the middle, or has to let time pass before it looks for the files.
  void media.saveFiles(photo, files);
  void signatures.saveSignature(signature, new File([drawing], 'assinatura.png', { type }));
}

/** Lists the types of all evidence of the execution, sent or not. */
async function listEvidenceTypes(
  { phone, portal, identity }: SimulatedShift,
  { deps, store }: Runner,
): Promise<string[]> {
  const kept = await phone.runInApp(() =>
    deps.localFirst.media.readMediaAttachments(identity, deps.executionId),
  );
  // In local-first mode the phone's own list is complete, and adding the portal's media could
  // count a sent file twice. Otherwise a file is either still queued or already sent, so both
  // lists are joined. The result is sorted because the order of the uploads isn't fixed.
  if (isLocalFirst(store.getState())) return kept.map(({ tipo }) => tipo).sort();
  const queued = await phone.runInApp(() => deps.evidence.executionEvidence(deps.executionId));
  const sent = [...portal.execucoes.values()].flatMap(({ midias }) => midias);
  return [...queued.map(({ type }) => type), ...sent.map(({ tipo }) => tipo)].sort();
}

/** Simulates a closed vault and a worker who refuses the screen lock. */
const lock = { isRefused: false };
/**
 * Intercepts calls to the phone and requests to the server alike, each named by a string. The flag
 * is read at every call, so a test can refuse the lock midway and accept it again before the
 * restart. Anything but the two vault calls goes through, so the server stays reachable.
 */
const meetLock: Intercept = async (question, ask) => {
  if (lock.isRefused && question === 'beginTransaction') throw new CodedError('OFFLINE_SCOPE_LOCKED');
  if (lock.isRefused && question === 'unlock') throw new CodedError('DEVICE_AUTHENTICATION_CANCELLED');
  return ask();
};

// Four situations with five strategies each give twenty restarts. The booleans are `isConnected`
// and `isRefused`, in this order.
describe.each([
  ['online', true, false],
  ['offline', false, false],
  ['online, with the screen lock refused', true, true],
  ['offline, with the screen lock refused', false, true],
])('%s', (_, isConnected, isRefused) => {
  test.each(strategies)('restores unsaved answers of an execution %s after a restart', async (strategy) => {
    const shift = new SimulatedShift(server, meetLock);
    const { phone } = shift;
    const place = { hasVault: strategy !== 'without offline support' };
    const id = await STRATEGIES[strategy](shift);
    const before = await openForm(shift, id, place);
    const [who, missing, , , count] = questionsIn(before.store.getState().sections).map(
      (question) => question.id,
    );
    if (!who || !missing || !count) throw new Error('The form lacks questions.');
    // Gives work begun by the opening a minute with a connection and an open vault. Only then do
    // the connection and the lock change, so the cases differ in how entries are kept and not in
    // how the form was opened.
    await phone.passTimeInBackground(60_000);
    if (!isConnected) await phone.setConnected(false);
    lock.isRefused = isRefused;

    const type = (questionId: string, changes: object) =>
      before.store.dispatch({ type: 'draftEdited', questionId, changes });
    type(who, { text: 'Ana', observation: 'De passagem' });
    // Only this answer is explicitly saved; the other two and the final observation are just
    // typed, so they can come back only if typing alone is enough to keep them. The rejection is
    // ignored here, since a save may fail when offline or locked.
    before.saving.saveAnswer(who).catch(() => {});
    type(missing, { text: 'Repos' });
    type(count, { number: '1' });
    before.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
    void addMedia(before, shift);
    await phone.passTimeInBackground(1000);
    void phone.killApp();

    // Earlier work can be read back only with an open vault, so the lock has to be accepted before
    // the form opens again.
    lock.isRefused = false;
    const after = await openAgain(shift, id, place);
    const { drafts, finalObservation, conflictingDrafts } = after.store.getState();
    expect({ ...drafts, finalObservation, conflictingDrafts }).toMatchObject({
      [who]: { text: 'Ana', observation: 'De passagem' },
      [missing]: { text: 'Repos' },
      [count]: { number: '1' },
      finalObservation: 'Voltar em maio',
      conflictingDrafts: {},
    });
    // Restored files are stored again in the background, which nothing awaits. The exact list
    // afterwards shows that no file was lost and none was stored twice.
    await phone.passTimeInBackground(1000);
    expect(await listEvidenceTypes(shift, after)).toEqual(['ASSINATURA', 'FOTO', 'FOTO']);
  });
});

test('shows an answer offline even if the vault was locked when the answer was sent', async () => {
  const shift = new SimulatedShift(server, async (question, ask) => {
    // The request is passed on first, so the server does store the change; only its response is
    // replaced by an empty one. The phone must then remember the new text from what it sent.
    const response = await meetLock(question, ask);
    // some servers don't return the answer that they have changed
    return /^PUT .*respostas/.test(question) ? new Response(null, { status: 204 }) : response;
  });
  const { phone } = shift;
  const id = await STRATEGIES['started in a browser'](shift);
  const before = await openForm(shift, id);
  const key = questionsIn(before.store.getState().sections)[0]?.id ?? '';
  const enter = ({ store, saving }: Runner, text: string) => {
    store.dispatch({ type: 'draftEdited', questionId: key, changes: { text } });
    return phone.runInApp(() => saving.saveAnswer(key));
  };
  const execution = shift.portal.execucoes.get(id) as Execution;
  // Reads the record at each call, so the same helper shows the text before and after a later
  // save.
  const stored = () => execution.record.respostas[0]?.valor_texto;
  const typesOf = (media: readonly { tipo: string }[] = []) => media.map(({ tipo }) => tipo).sort();
  await phone.passTimeInBackground(60_000);
  await phone.runInApp(() => before.deps.outbox.cacheMedia(shift.identity, id, []));
  lock.isRefused = true;
  // The first save creates the answer and the second changes it, so only the second meets the
  // empty response. A phone that kept just the first response would later show "An" instead of
  // "Ana".
  await enter(before, 'An');
  await phone.passTimeInBackground(1000);
  await enter(before, 'Ana');
  await addMedia(before, shift);
  await phone.passTimeInBackground(60_000);
  expect([stored(), typesOf(execution.midias)]).toEqual(['Ana', ['ASSINATURA', 'FOTO', 'FOTO']]);
  void phone.killApp();

  lock.isRefused = false;
  // With the connection cut before the app opens, the text and the photos checked below can come
  // only from the phone.
  await phone.setConnected(false);
  await shift.openAppAndSignIn();
  const after = await openForm(shift, id);
  await phone.passTimeInBackground(0);
  expect(after.store.getState().drafts[key]?.text).toBe('Ana');
  const media = await phone.runInApp(() => after.deps.outbox.readMedia(shift.identity, id));
  expect(typesOf(media)).toEqual(['FOTO', 'FOTO']);

  // Offline, the save rejects with a message that it follows once there is a connection. The same
  // text is then saved again online, and must neither fail nor count as a conflict with the first
  // attempt.
  await expect(enter(after, 'Ana Maria')).rejects.toThrow('segue quando houver conexão');
  await phone.setConnected(true);
  await enter(after, 'Ana Maria');
  expect([stored(), after.store.getState().conflictingDrafts]).toEqual(['Ana Maria', {}]);
});

test('shows no conflict if an answer was sent twice because the first response was lost', async () => {
  let isLost = true;
  const shift = new SimulatedShift(server, async (question, ask) => {
    const response = await meetLock(question, ask);
    // Thrown after `ask` has finished, so the server has stored the answer although the phone sees
    // a failed request.
    if (isLost && /^POST .*respostas/.test(question)) throw new TypeError('Failed to fetch');
    return response;
  });
  const { phone } = shift;
  const id = await STRATEGIES['started in a browser'](shift);
  const { store, saving } = await openForm(shift, id);
  const key = questionsIn(store.getState().sections)[0]?.id ?? '';
  await phone.passTimeInBackground(60_000);
  // With the vault refused as well, the failed answer can't wait there, so the save rejects and
  // the text depends on the recovery.
  lock.isRefused = true;
  store.dispatch({ type: 'draftEdited', questionId: key, changes: { text: 'Ana' } });
  await expect(phone.runInApp(() => saving.saveAnswer(key))).rejects.toThrow();
  await phone.passTimeInBackground(1000);
  void phone.killApp();

  isLost = false;
  lock.isRefused = false;
  await phone.setConnected(false);
  await shift.openAppAndSignIn();
  const without = await openForm(shift, id);
  await phone.passTimeInBackground(2000);
  // Back offline but with an open vault, the recovered answer has become exactly one waiting
  // operation. The next minute online lets it be sent, which is the second time the server gets
  // "Ana".
  expect(without.store.getState().operations).toMatchObject([{ state: 'PENDING' }]);
  await phone.setConnected(true);
  await phone.passTimeInBackground(60_000);
  void phone.killApp();

  const after = await openAgain(shift, id);
  expect(after.store.getState()).toMatchObject({
    drafts: { [key]: { text: 'Ana' } },
    conflictingDrafts: {},
    operations: [],
  });
  await phone.passTimeInBackground(1000);
  expect(await phone.runInApp(() => after.deps.outbox.getOperationsForExecution(shift.identity, id))).toEqual(
    [],
  );
});

test('while offline, shows an answer that was sent from another device', async () => {
  let isPrepared = true;
  // While `isPrepared` is false, requests for the offline preparation get a 503 and never reach
  // the server; all others pass.
  const shift = new SimulatedShift(server, async (question, ask) =>
    isPrepared || !question.includes('offline-preparacao') ? ask() : Response.json({}, { status: 503 }),
  );
  const { phone } = shift;
  const id = await STRATEGIES['started in a browser'](shift);
  // This first opening happens before the answer exists, so whatever the phone prepares now lacks
  // it.
  const { store } = await openForm(shift, id);
  const key = questionsIn(store.getState().sections)[0]?.id ?? '';
  await phone.passTimeInBackground(60_000);
  void phone.killApp();
  await shift.sendRequestAs(WORKER, `POST /execucoes/${id}/respostas`, {
    pergunta_id: key,
    valor_texto: 'Bia',
  });
  // The second opening is online but can't renew the preparation. "Bia" must therefore be kept
  // from the opening itself, or the offline start below would show the older state without an
  // answer.
  isPrepared = false;
  await openAgain(shift, id);
  void phone.killApp();

  isPrepared = true;
  await phone.setConnected(false);
  await shift.openAppAndSignIn();
  const after = await openForm(shift, id);
  expect(after.store.getState().drafts[key]?.text).toBe('Bia');
  const enter = (text: string) => {
    after.store.dispatch({ type: 'draftEdited', questionId: key, changes: { text } });
    return phone.runInApp(() => after.saving.saveAnswer(key));
  };
  await expect(enter('Carla')).rejects.toThrow('segue quando houver conexão');
  await phone.setConnected(true);
  await enter('Carla');
  // The list has to hold one entry: "Carla" replaces the answer of the other device and isn't
  // added beside it.
  expect(shift.portal.execucoes.get(id)?.record.respostas).toMatchObject([{ valor_texto: 'Carla' }]);
});

test('stores a photo on the phone only once if it is saved a second time', async () => {
  const shift = new SimulatedShift(server, (_, ask) => ask());
  const { store, media } = await openForm(shift, await STRATEGIES['in the work package'](shift));
  const photo = questionsIn(store.getState().sections)[2];
  if (!photo) throw new Error('The form lacks questions.');
  const file = new File([FILES[0].bytes], 'loja.png', { type: 'image/png' });
  const files = [{ id: crypto.randomUUID(), kind: 'FOTO' as const, file }];
  // Both rounds use the same files with the same ids. The second must find the photo already
  // stored, and still clear it from the draft, so one item is kept and no file waits.
  for (const _visit of ['first', 'next']) {
    store.dispatch({ type: 'filesPicked', questionId: photo.id, files });
    await shift.phone.runInApp(() => media.saveFiles(photo, files));
  }
  const { drafts, media: kept } = store.getState();
  expect([kept.items.length, drafts[photo.id]?.files]).toEqual([1, []]);
});

test.each([
  ['with a copy', true, ['ASSINATURA', 'FOTO', 'FOTO']],
  ['without a copy, after a warning', false, ['ASSINATURA']],
])('restores unstored photos after a restart only if a copy exists: %s', async (_, isCopied, kept) => {
  let isFull = true;
  const shift = new SimulatedShift(server, async (question, ask) => {
    if (isFull && question === 'commitMedia') throw new CodedError('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED');
    return ask();
  });
  const { phone } = shift;
  const id = await STRATEGIES['in the work package'](shift);
  const before = await openForm(shift, id);
  const { recoveryStore } = before.deps;
  // Bound before the spy replaces the method; otherwise the replacement would call itself.
  const write = recoveryStore.write.bind(recoveryStore);
  // In the case without a copy, only writes to a place with a slash in its name fail. Others still
  // succeed, and the expected list accordingly keeps the signature but not the photos.
  vi.spyOn(recoveryStore, 'write').mockImplementation((place, entries) =>
    isCopied || !place.includes('/') ? write(place, entries) : Promise.reject(new Error('No room.')),
  );
  await addMedia(before, shift);
  await phone.runInApp(() => before.pages.returnToPreviousScreen());
  const { leaveRefusal } = before.store.getState();
  // With a copy the form may be left at once, so there is no refusal. Without one the worker is
  // first warned about evidence that isn't stored, and leaves only by confirming.
  expect(leaveRefusal?.includes('evidências ainda não guardadas') ?? false).toBe(!isCopied);
  if (leaveRefusal) await phone.runInApp(() => before.pages.leaveWithoutSaving());
  expect(seen.left).toBe('/minha-rotina');
  before.close();
  await phone.passTimeInBackground(0);
  void phone.killApp();

  isFull = false;
  const after = await openAgain(shift, id);
  await phone.passTimeInBackground(1000);
  expect(await listEvidenceTypes(shift, after)).toEqual(kept);
});

/** Disconnects the phone, calls `act`, and ends the app a second later. */
async function endAppAfter({ phone }: SimulatedShift, act: () => unknown) {
  await phone.passTimeInBackground(60_000);
  await phone.setConnected(false);
  // Not awaited, so the app can end while the action is still under way. An action that may reject
  // has to handle that itself.
  act();
  await phone.passTimeInBackground(1000);
  void phone.killApp();
}

async function openAgain(shift: SimulatedShift, id: string, place = {}): Promise<Runner> {
  // Connects before the app opens, so this restart can always ask the server. Tests of an offline
  // restart open the app and the form step by step instead.
  await shift.phone.setConnected(true);
  await shift.openAppAndSignIn();
  const runner = await openForm(shift, id, place);
  await shift.phone.passTimeInBackground(0);
  return runner;
}

test('lets the worker choose between a restored answer and a newer one on the server', async () => {
  const shift = new SimulatedShift(server, (_, ask) => ask());
  const id = await STRATEGIES['sent back for correction'](shift);
  const { store, saving } = await openForm(shift, id);
  const [who] = questionsIn(store.getState().sections);
  const key = who?.id ?? '';
  await endAppAfter(shift, () => {
    store.dispatch({ type: 'draftEdited', questionId: key, changes: { text: 'Ana' } });
    saving.saveAnswer(key).catch(() => {});
  });
  // Sent after the app has ended, so the phone meets "Bia" only at the next opening, where its own
  // unsent "Ana" is waiting.
  await shift.sendRequestAs(WORKER, `POST /execucoes/${id}/respostas`, {
    pergunta_id: key,
    valor_texto: 'Bia',
  });

  const after = await openAgain(shift, id);
  const stored = () => shift.portal.execucoes.get(id)?.record.respostas[0]?.valor_texto;
  expect(after.store.getState()).toMatchObject({
    drafts: { [key]: { text: 'Bia' } },
    conflictingDrafts: { [key]: { text: 'Ana' } },
  });
  // Even a minute online must not send "Ana" by itself, as this would overwrite the server's
  // answer before the worker has chosen.
  await shift.phone.passTimeInBackground(60_000);
  expect(stored()).toBe('Bia');
  // the worker has to choose an answer first, as the finish would otherwise silently drop their own
  await shift.phone.runInApp(() => after.finishing.finishExecution());
  expect(seen.told).toContain('Escolha qual resposta vale');

  // Choosing "Ana" only settles the conflict in the state; the save that follows brings it to the
  // server.
  after.store.dispatch({ type: 'rivalSettled', key, isTaken: true });
  await shift.phone.runInApp(() => after.saving.saveAnswer(key));
  expect([stored(), after.store.getState().conflictingDrafts]).toEqual(['Ana', {}]);
});

test.each<[string, EndRequest]>([
  ['finish', { kind: 'finish' }],
  ['cancellation', { kind: 'cancel', reason: 'Loja fechada' }],
])('after a restart, asks before it repeats an interrupted %s', async (_, ending) => {
  const shift = new SimulatedShift(server, (_question, ask) => ask());
  const id = await STRATEGIES['started in a browser'](shift);
  const { finishing } = await openForm(shift, id);
  await endAppAfter(shift, () =>
    ending.kind === 'cancel' ? finishing.cancelExecution(ending.reason) : finishing.finishExecution(),
  );

  const after = await openAgain(shift, id);
  await shift.phone.passTimeInBackground(60_000);
  // The request is remembered in `ending`, but no action runs, and the status on the server is
  // unchanged after a minute online. Repeating it is left to the worker.
  expect(after.store.getState()).toMatchObject({ action: null, ending });
  expect(shift.portal.execucoes.get(id)?.record.status).toBe('EM_ANDAMENTO');
});

test('doesn’t offer to repeat an interrupted finish if the execution was sent back since', async () => {
  const shift = new SimulatedShift(server, (_question, ask) => ask());
  const id = await STRATEGIES['started in a browser'](shift);
  const { finishing } = await openForm(shift, id);
  await endAppAfter(shift, () => finishing.finishExecution());

  const { record } = shift.portal.execucoes.get(id) ?? {};
  // The finish time is later than the interrupted request, as after a finish from elsewhere that
  // was then sent back. The remembered request belongs to the earlier round, so it must not be
  // offered.
  Object.assign(record ?? {}, { status: 'CORRECAO_SOLICITADA', finalizado_em: new Date().toISOString() });
  const after = await openAgain(shift, id);
  expect(after.store.getState().ending).toBeNull();
});

test('restores answers to a correction that were entered offline before the form was closed', async () => {
  const shift = new SimulatedShift(server, (_, ask) => ask());
  const { phone } = shift;
  const id = await STRATEGIES['sent back for correction'](shift);
  const { store, saving, pages, close } = await openForm(shift, id);
  const [who, missing] = questionsIn(store.getState().sections).map((question) => question.id);
  if (!who || !missing) throw new Error('The form lacks questions.');
  await phone.passTimeInBackground(60_000);
  await phone.setConnected(false);
  for (const [questionId, text] of [
    [who, 'Ana'],
    [missing, 'Reposição'],
  ] as const) {
    store.dispatch({ type: 'draftEdited', questionId, changes: { text } });
    saving.saveAnswer(questionId).catch(() => {});
  }
  await phone.runInApp(() => pages.returnToPreviousScreen());
  // The form can be left without a warning although neither answer has reached the server, as both
  // are kept on the phone.
  expect([seen.left, store.getState().leaveRefusal]).toEqual(['/minha-rotina', null]);
  close();
  void phone.killApp();

  const after = await openAgain(shift, id);
  expect(after.store.getState().drafts).toMatchObject({
    [who]: { text: 'Ana' },
    [missing]: { text: 'Reposição' },
  });
});

test.each([
  ['the server refused it for a temporary reason', true],
  ['the server had lost the answer that it changes', false],
])('finishing an execution sends an answer again that failed because %s', async (_, isRefused) => {
  // Offers the one method that is needed here, as the test environment may lack session storage.
  vi.stubGlobal('sessionStorage', { removeItem: () => {} });
  let refuses = isRefused;
  const shift = new SimulatedShift(server, async (question, ask) => {
    if (!refuses || !/^(POST|PUT) .*respostas/.test(question)) return ask();
    return Response.json({ error: { code: 'VALIDATION_ERROR', message: 'Agora não.' } }, { status: 422 });
  });
  const id = await STRATEGIES['started in a browser'](shift);
  const { record } = shift.portal.execucoes.get(id) as Execution;
  // makes all questions optional, as the test answers only one
  changeFrozenForm(record, ({ secoes }) => {
    for (const each of questionsIn(secoes)) each.obrigatoria = false;
  });
  const { store, saving, finishing } = await openForm(shift, id);
  const who = questionsIn(store.getState().sections)[0]?.id ?? '';
  const answer = async (text: string) => {
    store.dispatch({ type: 'draftEdited', questionId: who, changes: { text } });
    await shift.phone.runInApp(() => saving.saveAnswer(who));
  };
  await answer('Ana');
  // The server forgets "Ana" while the phone still knows it as stored. Saving "Bia" then changes
  // an answer that no longer exists.
  if (!isRefused) record.respostas = [];
  await answer('Bia');
  // In both cases `saveAnswer` itself resolves, as `answer` would otherwise end the test. The
  // failure shows only afterwards, as an error message on the latest operation.
  await shift.phone.passTimeInBackground(1000);
  expect(store.getState().operations.at(-1)).toMatchObject({ last_error_message: expect.any(String) });

  refuses = false;
  // The finish has to send the failed answer first. No message on the screen, the final status and
  // a single "Bia" on the server show that it did.
  await shift.phone.runInApp(() => finishing.finishExecution());
  expect([seen.told, record.status]).toEqual(['', 'FINALIZADA']);
  expect(record.respostas).toMatchObject([{ valor_texto: 'Bia' }]);
});

test('restores text that was typed while the execution was assigned to another worker', async () => {
  const shift = new SimulatedShift(server, (_, ask) => ask());
  const { phone } = shift;
  const id = await STRATEGIES['in the work package'](shift);
  const { record } = shift.portal.execucoes.get(id) ?? {};
  const giveTo = async (email: string) => {
    Object.assign(record ?? {}, { usuario_id: shift.accountIdOf(email) });
    await shift.passTime(60_000);
  };
  const before = await openForm(shift, id);
  const [who] = questionsIn(before.store.getState().sections);
  await phone.passTimeInBackground(60_000);
  await giveTo(COLLEAGUE);
  before.store.dispatch({ type: 'draftEdited', questionId: who?.id ?? '', changes: { text: 'Ana' } });
  before.saving.saveAnswer(who?.id ?? '').catch(() => {});
  await phone.passTimeInBackground(1000);
  void phone.killApp();

  // The app opens once while the execution still belongs to the colleague. That start must not
  // discard the text, which is expected only after the execution has been given back and the form
  // opens again.
  await shift.openAppAndSignIn();
  await giveTo(WORKER);
  const after = await openAgain(shift, id);
  expect(after.store.getState().drafts[who?.id ?? '']?.text).toBe('Ana');
});
