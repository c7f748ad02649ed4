/*
 * Runs the finish against a fake server and checks three things: whether the execution ended
 * there, what the worker was told (`told`), and whether the form was left (`left`). The cases
 * follow the course of a finish: unsaved answers and photos go first, the server's status is
 * looked up, and the request is sent. Each test breaks one of these steps, by a lost response, a
 * cut line, a refusal or another user's change.
 */
import { AxiosError } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { Gate } from '../../../../standins/backend/testing/gate';
import { stubBrowser } from '../../../client/testBrowser';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { choice, question, rule, section } from '../../../form/testForm';
import { EnrollmentError } from '../../../offline/vault/authorization/offlineGrantManager';
import { openExecutionRunner } from '../opened/openExecutionRunner';
import type { RunnerDeps } from '../opened/runnerDeps';
import { refusal, testRunner } from '../testRunner';

/**
 * Has a finish date although the execution is open for correction, so the worker must hear about
 * the correction and not about a finish.
 */
const SENT_BACK = { status: 'CORRECAO_SOLICITADA', finalizado_em: '2026-05-04' };

beforeEach(() => {
  stubBrowser();
  vi.stubGlobal('sessionStorage', { removeItem: () => {} });
});

test('treats an execution as finished if the server has finished it, but the response was lost', async () => {
  const { runner, server, type, told, left } = testRunner([section('s', [question('who')])]);
  type('who', 'Ana');
  // Saved while the connection still works, so that only the finish meets the broken one.
  await runner.saving.saveAnswer('who');
  server.connection = () => Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK));
  await runner.finishing.finishExecution();
  expect(told).toEqual([]);
  expect(left).toEqual([expect.stringMatching(/^\/execucoes\/execution\?/)]);
});

test('if a finish without response had succeeded, warns that a later final observation wasn’t saved', async () => {
  const { deps, opened, told, left } = testRunner([section('s', [question('who')])]);
  const lost = () => Promise.reject(new AxiosError('timeout', AxiosError.ETIMEDOUT));
  const finish = vi.fn(lost);
  // Counts the status lookups. The first finds the execution open, so the finish is sent and times
  // out. The second is lost as well, which leaves the result unknown. From the third on, the
  // execution is finished.
  let looks = 0;
  const structure = () => {
    looks += 1;
    const status = looks === 1 ? 'EM_ANDAMENTO' : 'FINALIZADA';
    return looks === 2 ? lost() : Promise.resolve({ ...opened, execution: { ...opened.execution, status } });
  };
  Object.assign(deps.server, { finish, structure });
  const { store, finishing } = openExecutionRunner(opened, deps);
  await finishing.finishExecution();
  store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  await finishing.finishExecution();
  // The first message reports the unknown result. The second attempt finds the execution finished
  // without the observation typed meanwhile, so it warns and stays on the form.
  expect([told, left]).toEqual([[expect.any(String), expect.stringContaining('sem a sua observação')], []]);

  // With the observation cleared there is nothing left to lose, so the third attempt leaves the
  // form. Over all three attempts `finish` was called once, as the later ones learn from the
  // lookup that it had worked.
  store.dispatch({ type: 'finalObservationTyped', text: '' });
  await finishing.finishExecution();
  expect([finish.mock.calls.length, told.length, left.length]).toEqual([1, 2, 1]);
});

test.each([
  ['accepts', null],
  ['refuses', refusal(422, 'REQUIRED_ANSWERS_MISSING')],
])(
  'keeps the form open if the worker stops waiting to finish an execution, even if the server %s that later',
  async (_, failure) => {
    const { deps, opened, told, left } = testRunner([section('s', [question('who')])]);
    // Holds the server's response back until the worker has returned to the form.
    const answer = new Gate();
    const finish = vi.fn(async () => {
      await answer.opened;
      if (failure) throw failure;
      return opened;
    });
    Object.assign(deps.server, { finish });
    const endedElsewhere = vi.fn();
    deps.cache.endedElsewhere = endedElsewhere;
    const { store, finishing } = openExecutionRunner(opened, deps);
    const finished = finishing.finishExecution();
    await vi.waitFor(() => expect(finish).toHaveBeenCalled());
    finishing.continueFillingForm();
    await finished;
    // The form is usable again while the request is still in flight.
    expect(store.getState()).toMatchObject({ action: null, busy: null });

    answer.open();
    // A late refusal gives one message, and a late success calls `endedElsewhere` once. Neither
    // may close the form that the worker is filling again.
    await vi.waitFor(() =>
      expect([told.length, endedElsewhere.mock.calls.length]).toEqual(failure ? [1, 0] : [0, 1]),
    );
    expect(left).toEqual([]);
  },
);

