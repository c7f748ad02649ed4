/*
 * Tests how the server takes single answers that a phone saved offline, by playing the phone's
 * requests through a test worker. A phone first prepares a question and gets a base revision, then
 * sends the answer with an operation that names this revision, and continues from the revision in
 * the receipt. The tests cover repeated sending, conflicts with changes made elsewhere and an
 * answer that starts the execution. The first two run in both protocol versions, which detect
 * conflicts differently.
 */
import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import type { ExecutionAnswer } from '../../../src/form/records/executionRecords';
import { getQuestionByTitle, TestWorker } from './testWorker';

interface Prepared {
  base_revision: string;
  answer: ExecutionAnswer | null;
}

interface Confirmed extends ExecutionAnswer {
  offline_receipt: { result_revision: string; response_id: string };
}

interface Started extends ExecutionAnswer {
  offline_receipt: {
    execution_status: string;
    continuations: { question_id: string; base_revision: string }[];
  };
}

/**
 * Starts the execution first, as otherwise only an answer that starts it would be taken. The
 * returned functions share this one worker and execution.
 */
async function openOnPhone(protocol: 1 | 2) {
  const worker = await TestWorker.start();
  const { item, form } = await worker.ready('Anotação de visita');
  const path = `/execucoes/${item.id}/respostas` as const;
  await worker.call(`POST /execucoes/${item.id}/iniciar`, {});
  const [who, subject] = ['Com quem você falou?', 'Assunto principal'].map(
    (titulo) => getQuestionByTitle(form, titulo).id,
  );
  // More than a read: the server also notes which version of the answer this phone now knows.
  // Protocol 1 relies on that note to find conflicts.
  const prepare = async (question = who) => {
    const query = `pergunta_id=${question}${protocol === 2 ? '&protocol=2' : ''}`;
    return (await worker.call<Prepared>(`GET ${path}/offline-preparacao?${query}`)).data;
  };
  // A new id makes a new operation. To imitate a phone that sends again, a test must reuse the
  // returned object.
  const operation = (base_revision: string, operation_id = randomUUID()) => ({
    protocol,
    operation_id,
    base_revision,
  });
  // Without `offline`, this is an ordinary answer given online, which the tests use as a change
  // from elsewhere.
  const answer = (valor_texto: string, offline: object | undefined, question = who) =>
    worker.call<Confirmed>(`POST ${path}`, { pergunta_id: question, valor_texto, offline });
  const change = (id: string, valor_texto: string, offline?: object) =>
    worker.call<Confirmed>(`PUT ${path}/${id}`, { valor_texto, offline });
  return { worker, prepare, operation, answer, change, subject };
}

it.each([1, 2] as const)(
  'an offline answer that the phone sends again doesn’t overwrite a later one (protocol version %i)',
  async (protocol) => {
    const { prepare, operation, answer, change } = await openOnPhone(protocol);
    const { base_revision } = await prepare();
    const first = operation(base_revision);
    const { data: confirmed } = await answer('Gerente', first);
    expect(confirmed.offline_receipt).toMatchObject({
      ...first,
      state: 'CONFIRMED',
      response_id: confirmed.id,
    });
    const next = operation(confirmed.offline_receipt.result_revision);
    expect(await change(confirmed.id, 'Subgerente', next)).toMatchObject({ status: 200 });
    // The server recognises the operation's id before it compares revisions, so it returns the
    // stored receipt instead of a conflict, and "Subgerente" stays.
    expect((await answer('Gerente', first)).data).toEqual(confirmed);
    expect((await prepare()).answer?.valor_texto).toBe('Subgerente');
    // In protocol 1 the base revision covers only the execution and its form, so an answer leaves
    // it unchanged. In protocol 2 it includes the answer's content.
    expect(confirmed.offline_receipt.result_revision === base_revision).toBe(protocol === 1);
  },
);

it.each([1, 2] as const)(
  'refuses an offline answer only if the same answer was changed on the server since (protocol version %i)',
  async (protocol) => {
    const { prepare, operation, answer, change, subject } = await openOnPhone(protocol);
    // Both questions must be prepared before the answer from elsewhere, so that the phone's
    // knowledge of the first one is out of date.
    const [whoBase, subjectBase] = [await prepare(), await prepare(subject)];
    const { data: elsewhere } = await answer('Recepção', undefined);
    expect(await answer('Gerente', operation(whoBase.base_revision))).toMatchObject({
      status: 409,
      code: 'OFFLINE_REVISION_CONFLICT',
    });
    // The other question has a version of its own, which the change didn't touch.
    expect(await answer('Escala', operation(subjectBase.base_revision), subject)).toMatchObject({
      status: 201,
    });

    // Preparing again tells the phone the present version, after which the same text is accepted
    // as a change.
    const { base_revision } = await prepare();
    expect(await change(elsewhere.id, 'Gerente', operation(base_revision))).toMatchObject({ status: 200 });
  },
);

it('starts an execution with an offline answer only if the form is the same and nobody has answered', async () => {
  const worker = await TestWorker.start();
  const { item, form } = await worker.ready('Anotação de visita');
  const path = `/execucoes/${item.id}/respostas` as const;
  const who = getQuestionByTitle(form, 'Com quem você falou?').id;
  const subject = getQuestionByTitle(form, 'Assunto principal').id;
  const query = `pergunta_id=${who}&protocol=2&pending_start=1&start_contract=1`;
  const { data: prepared } = await worker.call<Prepared & { snapshot_digest: string }>(
    `GET ${path}/offline-preparacao?${query}`,
  );
  const { base_revision, snapshot_digest } = prepared;
  const start = { protocol: 2, pending_start: true, start_contract: 1, base_revision, snapshot_digest };
  // Each call gets a new operation id. With a repeated one, the server would return the earlier
  // receipt and the later checks would prove nothing.
  const answer = (question: string, offline: object) =>
    worker.call<Started>(`POST ${path}`, {
      pergunta_id: question,
      valor_texto: 'Gerente',
      offline: { ...offline, operation_id: randomUUID() },
    });

  const refusal = { status: 409, code: 'OFFLINE_REVISION_CONFLICT' };
  // The base revision is a digest, too, but not that of the form. The refusal must not start the
  // execution, or the next answer would fail.
  expect(await answer(who, { ...start, snapshot_digest: base_revision })).toMatchObject(refusal);
  const { offline_receipt } = (await answer(who, start)).data;
  expect(offline_receipt.execution_status).toBe('EM_ANDAMENTO');
  // Refused although this question has no answer yet: a start is based on all answers, and there
  // is already one.
  expect(await answer(subject, start)).toMatchObject(refusal);
  // The receipt gives the base revision of each other question, so the phone can go on without
  // preparing them. Without `pending_start`, only the question's own version is compared.
  const next = offline_receipt.continuations.find(({ question_id }) => question_id === subject);
  expect(await answer(subject, { protocol: 2, ...next })).toMatchObject({ status: 201 });
});
