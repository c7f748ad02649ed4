/*
 * Runs the outbox of answers against a connected phone and server, with a connection that can fail
 * in chosen ways. Before each test, a new phone gets a started execution with its questions. A
 * test then saves answers with `answer`, steers the requests through `line`, `refusals` and
 * `duringRequest`, and calls `sync`. These switches are read while a request runs, so they can
 * change between two runs. The results are compared in three places: the texts in `received`, the
 * answers on the server and the phone's own queue.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { executionStructure, type MediaItem } from '../../form/records/executionRecords';
import { type FormQuestion, parseFormSnapshot } from '../../form/records/formRecords';
import { parse } from '../../text/data/schema';
import type { EvidenceQueueItem } from '../evidence/evidenceRecords';
import { openConnectedPhone } from '../localFirst/testConnection';
import type { OutboxRequest } from '../transports/executionTransports';
import type { VaultSession } from '../vault/authorization/guard';
import { OfflineAnswerOutbox } from './answerOutbox';
import { type OfflineAnswerOperation, OUTBOX_QUEUE_KEY, type OutboxQueueRecord } from './outboxRecords';
import { type OfferedPreparation, writeOutbox } from './outboxStorage';

const FORM = 'Anotação de visita';

interface Refusal {
  status: number;
  code?: string;
  message?: string;
}

let connection: Awaited<ReturnType<typeof openConnectedPhone>>;
let outbox: OfflineAnswerOutbox;
let executionId: string;
/** Questions of the execution. With the form `FORM`, all ask for a short text. */
let questions: FormQuestion[];
/**
 * The first question, which `answer` and `answersOnServer` use unless they are given another one.
 */
let question: FormQuestion;
/** The connection: it may lose requests on their way to the server, or only the responses. */
let line: 'good' | 'cut before' | 'cut after';
/** How the server refuses answers, by their text. */
let refusals: Record<string, Refusal>;
/** Called once, before the server's response to a request arrives. */
let duringRequest: () => Promise<unknown>;
/** Texts of the answers that reached the server, in this order. */
let received: unknown[];
/** States of the answers, as an open execution reads them after each change. */
let seen: string[][];

beforeEach(async () => {
  connection = await openConnectedPhone();
  line = 'good';
  seen = [];
  refusals = {};
  duringRequest = async () => {};
  received = [];
  outbox = openOutbox();
  // Comes last, as it downloads through `connection` and stores through `outbox`. A test can call
  // it again for another form, which replaces `executionId` and `questions`.
  await openExecution(FORM);
});

/** Starts an execution of this form, and stores it on the phone. */
async function openExecution(formName: string) {
  const { worker } = connection;
  const { item, form } = await worker.ready(formName);
  executionId = item.id;
  await worker.call(`POST /execucoes/${executionId}/iniciar`, {});
  const { data } = await worker.call(`GET /execucoes/${executionId}/estrutura`);
  const structure = parse(executionStructure, data);
  if (!structure) throw new Error('The server has no such execution.');
  questions = parseFormSnapshot(form).secoes.flatMap((section) => section.questions);
  const offers = await Promise.all(questions.map(prepare));
  await outbox.cacheRunnerStructure(connection.identity, structure, offers);
  question = questions[0] as FormQuestion;
}

/**
 * Gets the server's current revision for a question. An answer saved with it can later be
 * recognised as outdated if the question was answered elsewhere in the meantime.
 */
async function prepare({
  id,
  id_original = id,
  tipo_pergunta_codigo,
}: FormQuestion): Promise<OfferedPreparation> {
  const path = `/execucoes/${executionId}/respostas/offline-preparacao` as const;
  const { data } = await connection.worker.call<{ base_revision: string }>(
    `GET ${path}?pergunta_id=${id_original}&protocol=2`,
  );
  const { base_revision: baseRevision } = data;
  return { questionId: id_original, baseRevision, protocol: 2, answerType: tipo_pergunta_codigo };
}

/**
 * A second call acts like a restart of the app: the new outbox knows nothing of earlier runs, but
 * reads the same vault.
 */
function openOutbox(send = httpSend) {
  // One object for all calls, because a run in progress is found by its vault session. With a new
  // object for each call, a second `sync` would start a run of its own instead of joining the
  // first.
  const vaultSession = {
    transaction: (_access, work) => connection.transaction(work),
  } as VaultSession;
  return new OfflineAnswerOutbox({
    isSupported: () => true,
    vaultSession: () => vaultSession,
    httpSend: send,
    markStartedInLists: vi.fn(),
    // The sender doesn't wait for this, so tests must wait until `seen` has the expected states.
    async changed(identity) {
      const { operations } = await outbox.readRunnerPresentation(identity, executionId);
      seen.push(operations.map(({ state }) => state));
    },
  });
}

