/*
 * Runs the real coordinator on a simulated phone against a test server, and compares what the
 * worker did with what the server and the phone hold afterwards. Before each test, a worker signs
 * in, the server's executions are emptied and the forms are downloaded to the phone. The tests
 * then create executions, send them and inspect both sides. Faults come in through `phone.onStep`,
 * which is told the name of each step, such as "before POST …" or "after commitTransaction", and
 * can throw, wait or cut the connection there. The variables of this module are shared by all
 * helpers and set anew for each test.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Portal } from '../../../standins/backend/data/backendData';
import { startTestServer, type TestServer } from '../../../standins/backend/testing/testServer';
import type { TargetRecord } from '../../client/records/target';
import type { GeolocationCapture } from '../../form/records/executionRecords';
import type { FormQuestion } from '../../form/records/formRecords';
import type { OfflineManualCreationCoordinator } from './coordinator';
import { isExecutionEndedElsewhere } from './createdRefusals';
import { TestPhone } from './testCreation';

const HERE: GeolocationCapture = {
  latitude: -23.5,
  longitude: -46.6,
  precisao_metros: 8,
  capturado_em: '2026-03-02T12:00:00.000Z',
  status_localizacao: 'CAPTURADA',
  codigo_erro: null,
};

let server: TestServer;
let portal: Portal;
let target: TargetRecord;
let phone: TestPhone;
/**
 * Replaced when a test opens the app again, so the helpers read this variable at each call and
 * never keep the former coordinator.
 */
let app: OfflineManualCreationCoordinator;

beforeEach(async () => {
  server = await startTestServer();
  const session = await server.signIn('joao@sabia.example');
  const own = server.backend.data.portals.get(session.user.empresa_id);
  if (!own) throw new Error('The worker has no Portal.');
  portal = own;
  // Tests compare the whole list of executions, so any that the server starts with would break the
  // expected counts.
  portal.execucoes.clear();
  const { data } = await server.call<TargetRecord[]>('GET /alvos?ativo=true&page=1&limit=1', { as: session });
  [target] = data as [TargetRecord];
  phone = new TestPhone(server, session);
  app = await phone.open();
  // `create` picks its form from the phone's copy, which is empty until this download has run.
  await app.syncOfflineCreationCatalog(phone.identity);
  // Forgets the requests of the download, so that a test can compare the list with exactly what
  // its own upload sends.
  phone.requests.length = 0;
});

/**
 * Reads the server's data directly, which works without a connection and leaves `phone.requests`
 * alone. The records aren't copies: a test that sets `status` on one changes the server's state.
 */
const onServer = () => [...portal.execucoes.values()].map(({ record }) => record);

/**
 * Creates an execution on the phone and returns it with helpers to fill and finish it. The same
 * `clientRequestId` leads back to the same execution, which the fault test needs in order to
 * repeat its work; without an id, each call creates another one.
 */
async function create(clientRequestId?: string) {
  const { identity } = phone;
  const form = (await app.readCachedForms(identity)).find(({ nome }) => nome === 'Anotação de visita');
  const entry = await app.createExecutionOffline(identity, {
    clientRequestId,
    formulario_id: form?.formulario_id ?? '',
    formulario_nome: form?.nome ?? '',
    geolocalizacao_modo: form?.geolocalizacao_modo,
    alvo_id: target.id,
    alvo_nome: target.nome,
    executor_id: identity.usuarioId,
    designado_nome: 'João',
    data_programada_data: '2030-01-15',
    data_programada_hora: '08:05',
  });
  const { sections } = await app.readExecutionStructure(identity, entry.localId);
  // The ids are taken once, from the questions at creation. Later calls of `answer` still use
  // them, even if an administrator has removed a question in the meantime.
  const [contact, subject] = sections.flatMap((section) => section.questions).map(({ id }) => id);
  return {
    ...entry,
    // Gives the same text to two questions, so one call makes two answers. That is why tests
    // expect two refused answers, or need two refusals to keep one call from reaching the server.
    async answer(valor_texto: string) {
      for (const id of [contact, subject]) {
        await app.saveAnswerOffline(identity, entry.localId, id ?? '', { valor_texto });
      }
    },
    finish: () => app.finalizeExecutionOffline(identity, entry.localId, HERE),
    // The fields spread above are a snapshot from the creation. This reads the current state, and
    // gives undefined once the phone has removed the execution.
    now: async () =>
      (await app.listOfflineExecutions(identity)).find(({ localId }) => localId === entry.localId),
  };
}

