/*
 * Prepares one execution on a test phone from a fake server that answers step by step: structure,
 * freezing, preflight and each question. `serveExecution` fills the shared `server` object, which
 * the preparation under test keeps using, so a test can change the responses between two calls of
 * `prepare`. The results are checked in the stored head and, for failures, in the text shown to
 * the worker.
 */
import { AxiosError } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { CodedError } from '../../../text/data/codedErrors';
import { ExecutionPreparation } from '../../localFirst/runner/preparation';
import type { ExecutionReading } from '../../localFirst/runner/reading';
import { buildDelivery, identity, sampleQuestions, shortForm, uuid } from '../../localFirst/testWork';
import { openTestPhone, refusal } from '../testPhone';
import { PreparationByQuestion, type PreparationServer } from './preparationByQuestion';
import {
  describeLocalFirstPreparationFailure,
  type LocalFirstPreparationFailure,
} from './preparationFailure';

const id = uuid(100);

let testPhone: Awaited<ReturnType<typeof openTestPhone>>;
let server: PreparationServer;
let preparation: PreparationByQuestion;

/** The server freezes the form only on request. */
async function serveExecution(epoch: number, alvo_id: string): Promise<void> {
  // A higher epoch with another `alvo_id` stands for an execution that a planner has moved.
  const delivery = { id, snapshot: shortForm, epoch, execution: { alvo_id } };
  const { structure, preparation: block, questions } = await buildDelivery(delivery);
  // Removes both members that mark a form as frozen, so the first structure makes the preparation
  // ask for freezing and fetch the structure again.
  const { formulario_snapshot: _, snapshot_criado_em: __, ...unfrozen } = structure.execution;
  let isFrozen = false;
  // Changes the existing object instead of replacing it, because `preparation` holds a reference
  // to it. A new object would leave the preparation with the old responses.
  Object.assign(server, {
    getStructure: async () => (isFrozen ? structure : { ...structure, execution: unfrozen }),
    freeze: async () => {
      isFrozen = true;
    },
    preflight: async () => block,
    prepareQuestion: async (_, questionId) => questions.find(({ question_id }) => question_id === questionId),
  } satisfies PreparationServer);
}

beforeEach(async () => {
  testPhone = await openTestPhone();
  server = {} as PreparationServer;
  await serveExecution(1, uuid(802));
  const findHead = () => testPhone.records(id, (tx) => tx.findExecutionHead());
  // Replaces the reading of the execution with a plain lookup of its head, so these tests cover
  // the preparation alone.
  const reading = { verify: findHead } as unknown as ExecutionReading;
  const copies = new ExecutionPreparation(testPhone.work, () => false);
  preparation = new PreparationByQuestion(testPhone.work, reading, copies, server);
});

test('an execution can be filled offline after the phone has prepared its form and each question', async () => {
  await preparation.prepare(identity, id);
  expect(await testPhone.records(id, (tx) => tx.readExecutionHead())).toMatchObject({
    state: 'EM_PREENCHIMENTO_LOCAL',
    question_ids: shortForm.secoes.flatMap(({ questions = [] }) => questions.map((question) => question.id)),
  });
});

test('an execution that a planner moves after its first answer is a conflict until it is moved back', async () => {
  await preparation.prepare(identity, id);
  const answer = { pergunta_id: sampleQuestions.text.id, valor_texto: 'Ana' };
  // The saved answer matters for the expected conflict: both later heads must still count it, so
  // neither the move nor the move back may discard it.
  await testPhone.work.getStoreAccess(identity).savingStore.save(id, answer, { trackActive: true });
  const readHead = () => testPhone.records(id, (tx) => tx.readExecutionHead());

  // The target changes from 802 to 803, so `prepare` rejects and the conflict stays in the head.
  await serveExecution(2, uuid(803));
  await expect(preparation.prepare(identity, id)).rejects.toThrow();
  expect(await readHead()).toMatchObject({ state: 'CONFLITO', answered: 1 });
  // The epoch goes on to 3 although the target is 802 again. The conflict therefore has to end
  // because the target matches, not because an old epoch returns.
  await serveExecution(3, uuid(802));
  await preparation.prepare(identity, id);
  expect(await readHead()).toMatchObject({ state: 'EM_PREENCHIMENTO_LOCAL', answered: 1 });
});

const failing = (failure: unknown) => vi.fn().mockRejectedValue(failure);

// Each row holds the case name, the server functions to replace, and the expected start of the
// message: the step, the code, and whether there was an HTTP response. In the first row, 1/2 means
// that the first of the form's two questions failed.
test.each<[string, Partial<PreparationServer>, string]>([
  [
    'the server refused a question',
    { prepareQuestion: failing(refusal(409, 'OFFLINE_EXECUTION_NOT_EDITABLE')) },
    'LOCAL-FIRST · preparação de pergunta 1/2 · OFFLINE_EXECUTION_NOT_EDITABLE (HTTP 409). ',
  ],
  [
    'a timeout',
    { freeze: failing(new AxiosError('timeout', 'ECONNABORTED')) },
    'LOCAL-FIRST · congelamento do formulário · NETWORK_ERROR (sem resposta HTTP). ',
  ],
  [
    'an unclassified error',
    { getStructure: failing(new CodedError('VALIDATION_ERROR')) },
    'LOCAL-FIRST · estrutura · UNCLASSIFIED_ERROR (falha local). ',
  ],
  [
    'a response for another form',
    { preflight: async () => ({ contract: 1, execution_id: id }) },
    'LOCAL-FIRST · preflight · LOCALFIRST_PREFLIGHT_MISMATCH (falha local). ',
  ],
])('the error message names the step at which the preparation failed: %s', async (_, faults, connection) => {
  // Overrides only the faulty function, so the steps before it succeed and the failure occurs at
  // the step named in the message.
  Object.assign(server, faults);
  const failure = await preparation
    .prepare(identity, id)
    .catch((thrown: LocalFirstPreparationFailure) => thrown);
  const text = describeLocalFirstPreparationFailure(failure as LocalFirstPreparationFailure);
  expect(text.startsWith(connection)).toBe(true);
  expect(text).toMatch(/ Dados locais preservados\.$/);
  // A failed first preparation leaves no head behind, even if it failed as late as the questions,
  // so the execution doesn't look ready to be filled.
  expect(await testPhone.records(id, (tx) => tx.findExecutionHead())).toBeNull();
});