/**
 * Has the shape that axios gives to a response with an error status. A lost connection is a plain
 * `Error` without a response, which tells the sender nothing about the answer's fate.
 */
function refusal({ status, code, message }: Refusal): AxiosError {
  const response = { status, data: { error: { code, message } } } as AxiosResponse;
  return new AxiosError('refused', undefined, undefined, null, response);
}

async function httpSend({ method, path, body }: OutboxRequest) {
  // Thrown before the text is noted, so `received` holds only requests that got through.
  if (line === 'cut before') throw new Error('NETWORK_UNAVAILABLE');
  const { valor_texto } = body as { valor_texto: string };
  received.push(valor_texto);
  // A text listed in `refusals` is refused here and isn't stored on the server.
  const response =
    refusals[valor_texto] ?? (await connection.worker.call(`${method} ${path}` as 'POST /', body));
  // Cleared before it is called, so that it applies to one request only, even if it leads to
  // further requests or never ends.
  const meanwhile = duringRequest;
  duringRequest = async () => {};
  await meanwhile();
  // By now the server has handled the request. The check comes before the refusal, so that the
  // phone doesn't learn of a refusal either when the response is lost.
  if (line === 'cut after') throw new Error('NETWORK_UNAVAILABLE');
  if (response.status >= 400) throw refusal(response);
  // some servers send the data without an envelope
  return { status: response.status, data: 'data' in response ? response.data : null };
}

/**
 * Only saves the answer on the phone. It is sent by a run of `sync`, which may already be in
 * progress.
 */
function answer(valor_texto: string, { id } = question) {
  const payload = { pergunta_id: id, valor_texto };
  const request = {
    executionId,
    questionId: id,
    responseId: null,
    method: 'POST' as const,
    payload,
  };
  return outbox.saveAnswerOffline(connection.identity, request);
}

/**
 * Returns a list, so that an answer stored twice for the same question would show up.
 */
async function answersOnServer({ id } = question) {
  const { data } = await connection.worker.call<{ pergunta_id: string; valor_texto: string }[]>(
    `GET /execucoes/${executionId}/respostas`,
  );
  return data.filter(({ pergunta_id }) => pergunta_id === id).map(({ valor_texto }) => valor_texto);
}

test.each([
  ['the request was lost', 'cut before'],
  ['only the response was lost', 'cut after'],
] as const)(
  'sends an answer again before the worker’s newer answer to the same question if %s',
  async (_, cut) => {
    // The phone can't tell the two cases apart. It therefore has to repeat the first answer in
    // both, and the newer one has to wait behind it.
    const first = await answer('Vazamento');
    line = cut;
    expect(await outbox.sync(connection.identity)).toMatchObject({
      pending: 1,
      suspendedReason: 'NETWORK_UNAVAILABLE',
    });
    await answer('Vazamento no forro');
    line = 'good';
    expect(await outbox.sync(connection.identity)).toMatchObject({
      confirmed: 2,
      pending: 0,
      suspended: false,
    });
    // Confirmed answers stay in the outbox and count in `total`, whereas `confirmed` counts only
    // what this run has sent.
    expect(await outbox.sync(connection.identity)).toMatchObject({ total: 2, confirmed: 0 });
    expect(await answersOnServer()).toEqual(['Vazamento no forro']);
    const [confirmed] = await outbox.getQueue(connection.identity);
    // The repeated request kept its id, and the server has one answer, not two.
    expect(confirmed?.operation_id).toBe(first.operation_id);
  },
);

test('tells an open form when the server has confirmed its answers', async () => {
  await answer('Vazamento');
  line = 'cut after';
  await outbox.sync(connection.identity);
  line = 'good';
  await outbox.sync(connection.identity);
  await outbox.sync(connection.identity);
  // The first run reports the answer as `PENDING`, as an attempt without a response counts as
  // sent, too. The second run reports `CONFIRMED`. The third has nothing to send and reports
  // nothing.
  await vi.waitFor(() => expect(seen).toEqual([['PENDING'], ['CONFIRMED']]));
});

