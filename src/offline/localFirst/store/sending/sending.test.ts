/*
 * Checks how answers travel from the phone's vault to the server and how the phone settles what
 * the server replies. A test fills an execution, reserves a draft or a final request, sends it,
 * and hands the receipt back to the store. Sending and confirming are separate steps, so a test
 * can leave out the confirmation to play a lost response. `fill`, `finish` and `addPhoto` write
 * vault records directly, whereas `write` goes through the store's own save. The helpers share
 * `phone` and `id`, which are set anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { buildPhotoItem } from '../../../../../standins/backend/field/testWorker';
import { isMediaQuestion } from '../../../../form/questionTypes';
import type { AnswerPayload } from '../../../../form/records/executionRecords';
import type { FormQuestion } from '../../../../form/records/formRecords';
import type { DbFirstRequest } from '../../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../../text/data/canonicalJson';
import type { HeadRecord } from '../../records/head';
import { addIdToList } from '../../records/scopeIndexes';
import { openConnectedPhone } from '../../testConnection';
import { openPhone } from '../../testWork';
import { answerPayloadToIntent } from '../../values/intents';
import { ANY_EXECUTION } from '../localFirstStore';
import { buildExecutionPackage } from './localPackage';

const FORM = 'Produtos próximos do vencimento';
/**
 * 3 + 3000 = 3003 bytes. `addPhoto` reports this same length as uploaded, so item and file must
 * stay in step.
 */
const PHOTO = Buffer.concat([Buffer.from('ffd8ff', 'hex'), Buffer.alloc(3000, 7)]);

/**
 * Reassigned when a test restarts the app. The helpers read it at each call, so they then work
 * with the reopened store.
 */
let phone: Awaited<ReturnType<typeof openConnectedPhone>>;
let id: string;
beforeEach(async () => {
  phone = await openConnectedPhone();
  id = await phone.receive(FORM);
});

const headOf = (executionId: string) => phone.records(executionId, (tx) => tx.readExecutionHead());

/** Answers all questions except media. Texts get the value of `product`. */
const fill = (product: string, executionId = id) =>
  phone.records(executionId, async (tx) => {
    const head = await tx.readExecutionHead();
    const answers = await tx.readAnswers(head);
    const filled = answers.filter(({ question }) => !isMediaQuestion(question));
    for (const answer of filled) {
      const payload = { pergunta_id: answer.question.id, ...valueFor(answer.question, product) };
      const dbFirstIntent = answerPayloadToIntent(answer.question, payload);
      // The intent is derived from the same payload and stored with it, because a draft carries
      // both: the payload in its package and the intents beside it.
      tx.put(tx.keys.answer(answer.question.id), { ...answer, payload, answered: true, dbFirstIntent });
    }
    // Without `started`, `reserveDraft` would return null for an execution that has no draft yet.
    // `answered` has to match the answers written above, as nothing here counts them.
    tx.put(tx.keys.head, { ...head, started: true, answered: filled.length } satisfies HeadRecord);
  });

/**
 * Only the default case uses `product`, so filling again with another product changes the texts
 * and leaves numbers, dates and choices as they were.
 */
function valueFor({ tipo_pergunta_codigo, options }: FormQuestion, product: string): Partial<AnswerPayload> {
  switch (tipo_pergunta_codigo) {
    case 'NUMERO':
      return { valor_numero: 12.5 };
    case 'DATA':
      return { valor_data: '2026-03-01' };
    case 'ESCOLHA_UNICA':
      return { opcao_id: options[0]?.id };
    default:
      return { valor_texto: product };
  }
}

/**
 * Queues the execution without the store's own finalisation, so it also works on one that has no
 * answers or has an unconfirmed draft.
 */
