/*
 * Runs uploads from simulated phones against a test server, and compares both the answers to the
 * phone and the data that the server then holds. Most tests start a worker, download the same
 * form, build a request from a shared set of four answers and send it. The cases cover finishing,
 * repetition, successive drafts, conflicts with answers given online, the former package upload,
 * and executions that changed in the meantime. Each test starts a server state of its own through
 * TestWorker.start, and further phones join it by being passed that server.
 */
import { expect, it } from 'vitest';
import type { AnswerPayload } from '../../../../src/form/records/executionRecords';
import { parseFormSnapshot } from '../../../../src/form/records/formRecords';
import type { RequestPattern } from '../../testing/requestPattern';
import { digestOf } from '../digest';
import { buildPhotoItem, type DownloadedExecution, getQuestionByTitle, TestWorker } from '../testWorker';

const EXPIRING = 'Produtos próximos do vencimento';
/**
 * 3,003 bytes in all. Tests that need a second, different photo join this one to itself, which
 * gives 6,006 bytes and another content.
 */
const PHOTO = Buffer.concat([Buffer.from('ffd8ff', 'hex'), Buffer.alloc(3000, 7)]);

/** Answers about a product that expires soon. */
function expiring({ form }: DownloadedExecution) {
  const [product, units] = [
    getQuestionByTitle(form, 'Produto'),
    getQuestionByTitle(form, 'Unidades na prateleira'),
  ];
  // The order of the answers below matters: tests use index 3 for the chosen option and slice(1)
  // to leave out the product.
  const use = getQuestionByTitle(form, 'Destino');
  const answers: AnswerPayload[] = [
    { pergunta_id: product.id, valor_texto: 'Iogurte' },
    { pergunta_id: getQuestionByTitle(form, 'Vence em').id, valor_data: '2026-03-01' },
    { pergunta_id: units.id, valor_numero: 12.5 },
    { pergunta_id: use.id, opcao_id: use.options[0]?.id },
  ];
  // The photo question is returned apart from the four answers, so counts of answers add up to 4
  // whether or not a photo is sent.
  return { product, units, photo: getQuestionByTitle(form, 'Foto da etiqueta'), answers };
}

/**
 * Reads the server's own data instead of asking the API, so a test can see what was really stored.
 * Gives undefined if the portal or the execution isn't there.
 */
const recordOf = (worker: TestWorker, { item }: DownloadedExecution) =>
  worker.server.backend.data.portals.get(worker.session.user.empresa_id)?.execucoes.get(item.id);