test('sends an answer again, then the worker’s newer one, if the app ended during the request', async () => {
  // in this form, each answer has a revision of its own
  await openExecution('Auditoria de padrão de loja');
  await answer('Gerente');
  // The request's callback never ends, so the first outbox never stores an outcome and the answer
  // stays `SENDING` in the vault. The outer promise resolves once the server has handled the
  // request.
  await new Promise<void>((endApp) => {
    duringRequest = () => new Promise(() => endApp());
    void outbox.sync(connection.identity);
  });
  // Has no answers in flight, so it takes the stored `SENDING` for an interrupted attempt and
  // sends that answer again.
  outbox = openOutbox();
  await answer('Subgerente');
  expect(await outbox.sync(connection.identity)).toMatchObject({ confirmed: 2, pending: 0 });
  expect(await answersOnServer()).toEqual(['Subgerente']);
});

test('keeps the phone’s answer as a conflict if the same question was also answered on the server', async () => {
  const payload = { pergunta_id: question.id, valor_texto: 'Outra pessoa' };
  await answer('Vazamento');
  // Goes to the server past the outbox, so the revision on which the waiting answer is based is
  // now outdated.
  await connection.worker.call(`POST /execucoes/${executionId}/respostas`, payload);
  expect(await outbox.sync(connection.identity)).toMatchObject({
    conflicts: 1,
    pending: 0,
    suspended: false,
  });
  expect(await answersOnServer()).toEqual(['Outra pessoa']);
  const view = await outbox.readLocalExecutionView(connection.identity, executionId);
  expect(view.pendingAnswers).toMatchObject([{ valor_texto: 'Vazamento', _outbox_state: 'CONFLICT' }]);
});

test('a form downloaded before an answer was sent doesn’t overwrite that answer on the phone', async () => {
  const { identity } = connection;
  const structure = await outbox.readRunnerStructure(identity, executionId);
  const offers = await Promise.all(questions.map(prepare));
  // Lies before the answer, as if the form had been requested first and had arrived last.
  // `structure` and `offers` were also read before the answer, so storing them would remove it
  // from the phone.
  const askedAt = new Date(Date.now() - 1).toISOString();
  await answer('Vazamento');
  await outbox.sync(identity);
  const told = outbox.cacheRunnerStructure(identity, structure, offers, askedAt);
  await expect(told).rejects.toMatchObject({ code: 'OFFLINE_PENDING_OPERATIONS' });
  const view = await outbox.readLocalExecutionView(identity, executionId);
  expect(view.answers).toMatchObject([{ valor_texto: 'Vazamento' }]);
});

test('adds an uploaded photo and its answer to the phone’s copy of the execution', async () => {
  const { identity } = connection;
  const photo = { id: 'photo', tipo: 'FOTO', resposta_id: 'answer' } as MediaItem;
  const item = { execution: executionId, question: question.id, answer: { pergunta_id: question.id } };
  const arrive = () => outbox.cacheSentMedia(identity, item as EvidenceQueueItem, photo);
  await arrive();
  // the phone has no list of the server's files yet, to which the photo could be added
  expect(await outbox.readMedia(identity, executionId)).toBeUndefined();

  // An empty list says that the server has no files, whereas `undefined` says that the phone
  // doesn't know.
  await outbox.cacheMedia(identity, executionId, []);
  await arrive();
  expect(await outbox.readMedia(identity, executionId)).toMatchObject([photo]);
  const { execution } = await outbox.readRunnerStructure(identity, executionId);
  // The photo has arrived twice by now, but its answer may appear only once: `toMatchObject` also
  // compares the length of arrays.
  expect(execution.respostas).toMatchObject([{ id: 'answer', pergunta_id: question.id }]);
  expect(await outbox.getPreparation(identity, executionId, question.id)).toMatchObject({
    response_id: 'answer',
  });
});

const refusedWith = (status: number, code = 'VALIDATION_ERROR') => ({ status, code, message: 'Hoje não.' });

test.each([400, 403, 404, 410, 422, 423, 500])(
  'status %i for one answer doesn’t delay the others, and the refused answer is retried later',
  async (status) => {
    const [, other] = questions as [FormQuestion, FormQuestion];
    refusals.Vazamento = refusedWith(status);
    await answer('Vazamento');
    await answer('Gerente', other);
    const { identity } = connection;
    // The refused answer is skipped for the rest of the run and still counts as pending, so the
    // run goes on to `Gerente` and doesn't end as suspended.
    expect(await outbox.sync(identity)).toMatchObject({ confirmed: 1, pending: 1, suspended: false });
    expect(received).toEqual(['Vazamento', 'Gerente']);
    expect(await outbox.listRefusedAnswers(identity)).toMatchObject([
      { id: executionId, isOver: false, sentence: 'Hoje não.', execution: { formulario_nome: FORM } },
    ]);

    refusals = {};
    // Makes the refused answer due at once. Otherwise it would have to wait after its refusal.
    await outbox.resetBackoff(identity);
    expect(await outbox.sync(identity)).toMatchObject({ confirmed: 1, pending: 0 });
    expect(await answersOnServer()).toEqual(['Vazamento']);
    expect(await outbox.listRefusedAnswers(identity)).toEqual([]);
  },
);

