import { AxiosError } from 'axios';
import { expect, test, vi } from 'vitest';
import { assertOfflineAnswerPayload } from '../../../form/answerChecks';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import type { EvidenceRemoval } from '../../../offline/evidence/removalRecords';
import { saveAllUnsavedEntries } from '../finishing/saveAllUnsavedEntries';
import type { RunnerDeps } from '../opened/runnerDeps';
import { getSaveProgress } from '../state/runnerFacts';
import { testRunner } from '../testRunner';

const pad = question('manager', { tipo_pergunta_codigo: 'ASSINATURA' });
const form = [section('s', [pad])];
const drawn = (name: string) => new File([name], 'assinatura.png', { type: 'image/png' });

test('a signature can be cleared as soon as it waits for a connection', async () => {
  const { runner, queue } = testRunner(form, {}, { isOffline: () => true });
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect(queue.size).toBe(1);
  expect(await runner.signatures.clearSignature(pad)).toBe(true);
  expect(queue.size).toBe(0);
});

test('on a dead line a signature waits, keeps nobody here, and is not overtaken by the next stroke', async () => {
  const { runner, server, queue } = testRunner(form);
  server.connection = () => Promise.reject(new AxiosError('Network Error'));
  await runner.signatures.saveSignature(pad, drawn('M.'));
  await saveAllUnsavedEntries(runner, form);

  server.connection = async () => {};
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect([queue.size, server.signatures.size]).toEqual([2, 0]);
});

test('a remark beside a signature that has to wait is sent again by itself', async () => {
  const remarked = { ...pad, permite_observacao: true };
  const { runner, server, queue } = testRunner([section('s', [remarked])]);
  const { store } = runner;
  server.connection = () => Promise.reject(new AxiosError('Network Error'));
  store.dispatch({ type: 'draftEdited', questionId: pad.id, changes: { observation: 'Com pressa' } });
  await runner.signatures.saveSignature(remarked, drawn('M. Souza'));
  expect([...queue.values()]).toMatchObject([{ answer: { observacao: null } }]);
  expect([...store.getState().saves.failures.keys()]).toEqual([pad.id]);
});

test.each([
  { permite_observacao: true, goes: 'follows its remark, which waits there', waiting: 1, stored: 0 },
  { permite_observacao: false, goes: 'goes to the server at once', waiting: 0, stored: 1 },
])('on the phone, a signature $goes', async ({ permite_observacao, waiting, stored }) => {
  const asked = { ...pad, permite_observacao };
  const outbox = {
    getOperationsForExecution: async () => [],
    getPreparation: async () => ({ response_id: null }),
    async saveAnswerOffline(_: unknown, { payload }: { payload: AnswerPayload }) {
      assertOfflineAnswerPayload(asked, payload);
      return { payload, response_id: null, state: 'PENDING' };
    },
    sync: () => new Promise(() => {}),
  };
  const deps = { identity: {}, outbox } as unknown as RunnerDeps;
  const { runner, server, queue, told } = testRunner([section('s', [asked])], {}, deps);
  await runner.signatures.saveSignature(asked, drawn('M. Souza'));
  expect([queue.size, server.signatures.size, told]).toEqual([waiting, stored, []]);
});

test('a stroke that could not be stored is forgiven once the next one has brought the whole signature', async () => {
  const { runner, server, told } = testRunner(form);
  let refuse = (_: Error) => {};
  server.connection = vi
    .fn(async () => {})
    .mockImplementationOnce(() => new Promise((_, reject) => (refuse = reject)));
  const first = runner.signatures.saveSignature(pad, drawn('M.'));
  await vi.waitFor(() => expect(server.connection).toHaveBeenCalled());
  const second = runner.signatures.saveSignature(pad, drawn('M. Souza'));
  refuse(new Error('busy'));
  await Promise.all([first, second]);
  expect([...server.signatures.values()]).toEqual(['M. Souza']);
  expect([told, getSaveProgress(runner.store.getState())]).toEqual([[], 'saved']);
});

test('whoever leaves while a signature is being sent waits for it, and sends it no second time', async () => {
  const { runner, server } = testRunner(form);
  let respond = () => {};
  const line = vi
    .fn(async () => {})
    .mockImplementationOnce(() => new Promise<void>((resolve) => (respond = resolve)));
  server.connection = line;
  void runner.signatures.saveSignature(pad, drawn('M. Souza'));
  await vi.waitFor(() => expect(line).toHaveBeenCalled());
  const left = saveAllUnsavedEntries(runner, form);
  respond();
  await left;
  expect([...server.signatures.values()]).toEqual(['M. Souza']);
  // one request for the answer, and one for its signature
  expect(line).toHaveBeenCalledTimes(2);
});

test('a signature waits behind one that was cleared while it was being sent', async () => {
  const { runner, server, queue } = testRunner(form);
  const removal = { evidence: { question: pad.id } } as EvidenceRemoval;
  runner.deps.evidence.executionRemovals = async () => [removal];
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect([queue.size, server.signatures.size]).toEqual([1, 0]);
});

test('that a signature was cleared while it was being sent outlives the app', async () => {
  const { runner, server } = testRunner(form);
  let respond = () => {};
  runner.deps.server.uploadSignature = () => new Promise((resolve) => (respond = resolve));
  const remembered: string[][] = [];
  runner.deps.evidence.removeSentSignature = async (...place) => void remembered.push(place);
  const kept = runner.signatures.saveSignature(pad, drawn('M.'));
  await vi.waitFor(() => expect(server.answers.size).toBe(1));
  await new Promise((resolve) => setTimeout(resolve));
  const cleared = runner.signatures.clearSignature(pad);
  expect(remembered).toEqual([['execution', 'manager', 'answer of manager']]);
  respond();
  await Promise.all([kept, cleared]);
});

test('a signature whose response was lost joins the queue as one that the server may have', async () => {
  const { runner, queue } = testRunner(form);
  runner.deps.server.uploadSignature = () => Promise.reject(new AxiosError('Network Error'));
  await runner.signatures.saveSignature(pad, drawn('M. Souza'));
  expect([...queue.values()]).toMatchObject([{ attempts: 1, resposta_id: 'answer of manager' }]);
});