const finish = (executionId = id) =>
  phone.records(executionId, async (tx) => {
    const head = await tx.readExecutionHead();
    const [prepared, answers, media] = await Promise.all([
      tx.readPreparedRecord(head),
      tx.readAnswers(head),
      tx.readMediaIndex(head),
    ]);
    const packet = buildExecutionPackage({ head, prepared, answers, media }, 2);
    const { package_id, finalized_at } = packet;
    // Must be the digest of the very packet stored below: `readFinishedPackage` compares digest
    // and id with the head, and building the package again would give a new id and time.
    const package_digest = await digestCanonicalJson(packet);
    const state = 'AGUARDANDO_SINCRONIZACAO';
    tx.put(tx.keys.packet, packet);
    tx.put(tx.keys.queue, addIdToList(await tx.readExecutionQueue(), executionId));
    tx.put(tx.keys.head, { ...head, state, package_id, package_digest, finalized_at } satisfies HeadRecord);
    await tx.addExecutionToActiveIndex();
  });

/**
 * Leaves the phone's records alone: until the caller confirms the returned receipt, the phone
 * behaves as if the response never arrived.
 */
async function send(request: DbFirstRequest | null) {
  if (!request) throw new Error('There is nothing to send.');
  const { status, code, data } = await phone.worker.send(request);
  expect({ status, code }).toEqual({ status: 200, code: undefined });
  return data;
}

const activeIds = () =>
  phone.records(id, async (tx) => ((await tx.get(tx.keys.active)) as { ids: string[] } | null)?.ids ?? []);

test('sends a finished execution again unchanged after a lost response, even after a restart of the app', async () => {
  await fill('Iogurte');
  await finish();
  const first = await phone.store.reserveDbFirst(id);
  const lost = await send(first);

  const reopened = await openPhone(phone.phone.killAndReopen(), phone.unlock, phone.identity);
  // What `openPhone` returns replaces the old fields; the rest of the connected phone is kept.
  phone = { ...phone, ...reopened };
  const second = await phone.store.reserveDbFirst(id);
  // Comparing the JSON text also catches a changed order of keys. A rebuilt package couldn't pass,
  // as its id is random.
  expect(JSON.stringify(second)).toBe(JSON.stringify(first));
  const receipt = await send(second);
  expect(receipt).toEqual(lost);

  await phone.store.confirmDbFirst(id, receipt);
  const head = await headOf(id);
  expect(head).toMatchObject({
    version: 2,
    state: 'PROCESSADA_SERVIDOR',
    processing_status: 'FINALIZADA',
    accepted_answered: 4,
  });
  expect(await phone.records(id, (tx) => tx.readExecutionQueue())).toMatchObject({ ids: [] });
  expect(await activeIds()).toEqual([]);

  // A receipt may be confirmed twice; the second time must leave the head exactly as it was.
  await phone.store.confirmDbFirst(id, receipt);
  expect(await headOf(id)).toEqual(head);
  await expect(phone.store.reserveDbFirst(id)).rejects.toThrow('DBFIRST_FIFO_BLOCKED');
});

test('the worker’s list shows a sent execution as processed by the server', async () => {
  const { store } = phone;
  const visit = await phone.receive('Anotação de visita');
  await fill('Escala', visit);
  await store.finalize(visit);
  await store.confirmDbFirst(visit, await send(await store.reserveDbFirst(visit)));
  const { views } = await store.auxiliaryGridState(id, [visit, id]);
  // `id` was asked for too, but nothing was entered in it, so it must have no view.
  expect(views).toEqual({ [visit]: expect.objectContaining({ state: 'PROCESSADA_SERVIDOR' }) });
});

test('deletes the phone’s outdated copy of a sent execution after the server has reopened the execution', async () => {
  const isReopened = () => {};
  // Null means that there is no processed copy to remove, whereas the empty list further down
  // means that one was removed and had no media.
  await expect(phone.store.removeProcessedExecutionCopy(id, isReopened)).resolves.toBeNull();
  await fill('Iogurte');
  await finish();
  await phone.store.confirmDbFirst(id, await send(await phone.store.reserveDbFirst(id)));
  await expect(phone.store.block(id, 'LOCALFIRST_ACCESS_CHANGED')).resolves.toBe(false);
  await expect(phone.store.removeProcessedExecutionCopy(id, isReopened)).resolves.toEqual([]);
  // a second download may report the removal again
  await expect(phone.store.markPackageConflict(id, 'WORK_PACKAGE_ASSIGNMENT_REMOVED')).resolves.toBe(false);
  // A removed entry can remain with the JSON `null`. The queue and the active list outlive a
  // single execution, so they are left out as well.
  const left = [...phone.phone.entries].filter(
    ([key, json]) => json !== 'null' && !/:(queue|active):/.test(key),
  );
  expect(left).toEqual([]);
});

