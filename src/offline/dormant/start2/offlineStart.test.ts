/*
 * Tests the outbox layer that starts executions offline, with a test phone and a server held in
 * memory. The tests prepare executions, save answers and sync; the requests reach StartServer
 * through httpSend, and fate decides beforehand how the next one ends. Phone, deliveries, server
 * and outbox are shared variables that are replaced before each test, so no answers or revisions
 * carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { AnswerPayload, RoutineRow } from '../../../form/records/executionRecords';
import { CodedError } from '../../../text/data/codedErrors';
import type { DownloadedExecution } from '../../localFirst/runner/preparation';
import { buildDelivery, identity, sampleQuestions, shortForm, uuid } from '../../localFirst/testWork';
import { OfflineAnswerOutbox } from '../../outbox/answerOutbox';
import { OUTBOX_QUEUE_KEY } from '../../outbox/outboxRecords';
import { readRoutineList, writeRoutineUpdates } from '../../routine/routineSnapshots';
import type { OutboxRequest } from '../../transports/executionTransports';
import { openTestPhone, refusal } from '../testPhone';
import { createStart2OutboxLayer } from './startOutboxLayer';

const { text, number } = sampleQuestions;
const [id, other] = [uuid(100), uuid(101)];

let testPhone: Awaited<ReturnType<typeof openTestPhone>>;
let outbox: ReturnType<typeof createStart2OutboxLayer>;
let delivered: DownloadedExecution[];
/** How the server responds to the next request. */
let fate: 'taken' | 'response lost' | Error | { status: number };
let server: StartServer;
/** Called with each request that prepares a question. */
let whilePreparing: () => void;

beforeEach(async () => {
  testPhone = await openTestPhone();
  delivered = [
    await buildDelivery({ id, snapshot: shortForm }),
    await buildDelivery({ id: other, snapshot: shortForm }),
  ];
  server = new StartServer();
  fate = 'taken';
  whilePreparing = () => {};
  const { deps } = testPhone.work;
  const httpSend = (request: OutboxRequest) => server.take(request);
  // Both outboxes get the same deps and the same httpSend, so whichever of them sends a request,
  // it arrives at the one server.
  const single = new OfflineAnswerOutbox({
    ...deps,
    isSupported: () => true,
    httpSend,
    markStartedInLists: vi.fn(),
  });
  outbox = createStart2OutboxLayer(single, {
    ...deps,
    httpSend,
    freeze: vi.fn(),
    // Looks up the delivery at the time of the call. A test that changes a delivered structure
    // therefore changes what the next call returns.
    getStructure: async (executionId) => find(executionId)?.structure,
    async prepareQuestion(executionId, questionId) {
      // Runs before the question is returned, which lets a test change the execution in the middle
      // of a preparation.
      whilePreparing();
      return find(executionId)?.questions.find(({ question_id }) => question_id === questionId);
    },
  });
});

const find = (executionId: string) =>
  delivered.find(({ structure }) => structure.execution.id === executionId);

interface Sent extends AnswerPayload {
  offline: { operation_id: string; question_id: string; answer_type: string; pending_start?: true };
}

/** Starts an execution with its first answer, and returns the same receipt for a repeated operation. */
class StartServer {
  readonly answers: Record<string, AnswerPayload> = {};
  /**
   * Replies by operation_id, which is what makes a repeated request harmless.
   */
  private readonly replies = new Map<string, object>();

  async take({ method, path, body }: OutboxRequest) {
    const happens = fate;
    // The outcome holds for one request only. Resetting it before it is acted on means that the
    // next request is taken even if this one throws.
    fate = 'taken';
    // An Error is thrown before anything is stored, as in a refusal. A lost response is thrown
    // further down, after the answer and its reply are stored, so only the phone doesn't know of
    // it.
    if (happens instanceof Error) throw happens;
    const { offline, ...payload } = body as Sent;
    // A known operation gets its earlier reply, with the same result_revision, and store isn't
    // called again. The execution id is the second part of the path: splitting a path with a
    // leading slash puts an empty string at index 0.
    const reply =
      this.replies.get(offline.operation_id) ?? this.store(path.split('/')[2] ?? '', body as Sent);
    this.replies.set(offline.operation_id, reply);
    if (happens === 'response lost') throw new CodedError('NETWORK_UNAVAILABLE');
    const status = method === 'POST' ? 201 : 200;
    // The fields of fate are spread last and replace the normal ones: with { status: 200 }, a POST
    // is answered with 200 in place of 201, although the answer is stored.
    return { status, data: { data: { ...payload, ...reply } }, ...(typeof happens === 'object' && happens) };
  }