test('stops finishing the execution if the worker returns to the form while an answer is being saved', async () => {
  const { runner, server, type } = testRunner([section('s', [question('who')])]);
  type('who', 'Ana');
  // Never settles, so the finish hangs while it saves the answer. Only `continueFillingForm` can
  // end it.
  const asked = vi.fn(() => new Promise<void>(() => {}));
  server.connection = asked;
  const finished = runner.finishing.finishExecution();
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  runner.finishing.continueFillingForm();
  await finished;
  expect(runner.store.getState()).toMatchObject({ action: null, busy: null });
});

test('before finishing, saves the newest answer again if an older one has arrived late and replaced it', async () => {
  const { runner, server, deps } = testRunner([
    section('s', [question('when', { tipo_pergunta_codigo: 'HORA' })]),
  ]);
  const enter = (time: string) => {
    runner.store.dispatch({ type: 'draftEdited', questionId: 'when', changes: { time } });
    return runner.saving.saveAnswer('when');
  };
  const stored = () => server.answers.get('when')?.valor_hora;
  await enter('07:00');
  // Fails one request and then repairs itself, so 08:00 is the only answer whose saving fails for
  // the phone.
  server.connection = async () => {
    server.connection = async () => {};
    throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
  };
  // The request for 08:00, which the phone believes lost, reaches the server during the finish.
  // `splice(0)` empties the list, so it arrives only once and can't replace the answer that is
  // saved again.
  const arrivals = [{ pergunta_id: 'when', valor_hora: '08:00' }];
  deps.evidence.waitEvidence = async () => {
    for (const late of arrivals.splice(0)) await server.changeAnswer('', 'answer of when', late);
  };

  await expect(enter('08:00')).rejects.toThrow();
  await enter('09:00');
  // The newest answer is on the server before the finish starts. This shows that the late arrival
  // is what makes a second save necessary.
  expect(stored()).toBe('09:00');
  await runner.finishing.finishExecution();
  // If the finish trusted the earlier save, the execution would end with 08:00.
  expect([server.isFinished, stored()]).toEqual([true, '09:00']);
});

test('finishes an execution only after the answers in the phone’s outbox were sent', async () => {
  // Plays the phone's outbox. A save replaces the whole queue, which is enough for a form with one
  // question. `sync` leaves the queue as it is while the line is cut; later it sends the answers
  // and empties it.
  let queue: { question_id: string; state: string; payload: AnswerPayload }[] = [];
  let isLineCut = true;
  const outbox = {
    getPreparation: async () => ({ response_id: null }),
    getOperationsForExecution: async () => queue,
    async saveAnswerOffline(_: unknown, { payload }: { payload: AnswerPayload }) {
      const operation = { question_id: payload.pergunta_id, state: 'PENDING', payload };
      queue = [operation];
      return operation;
    },
    resetBackoff: async () => {},
    async sync() {
      if (isLineCut) return;
      for (const { payload } of queue) await server.addAnswer('', payload);
      queue = [];
    },
  };
  const deps = { identity: {}, outbox } as unknown as RunnerDeps;
  const { runner, server, type, told } = testRunner([section('s', [question('who')])], {}, deps);
  type('who', 'Ana');
  await runner.finishing.finishExecution();
  // The answer is still in the queue, so finishing now would end the execution without it.
  expect(server.isFinished).toBe(false);
  expect(told).toEqual([expect.stringContaining('salvas apenas no dispositivo')]);

  isLineCut = false;
  await runner.finishing.finishExecution();
  // The answer wasn't typed again, so it can only have come from the queue.
  expect(server.texts()).toEqual({ who: 'Ana' });
  expect(server.isFinished).toBe(true);
});