const send = () => app.syncPendingOfflineExecutions(phone.identity);

/** Creates, fills, finishes and sends one execution. Called again after a fault, it continues where it stopped. */
async function fillAndSend(key: string) {
  const execution = await create(key);
  // A finished execution rejects further answers with OFFLINE_CREATED_NOT_EDITABLE, so a repeated
  // call skips straight to sending.
  if (execution.localStatus !== 'FINALIZADA_LOCALMENTE') {
    await execution.answer('Gerente');
    await execution.answer('Escala');
    await app.saveFinalObservationOffline(phone.identity, execution.localId, ' Tudo certo ');
    await execution.finish();
  }
  await send();
}

/** Cuts the connection or kills the app at the given step, then repeats all that the worker did. */
async function fillWithFault(mishap: 'cut' | 'killed', moment: number) {
  // Without this, the result of the previous fault would still be there and “exactly one
  // execution” couldn't be checked.
  portal.execucoes.clear();
  // Each fault has its own key; a shared one would lead back to the execution that the previous
  // run has already finished.
  const key = `${mishap} at ${moment}`;
  await new Promise<void>((isOver) => {
    let count = 0;
    // Counts steps from 1, so the step at index 0 of the recorded list is moment 1. Only the step
    // whose number equals `moment` is disturbed.
    phone.onStep = () => {
      count += 1;
      if (count !== moment) return undefined;
      if (mishap === 'cut') phone.line.isConnected = false;
      else isOver();
      // A promise that never settles freezes the app at this step, so nothing after it runs, as if
      // the process had died. `isOver` has already let the test go on.
      return mishap === 'cut' ? undefined : new Promise(() => {});
    };
    // There is no handler for a rejection, so a cut connection must not make the worker's own
    // actions fail. If it did, the promise would stay open and the test would not pass.
    void fillAndSend(key).then(isOver);
  });
  phone.onStep = () => undefined;
  phone.line.isConnected = true;
  // After a kill, the former app still hangs at its frozen step, so the work has to be repeated
  // with a new one.
  app = await phone.open();
  await fillAndSend(key);
}

test('the server gets exactly one complete execution, whenever the connection or the app fails', async () => {
  // The undisturbed run records the name of each step. Later runs strike at the same positions,
  // which works because they go through the same steps in the same order up to the fault.
  const moments: string[] = [];
  phone.onStep = (name) => void moments.push(name);
  await fillAndSend('undisturbed');
  // Both questions hold “Escala” because the second answer replaces “Gerente”, and the final
  // remark arrives without the spaces around it.
  const filled = expect.objectContaining({
    status: 'FINALIZADA',
    observacao_final: 'Tudo certo',
    latitude_fim: HERE.latitude,
    respostas: ['Escala', 'Escala'].map((valor_texto) => expect.objectContaining({ valor_texto })),
  });
  expect(onServer()).toEqual([filled]);

  for (const [index, name] of moments.entries()) {
    // Only names of requests contain a path, as in “after POST /execucoes”; “after
    // commitTransaction” has none.
    const isRequest = name.includes(' /');
    const mishaps: ('cut' | 'killed')[] = [];
    if (isRequest) mishaps.push('cut');
    // The app is killed just after a response has arrived or the phone has stored something, when
    // one side may know more than the other. So “after POST /execucoes” is tried with both faults,
    // “before POST /execucoes” only with a cut, and “after commitTransaction” only with a kill.
    if (name.startsWith('after') && (isRequest || name.endsWith('commitTransaction'))) mishaps.push('killed');
    for (const mishap of mishaps) {
      await fillWithFault(mishap, index + 1);
      expect(onServer(), `${mishap} ${name}`).toEqual([filled]);
      expect(await app.pendingUpdateCount(phone.identity)).toBe(0);
    }
  }
});