test('sends answers again unchanged until the server confirms them, and only then sends newer ones', async () => {
  const { store } = phone;
  // Nothing has been entered, so there is no draft to send.
  expect(await store.reserveDraft(id)).toBeNull();
  await fill('Iogurte');
  const first = await store.reserveDraft(id);
  await fill('Queijo');
  // The newer text has to wait: while a draft has no receipt, the stored request is returned and
  // the current answers aren't looked at.
  expect(JSON.stringify(await store.reserveDraft(id))).toBe(JSON.stringify(first));
  const receipt = await send(first);
  await store.confirmDraft(id, receipt);
  expect(await headOf(id)).toMatchObject({ draft_confirmed: true, state: 'EM_PREENCHIMENTO_LOCAL' });

  const second = await store.reserveDraft(id);
  expect(second?.draft_sync).toEqual({
    base_revision: receipt.draft_revision,
    previous_operation_id: first?.operation_id,
  });
  // The second draft was reserved but never confirmed, so the final request, which builds on it,
  // is held back.
  await finish();
  await expect(store.reserveDbFirst(id)).rejects.toThrow('DBFIRST_DRAFT_REPLAY_PENDING');
});

/** Answers the text question, as the worker does. */
async function write(text: string, executionId = id) {
  const answers = await phone.records(executionId, async (tx) =>
    tx.readAnswers(await tx.readExecutionHead()),
  );
  const asked = answers.find(({ question }) => question.tipo_pergunta_codigo === 'TEXTO_CURTO');
  const answer = { pergunta_id: asked?.question.id ?? '', valor_texto: text };
  await phone.store.save(executionId, answer, { trackActive: true });
}

test('to count unsent executions, reads only the answers of those that have changed', async () => {
  const { store } = phone;
  const visit = await phone.receive('Anotação de visita');
  for (const each of [id, visit]) {
    await write('Iogurte', each);
    await store.confirmDraft(each, await send(await store.reserveDraft(each)));
  }
  // Also fills the cache: both executions are now remembered as up to date.
  expect(await store.countPendingWork(ANY_EXECUTION)).toBe(0);

  await write('Queijo');
  // Set up after the save, so that only the reads made by counting are recorded.
  const read = vi.spyOn(phone.phone, 'getEntry');
  expect(await store.countPendingWork(ANY_EXECUTION)).toBe(1);
  const answersRead = read.mock.calls.filter(([{ key }]) => key.includes(':answer:'));
  // One read for each question of the changed execution, and none for the other, whose cached
  // result is still valid.
  expect(answersRead).toHaveLength((await headOf(id)).question_ids.length);

  await write('Escala', visit);
  expect(await store.countPendingWork(ANY_EXECUTION)).toBe(2);
});

test('still counts a started execution as unsent after the phone’s index of executions was damaged', async () => {
  const { store } = phone;
  await write('Iogurte');
  await phone.records(id, (tx) => tx.put(tx.keys.active, {}));
  // The damaged index names no execution, so the id is passed in explicitly before counting.
  await store.auxiliaryGridState(ANY_EXECUTION, [id]);
  expect(await store.countPendingWork(ANY_EXECUTION)).toBe(1);
});