  private store(execucao_id: string, { offline, ...payload }: Sent): object {
    // The id depends on the question alone: uuid(500) for text and uuid(501) for number. Later
    // versions of an answer thus keep their response id.
    const response_id = uuid(500 + [text, number].findIndex(({ id }) => id === offline.question_id));
    this.answers[offline.question_id] = payload;
    // These give the phone a base revision for the question that wasn't answered first. They are
    // built for each stored operation, but only sent with a start. A stored operation uses two
    // revisions: the first one gives 1 to the other question and 2 to its own receipt.
    const continuations = [text, number]
      .filter((question) => question.id !== offline.question_id)
      .map((question) => ({
        question_id: question.id,
        answer_type: question.tipo_pergunta_codigo,
        response_id: null,
        base_revision: this.nextRevision(),
      }));
    const moment = '2026-03-02T10:00:00.000Z';
    const start = {
      execution_status: 'EM_ANDAMENTO',
      execution_id: execucao_id,
      started_at: moment,
      continuations,
    };
    const offline_receipt = {
      ...offline,
      state: 'CONFIRMED',
      response_id,
      result_revision: this.nextRevision(),
      confirmed_at: moment,
      ...(offline.pending_start && start),
    };
    // A number goes back as text with four decimals, 12 as '12.0000'. The tests still expect the
    // number 12 on the phone, so they fail if the server's text replaces the entered value.
    const { valor_numero } = payload;
    return {
      id: response_id,
      execucao_id,
      ...(valor_numero != null && { valor_numero: valor_numero.toFixed(4) }),
      offline_receipt,
    };
  }

  private revisions = 0;
  private nextRevision(): string {
    this.revisions += 1;
    // Gives 64 hexadecimal digits, the form that isSha256Hex checks for: 1 becomes 63 zeros and a
    // 1, and 10 ends in a.
    return this.revisions.toString(16).padStart(64, '0');
  }
}

const save = (payload: AnswerPayload, executionId = id) =>
  outbox.saveAnswerOffline(identity, {
    executionId,
    questionId: payload.pergunta_id,
    responseId: null,
    method: 'POST',
    payload,
  });

const count = (valor_numero: number) => ({ pergunta_id: number.id, valor_numero });
const note = (valor_texto: string) => ({ pergunta_id: text.id, valor_texto });

test('sends the answers given offline, and the first of them starts the execution on the server', async () => {
  await outbox.prepareStart2Execution(identity, id);
  testPhone.connection.isUp = false;
  await save(count(12));
  await save(note('Fechado'));
  // The number has started the execution on the phone and the note waits as a draft. Both count as
  // pending.
  expect(await outbox.sync(identity)).toMatchObject({ pending: 2, suspendedReason: 'NETWORK_UNAVAILABLE' });

  testPhone.connection.isUp = true;
  fate = 'response lost';
  expect(await outbox.sync(identity)).toMatchObject({ pending: 2, suspended: true });
  // The server already has 12, but the phone has no receipt for it. The new value must wait behind
  // the unchanged first request, or the repeated operation would carry another payload.
  await save(count(13));
  // Three confirmations for two questions: the repeated start with 12, the note, and then 13.
  expect(await outbox.sync(identity)).toMatchObject({ confirmed: 3, pending: 0, suspended: false });
  expect(server.answers).toEqual({
    [text.id]: note('Fechado'),
    [number.id]: count(13),
  });

  const { execution } = await outbox.readRunnerStructure(identity, id);
  expect(execution).toMatchObject({ status: 'EM_ANDAMENTO', _start2_state: 'SYNCED' });
  expect(execution.respostas).toMatchObject([note('Fechado'), count(13)]);
  expect(await outbox.listReadyExecutionIds(identity, [id, other], { [id]: 'EM_ANDAMENTO' })).toEqual([id]);
});

test('doesn’t prepare an offline start of an execution that the worker begins online meanwhile', async () => {
  // Changes the delivered execution while its questions are being fetched, so its status is no
  // longer the one seen when the preparation began.
  whilePreparing = () => Object.assign(find(id)?.structure.execution ?? {}, { status: 'EM_ANDAMENTO' });
  await expect(outbox.prepareStart2Execution(identity, id)).rejects.toThrow('OFFLINE_QUESTION_UNSUPPORTED');
  expect(await outbox.ownsStart2Execution(identity, id)).toBe(false);
});