it('accepts a finished execution after all photos have arrived, and returns a receipt', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  const { photo, answers } = expiring(work);
  const picture = buildPhotoItem(photo.id, PHOTO);
  const request = worker.request(work, { answers, media: [picture], observacao_final: 'Tudo visto.' });
  // The photo is listed in the package but hasn't been sent yet. The status checked next shows
  // that the refused upload didn't even start the execution.
  expect(await worker.send(request)).toMatchObject({ status: 424, code: 'MEDIA_NOT_STAGED' });
  expect(recordOf(worker, work)?.record.status).toBe('PENDENTE');

  // The very same request is sent again after the file. This works because a receipt is kept for
  // an operation only once it has been processed, so the refusal doesn't use up the operation_id.
  await worker.sendFile(work.item.id, picture, PHOTO);
  const { status, data: receipt } = await worker.send(request);
  expect(status).toBe(200);
  // The digest covers every member of the receipt except itself, so it has to be taken out before
  // the digest is computed again.
  const { receipt_digest, ...signed } = receipt;
  expect(receipt_digest).toBe(digestOf(signed));
  expect(receipt).toMatchObject({
    original_request_hash: digestOf(request.original_package),
    request_hash: digestOf({ execution_id: work.item.id, body: request }),
    execution_status: 'FINALIZADA',
    disposition: 'APPLIED_DB_FIRST',
    finalization: { outcome: 'FINALIZED', performed: true, reason: null },
    counts: { applied: 4, discarded: 0, equivalent: 0, kept_database: 0 },
    media_counts: { applied: 1, discarded: 0, kept_database: 0 },
    observacao_final: 'Tudo visto.',
    projection_digest: digestOf(receipt.projection),
    media_projection_digest: digestOf(receipt.media_projection),
  });
  // phones refuse receipts with missing or additional members
  expect(Object.keys(receipt).sort().join(' ')).toBe(
    'counts disposition execution_id execution_status final_observation finalization kind log_event_id ' +
      'media_counts media_projection media_projection_digest nota_final observacao_final operation_id ' +
      'original_package_id original_request_hash processed_at projection projection_digest queue_settled ' +
      'receipt_digest request_hash resumo_pontuacao snapshot_digest state treatment_digest version',
  );
  // The cells follow the order of the form's questions. The number 12.5 comes back as the text
  // '12.5000', and the fifth cell is the photo question, which stays EMPTY because its file is
  // listed in media_projection.
  expect(receipt.projection?.map(({ cell }) => cell)).toEqual([
    { state: 'VALUE', payload: { valor_texto: 'Iogurte' } },
    { state: 'VALUE', payload: { valor_data: '2026-03-01' } },
    { state: 'VALUE', payload: { valor_numero: '12.5000' } },
    { state: 'VALUE', payload: { opcao_id: answers[3]?.opcao_id } },
    { state: 'EMPTY' },
  ]);
  // Compares the stored bytes, so a photo that was only registered, or stored twice, would fail
  // here.
  expect(recordOf(worker, work)?.midias.map(({ arquivo }) => arquivo.bytes)).toEqual([PHOTO]);
});

it('an upload of answers that is repeated changes nothing again, and returns the same receipt', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  const { answers, product } = expiring(work);
  const draft = worker.draft(work, { answers });
  // Holds back the first response, as if the connection were lost after the upload had reached the
  // server.
  const held = worker.server.backend.interference.holdResponse(
    'POST /execucoes/*/sincronizacao-local/db-first',
  );
  const first = worker.send(draft);
  await held.arrived;
  // This repetition is answered while the first response is still held, and must carry the receipt
  // of the first. The first promise is awaited only after the release, since it can't settle
  // before.
  const whileHeld = await worker.send(draft);
  held.release();
  expect(whileHeld.data).toEqual((await first).data);

  // A second draft, based on the first receipt, moves the execution on. Repeating the first draft
  // afterwards must return its old receipt without adding an event or bringing 'Iogurte' back.
  const changed = [{ pergunta_id: product.id, valor_texto: 'Queijo' }];
  const next = await worker.send(worker.draft(work, { answers: changed }, whileHeld.data));
  const events = recordOf(worker, work)?.eventos.length;
  expect((await worker.send(draft)).data).toEqual(whileHeld.data);
  expect(recordOf(worker, work)?.eventos).toHaveLength(events ?? 0);
  expect(recordOf(worker, work)?.record.respostas[0]?.valor_texto).toBe('Queijo');
  expect(next.data.draft_revision).not.toBe(whileHeld.data.draft_revision);

  // Keeps the operation_id of the draft but changes the intents. The hash of the request then
  // differs from the one kept with the receipt, which is a conflict and not a repetition.
  const reused = {
    ...draft,
    intents: [{ question_id: product.id, intent: { operation: 'CLEAR' as const } }],
  };
  expect(await worker.send(reused)).toMatchObject({ status: 409, code: 'DBFIRST_OPERATION_REUSED' });
});