const CONFLICT = 'Conflito de revisão com o servidor. Resposta local preservada.';

// Status 401 concerns the worker's authorization, not the answer, which therefore stays pending
// without an error sentence. Status 409 without a code counts as a conflict.
test.each([
  [401, { pending: 1, suspendedReason: 'OFFLINE_AUTHORIZATION_DENIED' }, undefined],
  [409, { conflicts: 1, suspended: false }, CONFLICT],
])(
  'after status %i without an error code, sending the unsent answers ends with the result %j',
  async (status, outcome, sentence) => {
    refusals.Vazamento = { status };
    await answer('Vazamento');
    expect(await outbox.sync(connection.identity)).toMatchObject(outcome);
    const [held] = await outbox.getQueue(connection.identity);
    expect(held?.last_error_message).toBe(sentence);
  },
);

test('sends the corrected answer instead of the refused one, even if it is corrected during a request', async () => {
  const { identity } = connection;
  refusals = { Vazamento: refusedWith(422), Goteira: refusedWith(422) };
  await answer('Vazamento');
  await outbox.sync(identity);
  await answer('Goteira');
  // `Teto` is saved while `Goteira` is on its way. The run reads the outbox again before each
  // answer, so it still finds `Teto`. Both refused texts have been replaced by then, which leaves
  // a total of 1.
  duringRequest = () => answer('Teto');
  expect(await outbox.sync(identity)).toMatchObject({ confirmed: 1, pending: 0, total: 1 });
  expect(received).toEqual(['Vazamento', 'Goteira', 'Teto']);
  expect(await answersOnServer()).toEqual(['Teto']);
});

test('retries a refused answer on the worker’s request in the next full sync, not with each new answer', async () => {
  const { identity } = connection;
  refusals.Vazamento = refusedWith(500);
  await answer('Vazamento');
  await outbox.sync(identity);
  await outbox.resetBackoff(identity, [executionId]);
  await answer('Gerente', questions[1]);
  await outbox.sync(identity, { onlyNews: true });
  // `Vazamento` is due again after the reset, but a run with `onlyNews` leaves out answers that
  // were refused before.
  expect(received).toEqual(['Vazamento', 'Gerente']);

  await answer('Escala', questions[2]);
  // Joins the run in progress and turns off its `onlyNews`, so the same run goes on to
  // `Vazamento`. The result must not be awaited here: it comes when the run ends, and the run is
  // waiting for this request.
  duringRequest = async () => void outbox.sync(identity);
  await outbox.sync(identity, { onlyNews: true });
  expect(received).toEqual(['Vazamento', 'Gerente', 'Escala', 'Vazamento']);
});

test('sends a refused answer again before its correction if the response to the last retry was lost', async () => {
  const { identity } = connection;
  refusals.Vazamento = refusedWith(422);
  await answer('Vazamento');
  await outbox.sync(identity);
  await outbox.resetBackoff(identity);
  refusals = {};
  line = 'cut after';
  await outbox.sync(identity);
  await answer('Teto');
  // After the lost response, the server may have accepted the answer, so it no longer counts as
  // refused.
  expect(await outbox.listRefusedAnswers(identity)).toEqual([]);
  line = 'good';
  expect(await outbox.sync(identity)).toMatchObject({ confirmed: 2, pending: 0 });
  // The four requests are the refusal, the retry whose response was lost, its repetition, and then
  // the correction.
  expect(received).toEqual(['Vazamento', 'Vazamento', 'Vazamento', 'Teto']);
  expect(await answersOnServer()).toEqual(['Teto']);
});