test('sends answers that were given on the phone after the server had created the execution', async () => {
  const execution = await create();
  // An execution without any answers counts as synced as soon as the server has created it.
  expect(await send()).toEqual({ synced: 1, failed: 0 });
  expect(phone.requests).toEqual(['POST /execucoes']);
  // a form opened before sending keeps the local id; opened now, the execution is read from the server
  const listedId = onServer()[0]?.id ?? '';
  expect(await app.ownsLocalExecution(phone.identity, execution.localId)).toBe(true);
  expect(await app.ownsLocalExecution(phone.identity, listedId)).toBe(false);

  await app.saveFinalObservationOffline(phone.identity, execution.localId, 'Loja fechada');
  expect(await app.pendingUpdateCount(phone.identity)).toBe(1);
  await execution.answer('Gerente');
  // Neither synced nor failed: the answers have arrived, but the worker hasn't finished the
  // execution yet.
  expect(await send()).toEqual({ synced: 0, failed: 0 });
  expect(onServer()).toMatchObject([{ status: 'EM_ANDAMENTO', respostas: [{ valor_texto: 'Gerente' }, {}] }]);

  await execution.finish();
  expect(await send()).toEqual({ synced: 1, failed: 0 });
  expect(onServer()).toMatchObject([{ status: 'FINALIZADA', observacao_final: 'Loja fechada' }]);
});

test('sends everything, and each answer only once, even if the server’s responses are empty', async () => {
  const execution = await create();
  await execution.answer('Gerente');
  await execution.finish();
  // Matches the requests to start, answer and finish, but not “POST /execucoes”, so the creation
  // itself still gets its normal response.
  phone.emptyResponsesTo = /(POST|PUT) .*(iniciar|respostas|finalizar)/;
  // an answer without a receipt counts as unsent until the next upload finds it on the server
  expect([await send(), await send(), await send()]).toEqual([
    { synced: 0, failed: 1 },
    { synced: 0, failed: 1 },
    { synced: 1, failed: 0 },
  ]);
  expect(onServer()).toMatchObject([{ status: 'FINALIZADA', respostas: [{}, {}] }]);
});

test('repeats the request to finish an execution if a Wi-Fi login page has answered it', async () => {
  const execution = await create();
  await execution.answer('Gerente');
  await execution.finish();
  // Kept before the spy takes its place; otherwise passing a call on would lead back into the spy
  // without end.
  const request = phone.line.request.bind(phone.line);
  const loginPage = vi.spyOn(phone.line, 'request').mockImplementation(async (call, ...details) => {
    if (!call.endsWith('/finalizar')) return request(call, ...details);
    // The status is 200, but the body says nothing about the execution. The phone must not take
    // that as proof that it is finished, so it stays pending and the request is repeated.
    return { status: 200, data: { success: true } } as AxiosResponse;
  });
  expect(await send()).toEqual({ synced: 0, failed: 0 });
  expect(await app.pendingUpdateCount(phone.identity)).toBe(1);
  loginPage.mockRestore();
  expect(await send()).toEqual({ synced: 1, failed: 0 });
  expect(onServer()).toMatchObject([{ status: 'FINALIZADA' }]);
});

test('an answer that is given while its execution is being sent still counts as unsent', async () => {
  const begun = await create();
  await begun.answer('Gerente');
  // Changes the answers while the upload is between reading the server's state and recording its
  // own success. If the upload marked everything as sent at its end, “Escala” would be lost.
  phone.onStep = async (name) => {
    if (name.startsWith('after GET ')) await begun.answer('Escala');
  };
  await send();
  expect(await app.pendingUpdateCount(phone.identity)).toBe(1);

  const untouched = await create();
  let commits = 0;
  phone.onStep = (name) => {
    if (name !== 'after commitTransaction') return;
    commits += 1;
    // by the third commit, the upload has read that there is nothing to send
    if (commits === 3) void untouched.answer('Escala');
  };
  await send();
  phone.onStep = () => undefined;
  expect(await app.pendingUpdateCount(phone.identity)).toBe(1);
  await send();
  const answered = { respostas: [{ valor_texto: 'Escala' }, { valor_texto: 'Escala' }] };
  expect(onServer()).toMatchObject([answered, answered]);
  expect(await app.pendingUpdateCount(phone.identity)).toBe(0);
});