it('an upload from a phone replaces the answers and photos of the phone’s previous upload', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  const { answers, photo, units } = expiring(work);
  // Two photos for the same question: the first draft lists only one of them, the later upload
  // only the other. Both files are sent beforehand, so the packages alone decide which one stays.
  const [blurred, sharp] = [
    buildPhotoItem(photo.id, PHOTO),
    buildPhotoItem(photo.id, Buffer.concat([PHOTO, PHOTO])),
  ];
  await worker.sendFile(work.item.id, blurred, PHOTO);
  await worker.sendFile(work.item.id, sharp, Buffer.concat([PHOTO, PHOTO]));

  // An answer that is merely absent from a package isn't enough to express removal here; the
  // upload also carries this intent for the question.
  const clear = (question_id: string) => ({ question_id, intent: { operation: 'CLEAR' as const } });
  const draft = await worker.send(worker.draft(work, { answers, media: [blurred], observacao_final: 'A' }));
  expect(draft.data).toMatchObject({ execution_status: 'EM_ANDAMENTO', counts: { applied: 4 } });
  // Asking again for a photo that the draft has already taken over reports it as committed.
  expect((await worker.openUpload(work.item.id, blurred)).data.status).toBe('COMMITTED');

  // Leaves out the units, which the form requires, so the upload asks to finish something that
  // can't be finished.
  const incomplete = answers.filter(({ pergunta_id }) => pergunta_id !== units.id);
  const finish = worker.finishAfter(draft.data, work, {
    answers: incomplete,
    media: [sharp],
    intents: [clear(units.id)],
    observacao_final: null,
  });
  // Clearing the units is the one applied change, and the other three answers equal those of the
  // draft, hence 1 and 3. Finishing fails, but the changes are stored all the same and the request
  // still succeeds.
  const { data: unfinished } = await worker.send(finish);
  expect(unfinished).toMatchObject({
    execution_status: 'EM_ANDAMENTO',
    finalization: { outcome: 'NOT_FINALIZED', performed: false, reason: 'REQUIRED_ANSWERS_MISSING' },
    counts: { applied: 1, equivalent: 3, discarded: 0, kept_database: 0 },
    final_observation: { decision: 'APPLY_DRAFT', server: 'A', mobile: null },
  });
  const execution = recordOf(worker, work);
  // Only the photo of the latest package is left; the one from the draft is gone.
  expect(execution?.midias.map(({ client_upload_id }) => client_upload_id)).toEqual([sharp.client_upload_id]);
  // The answer's entry remains with a null value. If the entry itself were missing, the value
  // would be undefined and toBeNull would fail.
  expect(
    execution?.record.respostas.find(({ pergunta_id }) => pergunta_id === units.id)?.valor_numero,
  ).toBeNull();
});

it('a phone’s first upload doesn’t overwrite answers that the server already has', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  const { answers, product, units } = expiring(work);
  // Answers given online, without a package, so the server has values that no upload from this
  // phone has put there.
  const answer = (body: AnswerPayload) => worker.call(`POST /execucoes/${work.item.id}/respostas`, body);
  await answer({ pergunta_id: product.id, valor_texto: 'Leite' });
  await answer({ pergunta_id: units.id, valor_numero: 12.5 });
  // The four answers split into three groups: 'Leite' differs from 'Iogurte' and is kept, 12.5 is
  // equivalent, and the date and the option are applied. The difference doesn't keep the execution
  // from being finished.
  const { data: receipt } = await worker.send(worker.request(work, { answers }));
  expect(receipt).toMatchObject({
    execution_status: 'FINALIZADA',
    counts: { applied: 2, equivalent: 1, kept_database: 1, discarded: 0 },
  });
  expect(receipt.projection?.[0]?.cell).toEqual({ state: 'VALUE', payload: { valor_texto: 'Leite' } });
});