// Status 403 leaves open whether the lost attempt was stored, so the old answer is sent once more
// before `Teto`. After status 422 it isn't tried again. The request cut off on its way never
// reached `received`, hence two texts instead of four.
test.each([
  ['response', 403, 'cut after', ['Vazamento', 'Vazamento', 'Vazamento', 'Teto']],
  ['request', 422, 'cut before', ['Vazamento', 'Teto']],
] as const)(
  'after a lost %s and then status %i, sends the old and the corrected answer in the right order',
  async (_, status, cut, requests) => {
    const { identity } = connection;
    await answer('Vazamento');
    line = cut;
    await outbox.sync(identity);
    await answer('Teto');
    line = 'good';
    refusals.Vazamento = refusedWith(status);
    await outbox.sync(identity);
    refusals = {};
    await outbox.resetBackoff(identity);
    expect(await outbox.sync(identity)).toMatchObject({ conflicts: 0, pending: 0 });
    expect(received).toEqual(requests);
    expect(await answersOnServer()).toEqual(['Teto']);
  },
);

// The last column is the number of requests for two answers. If the execution isn't found, the run
// skips all its answers after the first refusal. With `EXECUTION_NOT_OPEN`, it skips only the
// refused answer and so tries the second one, too.
test.each([
  [404, 'EXECUTION_NOT_FOUND', 1],
  [409, 'EXECUTION_NOT_OPEN', 2],
])(
  'keeps unsent answers to an execution that has ended on the server (%i %s) until they are discarded',
  async (...over) => {
    const [status, code, requests] = over;
    const { identity } = connection;
    refusals = { Vazamento: refusedWith(status, code), Gerente: refusedWith(status, code) };
    await answer('Vazamento');
    await answer('Gerente', questions[1]);
    await outbox.sync(identity);
    expect(received).toHaveLength(requests);
    expect(await outbox.listRefusedAnswers(identity)).toMatchObject([{ id: executionId, isOver: true }]);
    // the worker can still read the answers when the form is blocked on this phone
    await outbox.blockRunnerStructure(identity, executionId);
    expect(await outbox.getPreparation(identity, executionId, question.id)).toBeNull();
    expect(await outbox.readEndedExecution(identity, executionId)).toMatchObject({
      execution: { id: executionId },
    });
    await outbox.discardUnsentAnswers(identity, executionId);
    expect(await outbox.getQueue(identity)).toEqual([]);
    // The execution stays readable only for the sake of its unsent answers, so it is gone once
    // they are discarded.
    expect(await outbox.readEndedExecution(identity, executionId)).toBeNull();
  },
);

/**
 * Replaces the whole outbox without going through `saveAnswerOffline`, for states that a test
 * can't reach by saving answers.
 */
const write = (operations: OfflineAnswerOperation[]) =>
  connection.transaction((vault, unlock) =>
    writeOutbox({ vault, unlock, identity: connection.identity }, operations),
  );

test('retries 100 refused answers rarely, but all of an execution soon after one of them was accepted', async () => {
  // Only the date is faked, which decides when a refused answer is due. Real timers keep running,
  // so nothing that waits for them gets stuck.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { identity } = connection;
  // Part of the path of requests that are accepted: `none` fits no execution, `visit-3` fits one,
  // and `visit` fits all four.
  let mended = 'none';
  let requests = 0;
  let taken = 0;
  outbox = openOutbox(async ({ path, body }) => {
    requests += 1;
    if (!path.includes(mended)) throw refusal(refusedWith(422));
    taken += 1;
    const { offline } = body as { offline: object };
    // Repeats the `offline` data of the request, so that the receipt belongs to the answer that
    // was sent.
    const receipt = { state: 'CONFIRMED', response_id: 'a', result_revision: 'a'.repeat(64), ...offline };
    return { status: 200, data: { data: { offline_receipt: receipt } } };
  });
  const first = await answer('Vazamento');
  // Places 0 to 24 belong to `visit-0`, and 75 to 99 to `visit-3`. Each answer has its own
  // question, so none replaces another.
  await write(
    Array.from({ length: 100 }, (_, place) => ({
      ...first,
      operation_id: `${place}`,
      execution_id: `visit-${Math.floor(place / 25)}`,
      question_id: `${place}`,
    })),
  );
  /** Sends every three minutes. Returns how many answers each run has brought to the server, without empty runs. */
  const takenWithin = async (hours: number) => {
    const ofEachRun: number[] = [];
    for (let run = 0; run < hours * 20; run += 1) {
      taken = 0;
      await outbox.sync(identity);
      ofEachRun.push(taken);
      vi.advanceTimersByTime(3 * 60_000);
    }
    return ofEachRun.filter(Boolean);
  };
  expect(await takenWithin(24)).toEqual([]);
  // 24 hours make 480 runs. Without pauses after refusals, 100 answers would cause 48,000
  // requests.
  expect(requests).toBeLessThan(250);
  mended = 'visit-3';
  // A quarter of an hour makes five runs, and a single one of them brings all 25 answers of
  // `visit-3`.
  expect(await takenWithin(1 / 4)).toEqual([25]);
  mended = 'visit';
  const others = await takenWithin(24);
  expect(others.reduce((sum, count) => sum + count)).toBe(75);
});