test('finishes an execution on the server by itself after its last photo was uploaded', async () => {
  const execution = await create();
  // `waiting` maps each photo to the id of the execution it belongs to, here the local one, as the
  // server doesn't know the execution yet.
  phone.evidence.waiting.set('photo', execution.localId);
  await app.beginExecutionOffline(phone.identity, execution.localId);
  await send();
  await send();
  // the open form finds its photos by the local id
  expect([...phone.evidence.waiting.values()]).toEqual([execution.localId]);
  // opened from the server's list, the execution still gets its local id
  const listedId = onServer()[0]?.id ?? '';
  expect(await app.ownsLocalExecution(phone.identity, listedId)).toBe(true);
  const reopened = await app.readExecutionStructure(phone.identity, listedId);
  expect(reopened.execution.id).toBe(execution.localId);
  await execution.answer('Gerente');
  await execution.finish();
  await send();
  // Once the worker has finished, the photo moves to the server's id. The execution stays open on
  // the server while the photo waits.
  const serverId = onServer()[0]?.id;
  expect([...phone.evidence.waiting.values()]).toEqual([serverId]);
  expect(onServer()[0]?.status).toBe('EM_ANDAMENTO');

  phone.evidence.refusal = 'Foto grande demais.';
  await app.evidenceChanged(phone.identity);
  expect(await execution.now()).toMatchObject({ syncState: 'ERROR', errorMessage: 'Foto grande demais.' });

  phone.evidence.refusal = null;
  await send();
  phone.evidence.waiting.clear();
  // No `send` follows: the news that no photo is waiting must be enough to finish the execution.
  await app.evidenceChanged(phone.identity);
  expect(onServer()[0]?.status).toBe('FINALIZADA');
});

test('finishes an execution even if its last photo is uploaded during the check for unsent photos', async () => {
  const execution = await create();
  phone.evidence.waiting.set('photo', execution.localId);
  await execution.answer('Gerente');
  await execution.finish();
  const look = phone.evidence.listWaitingExecutions;
  // Makes the check return an outdated result. The waiting photos are read first, then the last
  // one disappears and is reported, and only then does the upload receive the old set. It must not
  // rely on that set and leave the execution open.
  phone.evidence.listWaitingExecutions = async () => {
    const waiting = await look();
    if (waiting.has(onServer()[0]?.id ?? '')) {
      phone.evidence.waiting.clear();
      await app.evidenceChanged(phone.identity);
    }
    return waiting;
  };
  await send();
  // Polls because the upload that finishes the execution may still be running when `send` returns.
  await expect.poll(() => onServer()[0]?.status).toBe('FINALIZADA');
});

/**
 * Builds the error that axios gives for a refusal by the server: a status with a code in the body.
 * Without the response, it would look like a lost connection.
 */
function refusal(status: number, code: string) {
  const response = { status, data: { error: { code } } } as AxiosResponse;
  return new AxiosError('no', undefined, undefined, null, response);
}

/** Makes the server refuse the next answers as invalid, as often as `times` says. */
function refuseAnswers(times: number) {
  let refusals = 0;
  // Throws before the request leaves, so the server never stores the refused answer. This takes
  // the place of any earlier `onStep`, and the count starts again with each call.
  phone.onStep = (name) => {
    if (!/before (POST|PUT) .*respostas/.test(name) || refusals >= times) return;
    refusals += 1;
    throw refusal(422, 'VALIDATION_ERROR');
  };
}

test('no longer lists an answer as refused after the worker has restored the accepted one', async () => {
  const execution = await create();
  await execution.answer('Gerente');
  await send();
  await execution.answer('Escala');
  refuseAnswers(2);
  await send();
  expect((await execution.now())?.refusedAnswers).toHaveLength(2);
  // The server still has “Gerente” from the first upload, so nothing differs any more and the
  // refusals of “Escala” have no object.
  await execution.answer('Gerente');
  await execution.finish();
  await send();
  expect(await execution.now()).toMatchObject({ syncState: 'SYNCED', refusedAnswers: [] });
});