it('recognises a package that came by the former upload, and finishes the execution only once', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  const { answers } = expiring(work);
  // Takes the package out of the request, so that it can be sent alone by the former upload and
  // later be wrapped again with the same operation_id.
  const { original_package, ...request } = worker.request(work, { answers });
  const packet = { ...original_package, version: 1 as const, media_items: undefined };
  const sendPackage = (body: object) =>
    worker.call<object>(`POST /execucoes/${work.item.id}/sincronizacao-local`, body);
  // The former upload accepts only version 1 packages, so the unchanged version 2 package is
  // refused.
  expect(await sendPackage(original_package)).toMatchObject({ status: 400 });
  // Without the product the former upload refuses everything and stores nothing, unlike the newer
  // one, which keeps the answers and reports the reason.
  const incomplete = { ...packet, answers: answers.slice(1) };
  expect(await sendPackage(incomplete)).toMatchObject({ status: 422, code: 'REQUIRED_ANSWERS_MISSING' });
  expect(recordOf(worker, work)?.record).toMatchObject({ status: 'PENDENTE', respostas: [] });

  const { data: receipt } = await sendPackage(packet);
  expect((await sendPackage(packet)).data).toEqual(receipt);
  // Both versions have to be 1, as a request is unreadable if its version differs from that of its
  // package. This operation_id is new to the server, so the package itself must be what is
  // recognised.
  const repeated = await worker.send({ ...request, version: 1, original_package: packet });
  expect(repeated.data).toMatchObject({
    disposition: 'PREVIOUSLY_APPLIED',
    execution_status: 'FINALIZADA',
    finalization: { outcome: 'PREVIOUSLY_APPLIED', performed: false },
  });
  const events = recordOf(worker, work)?.eventos.map(({ tipo }) => tipo);
  // One event proves that neither the repeated package nor the wrapped one finished the execution
  // again.
  expect(events?.filter((type) => type === 'EXECUCAO_FINALIZADA')).toHaveLength(1);
});

/**
 * Something that happens to the execution between download and upload. The call parameter acts as
 * the planner, while the worker gives access to the server and to calls of the phone's own user.
 */
type Meanwhile = (
  call: (request: RequestPattern, body?: object) => Promise<{ status: number }>,
  worker: TestWorker,
  work: DownloadedExecution,
) => Promise<unknown>;

const cancel: Meanwhile = (call, _, { item }) =>
  call(`POST /execucoes/${item.id}/cancelar`, { motivo_cancelamento: 'Fechado' });
const remove: Meanwhile = (call, _, { item }) => call(`DELETE /execucoes/${item.id}`);
/**
 * Done by the worker and not by the planner. The answers are awaited one by one, because the
 * execution can be finished only when they are all there.
 */
const finishOnline: Meanwhile = async (_, worker, work) => {
  for (const body of expiring(work).answers)
    await worker.call(`POST /execucoes/${work.item.id}/respostas`, body);
  return worker.call(`POST /execucoes/${work.item.id}/finalizar`, {});
};
/**
 * The other user signs in only to find out the id; the change itself is made by the planner.
 */
const handOver: Meanwhile = async (call, { server }, { item }) => {
  const { user } = await server.signIn('luana@sabia.example');
  return call(`PATCH /execucoes/${item.id}`, { usuario_id: user.id });
};
/**
 * Downloading an execution of another form is a way to get a valid form id, which is read from its
 * snapshot.
 */
const changeForm: Meanwhile = async (call, worker, { item }) => {
  const other = await worker.ready('Abertura de loja');
  return call(`PATCH /execucoes/${item.id}`, { formulario_id: parseFormSnapshot(other.form).formulario.id });
};
const changeTarget: Meanwhile = async (call, worker, { item }) => {
  const targets =
    worker.server.backend.data.portals.get(worker.session.user.empresa_id)?.alvos.values() ?? [];
  // The target must be active and differ from the present one, otherwise the change would be
  // refused or change nothing.
  const other = [...targets].find(({ id, ativo }) => ativo && id !== item.routine.alvo_id);
  return call(`PATCH /execucoes/${item.id}`, { alvo_id: other?.id });
};

