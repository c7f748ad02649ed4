import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import type { FormQuestion } from '../../form/records/formRecords';
import { openConnectedPhone } from '../localFirst/testConnection';
import type { QueuedRequest } from '../transports/executionTransports';
import type { OfflinePeriod } from '../vault/authorization/guard';
import { OfflineAnswerOutbox } from './answerOutbox';
import type { OfferedPreparation } from './outboxStorage';

let connection: Awaited<ReturnType<typeof openConnectedPhone>>;
let outbox: OfflineAnswerOutbox;
let executionId: string;
let question: FormQuestion;
/** What happens to a request: it may be lost on its way there, or its answer on the way back. */
let line: 'good' | 'cut before' | 'cut after';
/** What an open execution finds each time it is told to look again. */
let seen: string[][];

beforeEach(async () => {
  connection = await openConnectedPhone();
  line = 'good';
  seen = [];
  outbox = openOutbox();
  const { worker } = connection;
  const { item, form } = await worker.ready('Anotação de visita');
  executionId = item.id;
  await worker.call(`POST /execucoes/${executionId}/iniciar`, {});
  const { data: structure } = await worker.call<Parameters<typeof outbox.cacheRunnerStructure>[1]>(
    `GET /execucoes/${executionId}/estrutura`,
  );
  const offers = await Promise.all(form.secoes.flatMap((section) => section.questions).map(prepare));
  await outbox.cacheRunnerStructure(connection.identity, structure, offers);
  question = form.secoes.flatMap((section) => section.questions).find(isShortText) as FormQuestion;
});

const isShortText = ({ tipo_pergunta_codigo }: FormQuestion) => tipo_pergunta_codigo === 'TEXTO_CURTO';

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

function openOutbox() {
  const period = {
    transaction: (_access, work) => connection.transaction(work),
  } as OfflinePeriod;
  return new OfflineAnswerOutbox({
    isSupported: () => true,
    period: () => period,
    httpSend,
    startConfirmed: vi.fn(),
    async changed(identity) {
      const { operations } = await outbox.readRunnerPresentation(identity, executionId);
      seen.push(operations.map(({ state }) => state));
    },
  });
}

async function httpSend({ method, path, body }: QueuedRequest) {
  if (line === 'cut before') throw new Error('NETWORK_UNAVAILABLE');
  const answer = await connection.worker.call(`${method} ${path}` as 'POST /', body);
  if (line === 'cut after') throw new Error('NETWORK_UNAVAILABLE');
  if (answer.status >= 400) {
    const response = { status: answer.status, data: { error: { code: answer.code } } } as AxiosResponse;
    throw new AxiosError('refused', undefined, undefined, null, response);
  }
  return { status: answer.status, data: { data: answer.data } };
}

function answer(valor_texto: string) {
  const payload = { pergunta_id: question.id, valor_texto };
  const request = {
    executionId,
    questionId: question.id,
    responseId: null,
    method: 'POST' as const,
    payload,
  };
  return outbox.saveAnswerOffline(connection.identity, request);
}

async function answersOnServer() {
  const { data } = await connection.worker.call<{ pergunta_id: string; valor_texto: string }[]>(
    `GET /execucoes/${executionId}/respostas`,
  );
  return data.filter(({ pergunta_id }) => pergunta_id === question.id).map(({ valor_texto }) => valor_texto);
}

test.each([
  ['lost on its way', 'cut before'],
  ['taken, but its receipt was lost', 'cut after'],
] as const)(
  'an answer that was %s goes out once more as it was, and what was written since follows',
  async (_, cut) => {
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
    expect(await outbox.sync(connection.identity)).toMatchObject({ total: 2, confirmed: 0 });
    expect(await answersOnServer()).toEqual(['Vazamento no forro']);
    const [confirmed] = await outbox.getQueue(connection.identity);
    expect(confirmed?.operation_id).toBe(first.operation_id);
  },
);

test('an open execution hears that the server has its answers, whoever had them sent', async () => {
  await answer('Vazamento');
  line = 'cut after';
  await outbox.sync(connection.identity);
  line = 'good';
  await outbox.sync(connection.identity);
  await outbox.sync(connection.identity);
  await vi.waitFor(() => expect(seen).toEqual([['PENDING'], ['CONFIRMED']]));
});

test('an app that dies while it sends begins again where it was', async () => {
  await answer('Vazamento');
  const dying = outbox.sync(connection.identity);
  line = 'cut after';
  await dying;
  outbox = openOutbox();
  line = 'good';
  expect(await outbox.sync(connection.identity)).toMatchObject({ confirmed: 1, pending: 0 });
  expect(await answersOnServer()).toEqual(['Vazamento']);
});

test('an answer that somebody else has changed meanwhile is kept as a conflict, and shown as one', async () => {
  const payload = { pergunta_id: question.id, valor_texto: 'Outra pessoa' };
  await answer('Vazamento');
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