test('discarding refused answers keeps photos that were taken in the server’s copy of the form', async () => {
  const execution = await create();
  // sent before the first answer, so the server has an empty execution
  await send();
  await execution.answer('Gerente');
  await app.saveFinalObservationOffline(phone.identity, execution.localId, 'Tudo certo');
  // Refuses one of the two answers, so the server ends up with a single “Gerente”.
  refuseAnswers(1);
  await send();
  // these answers are newer than the refusal
  await execution.answer('Escala');
  await execution.finish();
  // Both newer answers must be refused now; with only one refusal, an “Escala” would reach the
  // server and the check below would fail.
  refuseAnswers(2);
  phone.downloaded.add(onServer()[0]?.id ?? '');
  const serverId = await app.continueInServerForm(phone.identity, execution.localId);
  // A copy downloaded before this last upload could lack the answers just sent, so it must be gone
  // when the worker opens the server's form.
  expect(phone.downloaded.size).toBe(0);
  expect(onServer()[0]?.respostas).toMatchObject([{ valor_texto: 'Gerente' }]);

  // Stored under the server's id, as the photo was taken in the server's form. Discarding the
  // phone's refused answers must not touch it.
  phone.evidence.waiting.set('taken there', serverId);
  await app.discardRefusedExecution(phone.identity, execution.localId);
  const entry = await execution.now();
  expect(entry?.refusedAnswers).toEqual([]);
  // The entry outlives the discarding because the final remark has not reached the server and
  // exists only here.
  expect(entry && (await app.readUnsentWork(phone.identity, entry))).toEqual({
    remark: 'Tudo certo',
    refused: [],
  });
  expect([...phone.evidence.waiting.keys()]).toEqual(['taken there']);
});

test('lists a refused answer until its question is answered again, even if the phone’s clock is wrong', async () => {
  const execution = await create();
  await execution.answer('Gerente');
  await send();
  const [record] = onServer();
  const soon = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
  // Sets the server's times ten minutes ahead, as if the phone's clock were slow. Compared by time
  // alone, the accepted answers would look newer than the refused “Escala” and hide it.
  for (const answer of record?.respostas ?? []) answer.updated_at = soon(10);
  await execution.answer('Escala');
  refuseAnswers(2);
  await app.continueInServerForm(phone.identity, execution.localId);
  const entry = await execution.now();
  const told = entry && (await app.readUnsentWork(phone.identity, entry)).refused;
  expect(told?.map(({ answer }) => answer?.valor_texto)).toEqual(['Escala', 'Escala']);

  const [first, second] = record?.respostas ?? [];
  // Only the first answer's time moves on, from ten to eleven minutes ahead, which shows that its
  // question was answered again on the server. The second keeps its time, so it alone stays
  // listed.
  Object.assign(first ?? {}, { updated_at: soon(11) });
  Object.assign(record ?? {}, { status: 'FINALIZADA' });
  await send();
  expect((await execution.now())?.refusedAnswers).toMatchObject([{ questionId: second?.pergunta_id }]);
});

// Both codes come with status 404 and leave the entry as ERROR, but only the specific one says
// that the execution itself is gone. After a general NOT_FOUND, the worker can still go on with
// it.
test.each([
  ['NOT_FOUND', false],
  ['EXECUTION_NOT_FOUND', true],
])('the error code %s with status 404 means that the execution has ended: %s', async (code, isOver) => {
  const execution = await create();
  await execution.answer('Gerente');
  phone.onStep = (name) => {
    if (name.endsWith('/iniciar')) throw refusal(404, code);
  };
  await send();
  const entry = await execution.now();
  expect(entry && [entry.syncState, isExecutionEndedElsewhere(entry)]).toEqual(['ERROR', isOver]);
});