test('finishes a correction even if the server no longer allows the phone to work offline', async () => {
  // The phone can't open its vault because the server refuses it with a 403. The finish must still
  // go through, without a message to the worker.
  const openVault = () => Promise.reject(new EnrollmentError(refusal(403, 'PORTAL_ACCESS_DENIED')));
  const deps = { identity: {}, openVault } as unknown as RunnerDeps;
  const correction = { status: 'CORRECAO_SOLICITADA' } as const;
  const { runner, server, told } = testRunner([section('s', [question('who')])], correction, deps);
  await runner.finishing.finishExecution();
  expect([server.isFinished, told]).toEqual([true, []]);
});

test('before finishing, opens the locked vault to restore and send unsaved answers of an earlier visit', async () => {
  // Shared by `openVault` and `read`: reading the unsaved answers fails until the vault has been
  // opened.
  const phone = { isLocked: true };
  const typed = { ...emptyAnswerDraft(), text: 'Ana' };
  const deps = {
    identity: {},
    openVault: async () => void Object.assign(phone, { isLocked: false }),
    outbox: {
      resetBackoff: async () => {},
      sync: async () => {},
      getOperationsForExecution: async () => [],
      getPreparation: async () => null,
    },
    recoveryStore: {
      async read() {
        if (phone.isLocked) throw new Error('OFFLINE_SCOPE_LOCKED');
        return [{ entries: { who: { typed, builtOn: [''] } }, signatures: {} }];
      },
      forget: async () => {},
    },
  };
  const { runner, server } = testRunner([section('s', [question('who')])], {}, deps as never);
  runner.store.dispatch({ type: 'operationsRead', operations: [] });
  await runner.finishing.finishExecution();
  // Nobody typed in this visit, so `Ana` on the server proves that the finish opened the vault,
  // read the answers again and sent them before it ended the execution.
  expect([server.isFinished, server.texts()]).toEqual([true, { who: 'Ana' }]);
});

// The last column is a part of the expected message. The conflict leads the worker to the browser,
// while the refused answer is named by its question together with the stored error text.
test.each([
  ['a conflicting answer in the outbox', { state: 'CONFLICT' }, 'pelo navegador'],
  ['a refused answer', { state: 'PENDING', last_error_message: 'Escolha outra.' }, '“who”: Escolha outra.'],
])('refuses to finish because of %s, and tells the worker what to do', async (_, operation, way) => {
  const refused = { question_id: 'who', payload: {}, ...operation };
  const outbox = {
    getOperationsForExecution: async () => [refused],
    resetBackoff: async () => {},
    // Sends nothing, so the refused answer is still in the outbox when the finish checks it.
    sync: async () => {},
  };
  const deps = { identity: {}, outbox } as unknown as RunnerDeps;
  const { runner, server, told } = testRunner([section('s', [question('who')])], {}, deps);
  await runner.finishing.finishExecution();
  expect(server.isFinished).toBe(false);
  expect(told).toEqual([expect.stringContaining(way)]);
});

test('finishes an execution despite a refused answer if its question has been hidden since', async () => {
  // Both the answer in the outbox and the photo in the queue belong to `customers`, so hiding that
  // one question must release both.
  const held = { question_id: 'customers', payload: {}, state: 'CONFLICT', last_error_message: 'Outra.' };
  const outbox = {
    getOperationsForExecution: async () => [held],
    resetBackoff: async () => {},
    sync: async () => {},
    dropReplacedAnswers: vi.fn(async () => {}),
  };
  // Answering `closed` with `yes` hides `customers`.
  const hides = choice('closed', [rule('OCULTAR_PERGUNTA', 'customers')]);
  const sections = [section('s', [hides, question('customers')])];
  const { runner, server, told, queue } = testRunner(sections, {}, { identity: {}, outbox } as never);
  queue.set('photo', { key: 'photo', question: 'customers', refused: { times: 1 } } as never);
  await runner.finishing.finishExecution();
  // While `customers` is visible, its refused answer blocks the finish, and the message names the
  // question.
  expect([server.isFinished, told]).toEqual([false, [expect.stringContaining('“customers”')]]);

  runner.store.dispatch({ type: 'draftEdited', questionId: 'closed', changes: { optionId: 'yes' } });
  Object.assign(outbox, { getPreparation: async () => null });
  await runner.finishing.finishExecution();
  // The number of messages is still 1, so the second attempt succeeded without another complaint.
  expect([server.isFinished, told.length]).toEqual([true, 1]);
  // the answer is dropped, as the server would refuse it after the finish
  expect(outbox.dropReplacedAnswers).toHaveBeenLastCalledWith({}, 'execution', 'customers');
  // The photo may leave the queue only after the finish has returned, hence the wait.
  await vi.waitFor(() => expect(queue.size).toBe(0));
});