/** Attaches a photo that the server already has. */
const addPhoto = () =>
  phone.records(id, async (tx) => {
    const head = await tx.readExecutionHead();
    const answer = (await tx.readAnswers(head)).find(({ question }) => isMediaQuestion(question));
    const photo = buildPhotoItem(answer?.question.id ?? '', PHOTO);
    await phone.worker.sendFile(id, photo, PHOTO);
    const progress = { has_preview: false, uploaded_bytes: PHOTO.length, staged: true, session_id: null };
    // The photo goes straight into the media index, not among the pending captures, which would
    // make building a draft throw.
    tx.put(tx.keys.mediaIndex, { ...(await tx.readMediaIndex(head)), items: [{ ...photo, ...progress }] });
  });

test('finishing an execution changes no answers on the server if all were already sent', async () => {
  const { store } = phone;
  await fill('Iogurte');
  await addPhoto();
  await store.confirmDraft(id, await send(await store.reserveDraft(id)));
  expect(await store.reserveDraft(id)).toBeNull();
  await finish();
  const receipt = await send(await store.reserveDbFirst(id));
  // The finished package has a new id and time but the same answers, so the server has nothing to
  // apply.
  expect(receipt.counts).toMatchObject({ applied: 0, kept_database: 0 });
  await store.confirmDbFirst(id, receipt);
  // Four answers from `fill` and the photo make five.
  expect(await headOf(id)).toMatchObject({ processing_status: 'FINALIZADA', accepted_answered: 5 });
});

test('sends finished executions in their order, even if the first one fails', async () => {
  const { store } = phone;
  const later = await phone.receive('Abertura de loja');
  await fill('Iogurte');
  await finish();
  await finish(later);
  await expect(store.reserveDbFirst(later)).rejects.toThrow('DBFIRST_FIFO_BLOCKED');

  // Changes only state and error; the package and the place in the queue remain.
  const fail = (error: string) =>
    phone.records(id, async (tx) =>
      tx.put(tx.keys.head, {
        ...(await tx.readExecutionHead()),
        state: 'CONFLITO',
        error,
      } satisfies HeadRecord),
    );
  await fail('VALIDATION_ERROR');
  expect(await store.countPendingWork(ANY_EXECUTION)).toBe(2);
  // The execution waiting behind the failed one is counted as well, hence two.
  expect(await store.countRefusedExecutions(ANY_EXECUTION)).toBe(2);
  const request = await store.reserveDbFirst(id);
  expect(await headOf(id)).toMatchObject({ state: 'SINCRONIZANDO', error: null });
  // Unlike the validation error, this one can't be cleared by reserving again. The request
  // reserved before can still be confirmed, which lets the next execution move up.
  await fail('LOCALFIRST_EXECUTION_CANCELLED');
  await expect(store.reserveDbFirst(id)).rejects.toThrow('LOCALFIRST_EXECUTION_CANCELLED');
  await store.confirmDbFirst(id, await send(request));
  await expect(store.reserveDbFirst(later)).resolves.toMatchObject({ finish_requested: true });
});

test('still lists a finished execution that was deleted on the server, but counts it as refused', async () => {
  await fill('Iogurte');
  await finish();
  const planner = await phone.worker.server.signIn('thiago@sabia.example');
  await phone.worker.server.call(`DELETE /execucoes/${id}`, { as: planner });
  const receipt = await send(await phone.store.reserveDbFirst(id));
  // All four filled answers are discarded, yet the reply is an ordinary receipt with status 200,
  // so it is confirmed like any other.
  expect(receipt).toMatchObject({ disposition: 'DISCARDED_DELETED', counts: { discarded: 4 } });
  await phone.store.confirmDbFirst(id, receipt);
  expect(await headOf(id)).toMatchObject({ state: 'PROCESSADA_SERVIDOR', accepted_answered: 0 });
  // An accepted execution leaves this list, but a discarded one stays so that the worker's loss
  // remains visible in both counts.
  expect(await activeIds()).toEqual([id]);
  expect(await phone.store.countPendingWork(ANY_EXECUTION)).toBe(1);
  expect(await phone.store.countRefusedExecutions(ANY_EXECUTION)).toBe(1);
});