// A null disposition means that even a finished execution is refused with the code. For the others
// the code applies to drafts only, and a finished execution gets a receipt with the given
// disposition.
it.each([
  ['cancelled', cancel, 'DISCARDED_TERMINAL', 'LOCALFIRST_EXECUTION_CANCELLED'],
  ['deleted', remove, 'DISCARDED_DELETED', 'LOCALFIRST_EXECUTION_REMOVED'],
  ['finished online', finishOnline, 'DISCARDED_TERMINAL', 'LOCALFIRST_EXECUTION_FINALIZED'],
  ['assigned to another worker', handOver, null, 'LOCALFIRST_PREPARATION_INVALIDATED'],
  ['given another form', changeForm, null, 'LOCALFIRST_PREPARATION_INVALIDATED'],
  ['moved to another target', changeTarget, null, 'LOCALFIRST_PREPARATION_INVALIDATED'],
])('stores no answers from a phone after the execution was %s', async (_, meanwhile, disposition, code) => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  const { answers, photo } = expiring(work);
  const picture = buildPhotoItem(photo.id, PHOTO);
  const planner = await worker.server.signIn('thiago@sabia.example');
  const call = (request: RequestPattern, body?: object) => worker.server.call(request, { as: planner, body });
  await meanwhile(call, worker, work);

  // Drafts are refused in all six cases; only the upload of a finished execution can end in a
  // receipt that says it was discarded.
  expect(await worker.send(worker.draft(work, { answers }))).toMatchObject({ status: 409, code });
  const upload = await worker.openUpload(work.item.id, picture);
  // Files are turned away only if the execution has ended. After a change of worker, form or
  // target the server still takes them, although the upload that lists them is refused.
  expect(upload).toMatchObject({ data: { status: disposition ? 'EXECUTION_TERMINAL' : 'RECEIVING' } });
  const finish = await worker.send(worker.request(work, { answers, media: [picture] }));
  if (!disposition) {
    expect(finish).toMatchObject({ status: 409, code });
    return;
  }
  // All four answers and the photo count as discarded. Both projections are null, since the
  // receipt lists stored answers and files only if the upload was applied.
  expect(finish.data).toMatchObject({
    disposition,
    finalization: { outcome: 'NOT_FINALIZED', performed: false },
    counts: { applied: 0, discarded: 4, equivalent: 0, kept_database: 0 },
    media_counts: { applied: 0, discarded: 1, kept_database: 0 },
    projection: null,
    media_projection: null,
  });
});

it('workers can look up what became of an execution only if it was assigned to them at some time', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready(EXPIRING);
  // The same question is asked by different workers, so only their relation to the execution can
  // explain different answers.
  const probe = (asked: TestWorker) =>
    asked.call(`GET /execucoes/${work.item.id}/sincronizacao-local/diagnostico?version=1`);
  const stranger = await TestWorker.start('luana@sabia.example', worker.server);
  const planner = await worker.server.signIn('thiago@sabia.example');
  expect(await probe(stranger)).toMatchObject({ status: 404 });
  // Reassigning gives the stranger access, and the first worker must keep it, as the next probe
  // shows.
  await worker.server.call(`PATCH /execucoes/${work.item.id}`, {
    as: planner,
    body: { usuario_id: stranger.session.user.id },
  });
  expect(await probe(worker)).toMatchObject({ data: { execution: { status: 'PENDENTE' } } });
  await worker.server.call(`DELETE /execucoes/${work.item.id}`, { as: planner });
  // After the deletion both get a 409 that names the removal instead of a 404, so each phone can
  // tell a removed execution from one it never had.
  for (const asked of [worker, stranger]) {
    expect(await probe(asked)).toMatchObject({ status: 409, code: 'LOCALFIRST_EXECUTION_REMOVED' });
  }
});

it('refuses a finished execution if another phone has filled it, or if it is meant for another server', async () => {
  const worker = await TestWorker.start();
  const otherPhone = await TestWorker.start('joao@sabia.example', worker.server);
  const work = await worker.ready(EXPIRING);
  // The package is bound to the first phone, as the binding was made from its download.
  const request = worker.request(work, expiring(work));
  expect(await otherPhone.send(request)).toMatchObject({ status: 412, code: 'OFFLINE_GRANT_INVALID' });
  // Only the server in the binding is changed now and the right phone sends it, so nothing else
  // can cause this refusal.
  request.original_package.binding.serverId = 'tovalin-other';
  expect(await worker.send(request)).toMatchObject({ status: 412 });
});