test('finishes an execution despite an unstored photo if its question was removed from the form', async () => {
  const [who, stall] = [question('who'), question('stall', { tipo_pergunta_codigo: 'FOTO' })];
  const { runner, server, told, opened } = testRunner([section('s', [who, stall])]);
  // The phone can't store the photo, so it exists only in the open form and would be lost by a
  // finish.
  runner.deps.evidence.enqueueEvidence = () => Promise.reject(new Error('QuotaExceededError'));
  const files = [{ id: 'photo', kind: 'FOTO' as const, file: new File(['stall'], 'stall.png') }];
  runner.store.dispatch({ type: 'filesPicked', questionId: 'stall', files });
  await runner.finishing.finishExecution();
  expect([server.isFinished, told.at(-1)]).toEqual([false, expect.stringContaining('ainda não guardadas')]);

  const { execution } = opened;
  // The form arrives again without `stall`. Its photo no longer belongs to a question, so it
  // mustn't block the finish any more.
  runner.store.dispatch({
    type: 'executionRead',
    execution: { ...execution },
    sections: [section('s', [who])],
  });
  await runner.finishing.finishExecution();
  expect(server.isFinished).toBe(true);
});

/**
 * The observation differs from the one typed in the test, so the worker must be told that the
 * execution ended without theirs.
 */
const FINISHED = { status: 'FINALIZADA', observacao_final: 'Dela' };

// `isCut` says whether the line is down at first, and `truth` is a part of the expected message.
// `requests` is the number of finish requests expected, 0 unless given.
test.each([
  ['was cancelled while the phone was offline', true, { status: 'CANCELADA' }, 'cancelada'],
  ['was finished and sent back while the phone was offline', true, SENT_BACK, 'uma correção'],
  ['was sent back after the form was opened', false, SENT_BACK, 'uma correção'],
  ['was already finished by another user', false, FINISHED, 'sem a sua'],
  ['is finished by another user at the same time', false, FINISHED, 'sem a sua', 1],
])('doesn’t finish an execution that %s, but says why', async (_, isCut, changes, truth, requests = 0) => {
  const line = { isCut, changed: () => {} };
  const { deps, opened, told, left } = testRunner([section('s', [question('who')])], {}, {
    isOffline: () => line.isCut,
    onConnectionChange(listener: () => void) {
      line.changed = listener;
      return () => {};
    },
  } as never);
  const finish = vi.fn(() => Promise.reject(refusal(409, 'EXECUTION_NOT_OPEN')));
  const structure = async () => {
    // Decides when the server shows the change. With `requests` at 0 the first lookup already
    // does, so no finish is sent. With 1 the execution looks open until `finish` has been called
    // and refused, and only the lookup after that reveals the reason.
    const isOver = finish.mock.calls.length === requests;
    return { ...opened, execution: { ...opened.execution, ...(isOver && changes) } };
  };
  Object.assign(deps.server, { finish, structure });
  const runner = openExecutionRunner(opened, deps);
  runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  const finished = runner.finishing.finishExecution();
  // With the line cut, this waits until the finish is held up by the connection. Otherwise
  // `awaitsConnection` is expected to be false.
  await vi.waitFor(() => expect(runner.store.getState().awaitsConnection).toBe(isCut));
  line.isCut = false;
  // Tells the runner that the line is back, so that the waiting finish goes on.
  line.changed();
  await finished;
  // Exactly one message and no change of page, so the observation that the worker typed stays in
  // front of them.
  expect([told, left]).toEqual([[expect.stringContaining(truth)], []]);
  expect(finish).toHaveBeenCalledTimes(requests);
});