test('keeps an execution that the server refuses until the worker retries or discards it', async () => {
  const execution = await create();
  await execution.answer('Gerente');
  const form = portal.formularios.get(execution.formulario_id);
  if (!form) throw new Error('The form is gone.');
  // The server doesn't accept new executions of an inactive form, which makes it refuse the
  // creation.
  form.ativo = false;
  expect(await send()).toEqual({ synced: 0, failed: 1 });
  const refused = { syncState: 'ERROR', errorMessage: expect.any(String), isCreationUnanswered: false };
  expect(await execution.now()).toMatchObject(refused);
  // not sent again at once, because of the backoff
  expect(await send()).toEqual({ synced: 0, failed: 0 });

  form.ativo = true;
  // Given ids, this lifts the waiting time for these executions only; without ids, as in a later
  // test, for all of them.
  await app.resetBackoff(phone.identity, [execution.localId]);
  await send();
  const [record] = onServer();
  if (!record) throw new Error('It was not sent.');
  record.status = 'CANCELADA';
  // The phone hasn't heard of the cancellation yet. To it, the execution is synced with nothing
  // refused, so there is nothing to discard.
  await expect(app.discardRefusedExecution(phone.identity, execution.localId)).rejects.toThrow('NOT_REFUSED');
  await execution.answer('Escala');
  await send();
  const cancelled = await execution.now();
  expect([cancelled?.syncState, cancelled && isExecutionEndedElsewhere(cancelled)]).toEqual([
    'CONFLICT',
    true,
  ]);

  // The photo waits under the server's id, yet discarding by the local id has to remove it too.
  phone.evidence.waiting.set('photo', record.id);
  await app.discardRefusedExecution(phone.identity, execution.localId);
  expect([await execution.now(), phone.evidence.waiting.size]).toEqual([undefined, 0]);
  expect(await app.pendingUpdateCount(phone.identity)).toBe(0);
});

/** Simulates an administrator who changes or adds questions of the form. */
function changeForm(
  { formulario_id }: { formulario_id: string },
  change: (questions: FormQuestion[]) => void,
) {
  const form = portal.formularios.get(formulario_id);
  if (!form?.secoes[0]) throw new Error('The form is gone.');
  change(form.secoes[0].questions);
  form.congelado = null;
}

test.each([
  ['deleted', (questions: FormQuestion[]) => void questions.splice(0, 1)],
  [
    'changed to another type',
    ([first]: FormQuestion[]) =>
      void Object.assign(first ?? {}, { tipo_pergunta_codigo: 'SIM_NAO', obrigatoria: false }),
  ],
])('sends all other answers if a question no longer accepts its answer: it was %s', async (_, change) => {
  const execution = await create();
  await execution.answer('Gerente');
  phone.evidence.waiting.set('photo', execution.localId);
  // This photo becomes the second refused entry below, titled “Pergunta”, next to the text answer
  // that no longer fits.
  phone.evidence.unacceptedPhotos.add('photo');
  await execution.finish();
  changeForm(execution, change);
  // Downloads the changed form before sending. The catalogue then keeps the former questions for
  // this started execution, which is why the deleted question can still be read below.
  await app.syncOfflineCreationCatalog(phone.identity);
  await send();

  const [record] = onServer();
  expect(record).toMatchObject({ status: 'FINALIZADA', respostas: [{ valor_texto: 'Gerente' }] });
  const refused = await execution.now();
  const titles = refused?.refusedAnswers?.map(({ title }) => title);
  expect([refused?.syncState, titles]).toEqual(['SYNCED', ['Com quem você falou?', 'Pergunta']]);
  // without a date, former app versions don't delete the execution after a day
  expect(Date.parse(refused?.sentAt ?? '')).toBeNaN();
  // Refused answers don't count as pending, since sending them again would change nothing.
  expect(await app.pendingUpdateCount(phone.identity)).toBe(0);

  // The server's id opens the server's copy, while the local id still opens the phone's, where the
  // refused answers can be seen.
  expect(await app.ownsLocalExecution(phone.identity, record?.id ?? '')).toBe(false);
  expect(await app.ownsLocalExecution(phone.identity, execution.localId)).toBe(true);
  const kept = await app.readExecutionStructure(phone.identity, execution.localId);
  expect(kept.execution.respostas).toHaveLength(2);
  expect(kept.sections.flatMap((section) => section.questions).map(({ titulo }) => titulo)).toContain(
    'Com quem você falou?',
  );
  await app.discardRefusedExecution(phone.identity, execution.localId);
  expect(await execution.now()).toBe(undefined);
});