test('sends answers again that a former app version wrongly marked as conflicts, but no real conflicts', async () => {
  const { identity } = connection;
  const refused = await answer('Vazamento');
  const changed = await answer('Gerente', questions[1]);
  // Both have the same state, so only the error code tells the refused answer from the real
  // conflict.
  await write([
    { ...refused, state: 'CONFLICT', last_error_code: 'VALIDATION_ERROR' },
    { ...changed, state: 'CONFLICT', last_error_code: 'OFFLINE_REVISION_CONFLICT' },
  ]);
  expect(await outbox.sync(identity)).toMatchObject({ confirmed: 1, conflicts: 1 });
  expect(received).toEqual(['Vazamento']);
});

test('former app versions can read an outbox that fits into one entry of the vault', async () => {
  const first = await answer('Vazamento');
  const payload = { pergunta_id: question.id, valor_texto: 'a'.repeat(20_000) };
  // 45 texts of 20,000 characters make 900,000, which leaves room for the other members below the
  // limit of 1,000,000.
  const long = Array.from({ length: 45 }, (_, place) => ({ ...first, operation_id: `${place}`, payload }));
  await write(long);
  const queue = await connection.transaction((vault) => vault.get(OUTBOX_QUEUE_KEY));
  expect(queue).toMatchObject({ operations: long });
});

test('stores more answers than fit into one entry of the vault, and removes old confirmed ones', async () => {
  const { identity, phone } = connection;
  const put = vi.spyOn(phone, 'putEntry');
  const first = await answer('Vazamento');
  const long = (state: OfflineAnswerOperation['state'], count: number) =>
    Array.from({ length: count }, (_, place) => ({
      ...first,
      state,
      operation_id: `${state} ${place}`,
      question_id: `${place}`,
      payload: { pergunta_id: `${place}`, valor_texto: 'a'.repeat(20_000) },
    }));
  // 160 texts make 3.2 million characters, so they need several entries.
  await write([...long('CONFIRMED', 60), ...long('PENDING', 100)]);
  // Saving one more answer removes old confirmed ones. All 100 unsent answers must remain, and the
  // new one makes 101.
  await answer('Gerente');
  const queue = await outbox.getQueue(identity);
  expect(queue.filter(({ state }) => state === 'PENDING')).toHaveLength(101);
  expect(queue.filter(({ state }) => state === 'CONFIRMED').length).toBeLessThan(60);
  expect(Math.max(...put.mock.calls.map(([{ json }]) => json.length))).toBeLessThan(1_000_000);

  // The outbox shrinks from several entries to one. Answers from the entries no longer needed must
  // not come back.
  await write([first]);
  expect(await outbox.getQueue(identity)).toEqual([first]);
});

test('keeps all unsent answers of a long outbox after a former app version has added one', async () => {
  const { identity } = connection;
  const first = await answer('Vazamento');
  const payload = { pergunta_id: question.id, valor_texto: 'a'.repeat(20_000) };
  const long = Array.from({ length: 60 }, (_, place) => ({
    ...first,
    operation_id: `${place}`,
    question_id: `${place}`,
    payload,
  }));
  await write(long);
  // Answers the same question as the last of the 60, and its date makes it the newer of the two.
  const newer = { ...first, question_id: '59', created_at: '2999-01-01T08:00:00.000Z' };
  await connection.transaction(async (vault) => {
    // Acts like a version that doesn't know `parts`: it writes back only the answers in the main
    // entry, and the reference to the other entries is lost.
    const { parts: _, ...queue } = (await vault.get(OUTBOX_QUEUE_KEY)) as OutboxQueueRecord;
    await vault.put(OUTBOX_QUEUE_KEY, { ...queue, operations: [...queue.operations, newer] });
  });
  const found = await outbox.getQueue(identity);
  const idsOf = (operations: OfflineAnswerOperation[]) => operations.map((one) => one.operation_id).sort();
  // the older answer to a question that was answered again is left out
  expect(idsOf(found)).toEqual(idsOf([...long.slice(0, -1), newer]));
  // After the next write, the answers that were found without a reference must be gone for good.
  await write([first]);
  expect(await outbox.getQueue(identity)).toEqual([first]);
});