test('shows an execution as started in the stored list once the server has its first answer', async () => {
  const items = [id, other].map((each) => ({ id: each, status: 'PENDENTE' }) as RoutineRow);
  const lists = new Map([['own', { kind: 'execucoes' as const, scope: 'PROPRIAS' as const, items }]]);
  await testPhone.transaction((vault) => writeRoutineUpdates(vault, identity, { lists }));
  await outbox.prepareStart2Execution(identity, id);
  await save(count(12));
  await outbox.sync(identity);
  const list = await testPhone.transaction((vault) =>
    readRoutineList(vault, identity, 'execucoes', 'PROPRIAS'),
  );
  // Only the first execution was prepared and synced, so the row of the other one must keep its
  // status.
  expect(list.items.map(({ status }) => status)).toEqual(['EM_ANDAMENTO', 'PENDENTE']);
});

test('sends the waiting answers before the phone’s copy of an execution is blocked', async () => {
  await outbox.prepareStart2Execution(identity, id);
  await save(count(12));
  await outbox.blockRunnerStructure(identity, id);
  // The test never calls sync, so the answer can only have arrived through the blocking itself.
  expect(server.answers).toEqual({ [number.id]: count(12) });
  await expect(save(count(13))).rejects.toThrow('START2_CONTEXT_BLOCKED');
});

test.each([
  ['conflict in', 409, 'OFFLINE_REVISION_CONFLICT'],
  ['planner has deleted', 404, 'EXECUTION_NOT_FOUND'],
])(
  'after a %s one execution, keeps its answers on the phone, and still sends the next one',
  async (...row) => {
    const [, status, code] = row;
    for (const each of [id, other]) {
      await outbox.prepareStart2Execution(identity, each);
      await save(count(12), each);
    }
    // Applies to one request, the start of the first execution. The start of the second one is
    // then taken, which gives one conflict and one confirmation.
    fate = refusal(status, code);
    expect(await outbox.sync(identity)).toMatchObject({ confirmed: 1, conflicts: 1, suspended: false });
    const { readinessError } = await outbox.readRunnerPresentation(identity, id);
    expect(readinessError).toMatchObject({ code: 'START2_CONFLICT' });
    // The refused answer must stay readable, as the phone has the only copy of it.
    expect((await outbox.readLocalExecutionView(identity, id)).answers).toMatchObject([count(12)]);
  },
);

test('repeats the start of an execution in the next sync if the server’s receipt was invalid', async () => {
  await outbox.prepareStart2Execution(identity, id);
  await save(count(12));
  // The server stores the answer, but the phone must not accept a start that is answered with 200.
  fate = { status: 200 };
  expect(await outbox.sync(identity)).toMatchObject({ suspendedReason: 'START2_RECEIPT_INVALID' });
  // No further answers are accepted while the start is in doubt. The next sync repeats the
  // operation and gets the stored reply with the normal status.
  await expect(save(note('Fechado'))).rejects.toThrow('START2_CONTEXT_BLOCKED');
  expect(await outbox.sync(identity)).toMatchObject({ confirmed: 1, suspended: false });
});

test('preparing an execution again for offline work keeps the answers already entered on the phone', async () => {
  // The identity, schema version 1 and the operations array make this the user's own queue. The
  // refusal is therefore due to the execution_id of the operation, not to
  // START2_LEGACY_SCOPE_MISMATCH.
  const queue = { ...identity, schemaVersion: 1, operations: [{ execution_id: id }] };
  await testPhone.records(id, (tx) => tx.put(OUTBOX_QUEUE_KEY, queue));
  await expect(outbox.prepareStart2Execution(identity, id)).rejects.toThrow(
    'START2_LEGACY_OPERATIONS_PRESENT',
  );
  await testPhone.records(id, async (tx) => tx.remove(OUTBOX_QUEUE_KEY));
  await outbox.prepareStart2Execution(identity, id);
  await save(count(12));
  // The plan is the same as before, so the stored records must be left as they are and not be
  // replaced by blank ones.
  await outbox.prepareStart2Execution(identity, id);
  expect((await outbox.readLocalExecutionView(identity, id)).answers).toMatchObject([count(12)]);
});