test('an opened form keeps its questions, even if it is changed on the server before the first answer', async () => {
  const { identity } = phone;
  // This first execution only supplies the form's id, and it is sent before the second one is
  // created.
  changeForm(await create(), (questions) => {
    for (const question of questions) question.permite_observacao = true;
  });
  await app.syncOfflineCreationCatalog(identity);
  await send();
  const execution = await create();
  const read = async () => {
    const { sections } = await app.readExecutionStructure(identity, execution.localId);
    return sections.flatMap((section) => section.questions).map(({ id }) => id);
  };
  const opened = await read();
  // Removes the first question and forbids remarks on the others, so each of the two answers below
  // conflicts with the form in its own way.
  changeForm(execution, (questions) => {
    questions.splice(0, 1);
    for (const question of questions) question.permite_observacao = false;
  });
  await app.syncOfflineCreationCatalog(identity);
  const answer = { valor_texto: 'Gerente', observacao: 'Ocupada' };
  for (const id of opened.slice(0, 2)) await app.saveAnswerOffline(identity, execution.localId, id, answer);
  expect(await read()).toEqual(opened);

  // one event before the creation, one after it, and one for the newly refused answers; none when these stay the same
  let news = 0;
  phone.onStep = (name) => {
    if (name === 'changed') news += 1;
  };
  await send();
  await send();
  expect(news).toBe(3);
  await execution.finish();
  await send();
  // The execution from the start of the test is on the server as well, so the finished one has to
  // be picked out.
  const sent = onServer().find(({ status }) => status === 'FINALIZADA');
  expect(sent?.respostas).toMatchObject([{ valor_texto: 'Gerente' }]);
  // The first answer is refused as a whole because its question is gone. The second is listed
  // although its text was accepted, because its remark “Ocupada” was not.
  expect((await execution.now())?.refusedAnswers).toMatchObject([
    { questionId: opened[0] },
    { questionId: opened[1] },
  ]);
});

test('if a new required question prevents finishing, the worker can open the server’s copy of the form', async () => {
  const execution = await create();
  await execution.answer('Gerente');
  await app.saveFinalObservationOffline(phone.identity, execution.localId, 'Tudo certo');
  await execution.finish();
  changeForm(execution, (questions) => {
    // The copy needs an id of its own to count as another question. It stays required like the
    // original, and the phone's answers don't cover it.
    questions.push({ ...questions[0], id: crypto.randomUUID(), titulo: 'Nova' } as FormQuestion);
  });
  await send();
  expect(await execution.now()).toMatchObject({
    refusedStep: 'finish',
    errorCode: 'REQUIRED_ANSWERS_MISSING',
  });
  const serverId = await app.continueInServerForm(phone.identity, execution.localId);
  expect(onServer()).toMatchObject([{ id: serverId, status: 'EM_ANDAMENTO', respostas: [{}, {}] }]);
  expect(await app.ownsLocalExecution(phone.identity, serverId)).toBe(false);
  const entry = await execution.now();
  if (!entry) throw new Error('It is gone.');
  // The remark travels with the request to finish, which was refused, so the worker must be able
  // to read it here and enter it again.
  expect((await app.readUnsentWork(phone.identity, entry)).remark).toBe('Tudo certo');

  // the phone doesn't finish an execution that the worker continues in the server's form
  await send();
  expect(onServer()[0]?.status).toBe('EM_ANDAMENTO');
  // Stands for the worker finishing in the server's form. The next upload notices it and records a
  // date of sending.
  Object.assign(onServer()[0] ?? {}, { status: 'FINALIZADA' });
  await send();
  expect((await execution.now())?.sentAt).toEqual(expect.any(String));
});

test('a temporarily refused answer delays finishing its execution, but no other answers or executions', async () => {
  const [other, refused] = [await create(), await create()];
  for (const execution of [refused, other]) {
    await execution.answer('Gerente');
    await execution.finish();
  }
  phone.evidence.waiting.set('photo', refused.localId);
  let refusals = 0;
  // Refuses only the first new answer of the whole run, which belongs to `refused`, as that
  // execution is sent first. Its second answer still goes through, hence one answer on the server.
  phone.onStep = (name) => {
    if (!/before POST .*respostas/.test(name) || refusals > 0) return;
    refusals += 1;
    throw refusal(422, 'VALIDATION_ERROR');
  };
  await send();
  expect(onServer().map(({ status, respostas }) => [status, respostas.length])).toEqual([
    ['EM_ANDAMENTO', 1],
    ['FINALIZADA', 2],
  ]);
  // The photo moves to the server's id even though an answer was refused, so its own upload
  // needn't wait for the answers.
  expect([...phone.evidence.waiting.values()]).toEqual([onServer()[0]?.id]);
  phone.evidence.waiting.clear();
  await app.resetBackoff(phone.identity);
  await send();
  expect(onServer().map(({ status, respostas }) => [status, respostas.length])).toEqual([
    ['FINALIZADA', 2],
    ['FINALIZADA', 2],
  ]);
});

test('doesn’t cancel an execution if the worker stops waiting while an upload delays the cancellation', async () => {
  const execution = await create();
  const sentFirst = await create();
  let giveUp = () => {};
  // Holds the creation request open until the test calls `giveUp`, which ends it like a timeout.
  // Before a request has started, `giveUp` does nothing.
  phone.onStep = (name) =>
    name.startsWith('before POST')
      ? new Promise((_, reject) => {
          giveUp = () => reject(new AxiosError('timeout', AxiosError.ECONNABORTED));
        })
      : undefined;
  const run = send();
  const patience = new AbortController();
  // The expectation is attached at once and awaited later, so that the rejection is already
  // handled when `abort` causes it.
  const cancelled = expect(
    app.cancelExecution(phone.identity, execution.localId, patience.signal),
  ).rejects.toThrow();
  patience.abort();
  // Repeated until the queue is idle, because the upload may not have reached its request when
  // `giveUp` is first called.
  await vi.waitFor(() => {
    giveUp();
    expect(app.hasActiveSync()).toBe(false);
  });
  expect(await run).toEqual({ synced: 0, failed: 1 });
  await cancelled;
  expect(await execution.now()).toBeDefined();
  // A timeout doesn't tell whether the server has created the execution, so the phone records that
  // the creation is unanswered.
  expect(await sentFirst.now()).toMatchObject({ isCreationUnanswered: true });
});

test('needs a connection to cancel an execution that the server may already have', async () => {
  const execution = await create();
  phone.onStep = (name) => {
    // The server has created the execution by now, but the phone is cut off at that moment.
    // Removing only the local entry would leave an execution on the server that the worker
    // believes cancelled.
    if (name === 'after POST /execucoes') phone.line.isConnected = false;
  };
  await send();
  const cancel = () => app.cancelExecution(phone.identity, execution.localId);
  await expect(cancel()).rejects.toThrow('Conecte-se');
  phone.onStep = () => undefined;
  phone.line.isConnected = true;
  expect(await cancel()).toBe(onServer()[0]?.id);
});

test('lists executions created on the phone only for their own server and while the user is signed in', async () => {
  const execution = await create();
  const other = { ...phone.identity, serverId: 'another' };
  expect(await app.listOfflineExecutions(other)).toEqual([]);
  expect(await app.readCachedForms(other)).toEqual([]);
  // With the permission to answer alone, creating and finishing are denied, but filling an
  // existing execution still works.
  phone.permissions = ['EXECUCOES_RESPONDER'];
  await expect(create()).rejects.toThrow('OFFLINE_PERMISSION_DENIED');
  await expect(execution.finish()).rejects.toThrow('OFFLINE_PERMISSION_DENIED');
  await execution.answer('Gerente');
  phone.permissions = ['*'];
  await execution.finish();
  await expect(execution.answer('Escala')).rejects.toThrow('OFFLINE_CREATED_NOT_EDITABLE');
  // the list may still be on the screen after signing out
  phone.isSignedIn = false;
  expect(await app.listOfflineExecutions(phone.identity)).toEqual([]);
});

test('removes sent executions from the phone after a day, unless it would then announce them as new', async () => {
  const [untouched, finished] = [await create(), await create()];
  await finished.answer('Gerente');
  await finished.finish();
  await send();
  // `notified` holds the server's ids of executions that the worker has already been told about.
  // Returns the local ids that remain on the phone.
  const left = async (notified: string[]) => {
    await app.forgetSentExecutions(phone.identity, notified);
    return (await app.listOfflineExecutions(phone.identity)).map(({ localId }) => localId);
  };
  const ids = onServer().map(({ id }) => id);
  expect(await left(ids)).toHaveLength(2);
  // Only `Date` is replaced; with faked timers too, anything that waits for a timeout would hang.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 60 * 60 * 1000 });
  onTestFinished(() => void vi.useRealTimers());
  // The finished execution may go without having been announced. The untouched one is still open
  // on the server and would then appear as new, so it stays until its id is among the notified
  // ones.
  expect(await left([])).toEqual([untouched.localId]);
  expect(await left(ids)).toEqual([]);
});
