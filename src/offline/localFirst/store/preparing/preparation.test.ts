/*
 * Follows a downloaded execution onto the phone: `buildDelivery` makes the download, `plan` checks
 * it against its form, and the store turns the plan into records. Later tests fill, remove or
 * resume that copy, or compare it with a newer download. They share `worker`, opened anew before
 * each test, and mostly one execution, `id`. `worker.records` runs a function in a transaction, to
 * plant or read records directly. The rules tested are that work already begun isn't overwritten
 * or removed, and that a refused preparation leaves nothing half stored.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { beforeEach, expect, test } from 'vitest';
import type { ExecutionAnswer } from '../../../../form/records/executionRecords';
import { section } from '../../../../form/testForm';
import { OUTBOX_QUEUE_KEY } from '../../../outbox/outboxRecords';
import type { HeadRecord } from '../../records/head';
import type { DownloadedExecution } from '../../runner/preparation';
import {
  bindingOf,
  buildDelivery,
  createUnlock,
  formOf,
  identity,
  openPhone,
  sampleQuestions,
  shortForm,
  type TestDelivery,
  uuid,
} from '../../testWork';
import type { StoreTransaction } from '../transaction';
import { planExecutionPreparation } from './preparationPlan';

const id = uuid(100);

let worker: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  worker = await openPhone();
});

/**
 * Derives the binding from the delivered form itself, so that a case with its own form still has a
 * matching digest and reaches the check that it is about.
 */
async function plan(delivered: DownloadedExecution) {
  const { execution } = delivered.structure;
  const binding = await bindingOf(execution.id, execution.formulario_snapshot ?? {});
  return planExecutionPreparation({ ...identity, ...binding }, delivered);
}

/**
 * `delivery` is spread last, so that a case can replace the short form.
 */
async function prepare(options?: { replace: boolean }, delivery?: Parameters<typeof buildDelivery>[0]) {
  const planned = await plan(await buildDelivery({ snapshot: shortForm, ...delivery }));
  await worker.store.prepare(id, planned, options);
}

/**
 * Gives null if the phone has no copy, so that tests can also check that nothing was stored.
 */
const headNow = () => worker.records(id, (tx) => tx.findExecutionHead());

/** Changes the head as if the worker had filled the execution. */
const change = (changes: Partial<HeadRecord>) =>
  worker.records(id, async (tx) => tx.put(tx.keys.head, { ...(await tx.readExecutionHead()), ...changes }));

/**
 * The cast allows an answer without its other fields; these cases need only the id of the
 * question.
 */
const answerTo = (pergunta_id: string) => ({ pergunta_id }) as ExecutionAnswer;
/**
 * An answer normally rules out an offline preparation, but one to an inactive question doesn't.
 */
const retired = { ...sampleQuestions.date, ativa: false };
const withRetired = formOf(sampleQuestions.text, retired);

test.each<[string, Parameters<typeof buildDelivery>[0], string | null]>([
  ['with a question of each type', {}, null],
  ['with the smallest receipt', { preparation: { receipt_budget: budget(1) } }, null],
  [
    'whose receipt would be too large',
    { preparation: { receipt_budget: budget(131_073) } },
    'START2_PREPARATION_INVALID',
  ],
  ['that has started', { execution: { status: 'EM_ANDAMENTO' } }, 'START2_PREPARATION_INVALID'],
  ['of a process', { execution: { processo_id: uuid(7) } }, 'START2_PREPARATION_INVALID'],
  ['of another Portal', { execution: { empresa_id: uuid(7) } }, 'START2_PREPARATION_INVALID'],
  [
    'with an answer',
    { execution: { respostas: [answerTo(sampleQuestions.text.id)] } },
    'START2_PREPARATION_INVALID',
  ],
  [
    'with an answer to an inactive question',
    { snapshot: withRetired, execution: { respostas: [answerTo(retired.id)] } },
    null,
  ],
  ['of another form', { execution: { formulario_id: uuid(7) } }, 'START2_SNAPSHOT_MISMATCH'],
  [
    'with a question that has no options',
    { snapshot: formOf({ ...sampleQuestions.choice, options: [] }) },
    'START2_FORM_UNSUPPORTED',
  ],
  [
    'with a question twice',
    { snapshot: formOf(sampleQuestions.text, sampleQuestions.text) },
    'START2_PREPARATION_INCOMPLETE',
  ],
])('the offline preparation of an execution %s gives the error $2', async (_, delivery, code) => {
  // The promise isn't awaited here, so that the next lines can check either its error or its
  // result. A null code means that the plan is accepted.
  const planned = plan(await buildDelivery(delivery));
  if (code) await expect(planned).rejects.toThrow(code);
  else await expect(planned).resolves.toMatchObject({ plan: { base_revision: 'b'.repeat(64) } });
});

/**
 * A function declaration, because the table above calls it before this line is reached. The case
 * with 131,073 bytes is one above the limit of 131,072 and is refused; the one with 1 byte is
 * accepted.
 */
function budget(upper_bound_bytes: number) {
  return { estimator_version: 1 as const, limit_bytes: 131_072, upper_bound_bytes };
}

test.each<[string, (delivered: TestDelivery) => void, string]>([
  ['a missing preparation', ({ questions }) => questions.pop(), 'START2_PREPARATION_INCOMPLETE'],
  [
    'two preparations for one question',
    ({ questions }) => questions.splice(1, 1, ...questions.slice(0, 1)),
    'START2_PREPARATION_INVALID',
  ],
  [
    'two revisions',
    ({ questions }) => Object.assign(questions[1] ?? {}, { base_revision: 'c'.repeat(64) }),
    'START2_PREPARATION_INVALID',
  ],
  [
    'another form in the context',
    ({ preparation }) => Object.assign(preparation.preparation_context, { snapshot_digest: '0'.repeat(64) }),
    'LOCALFIRST_PREPARATION_INVALIDATED',
  ],
  [
    'an unknown field in the context',
    ({ preparation }) => Object.assign(preparation.preparation_context, { extra: 1 }),
    'LOCALFIRST_PREPARATION_INVALIDATED',
  ],
  [
    'a required question that is optional in the form',
    ({ structure }) => {
      // Only the structure changes: here the number question is required, while the form in the
      // snapshot still has it as optional.
      structure.sections = [
        section(uuid(800), [sampleQuestions.text, { ...sampleQuestions.number, obrigatoria: true }]),
      ];
    },
    'LOCALFIRST_STRUCTURE_INVALID',
  ],
])('refuses a downloaded execution with inconsistent data: %s', async (_, spoil, code) => {
  // The delivery is complete at first and then changed in place, so that each case has a single
  // inconsistency. For example, the `splice` overwrites the second preparation with the first, so
  // their number stays right and only the duplicate can be the reason for the refusal.
  const delivered = await buildDelivery({ snapshot: shortForm });
  spoil(delivered);
  await expect(plan(delivered)).rejects.toThrow(code);
});

test('reports a form with an unknown location mode as unsupported, not as damaged', async () => {
  // The cast gets a mode that the type doesn't allow past the type check.
  const formulario = { ...shortForm.formulario, geolocalizacao_modo: 'SEMPRE' as 'NAO_EXIGE' };
  const delivered = await buildDelivery({ snapshot: { ...shortForm, formulario } });
  await expect(plan(delivered)).rejects.toThrow('LOCALFIRST_GEO_UNSUPPORTED');
});

test('replaces the phone’s copy of an execution only if the worker hasn’t started it', async () => {
  await prepare();
  const first = await headNow();
  expect(first).toMatchObject({ state: 'EM_PREENCHIMENTO_LOCAL', started: false, answered: 0, required: 1 });
  // Without `replace`, even an untouched copy is refused, and its head stays the same.
  await expect(prepare()).rejects.toThrow('LOCALFIRST_ALREADY_PREPARED');
  expect(await headNow()).toEqual(first);

  // an empty record remains after a photo was taken and removed
  const noPhotos = (tx: StoreTransaction) =>
    tx.readExecutionHead().then((head) => tx.readPendingCaptures(head));
  // Writing back what was read stores an empty record that belongs to the first preparation.
  await worker.records(id, async (tx) => tx.put(tx.keys.mediaPending, await noPhotos(tx)));
  await prepare({ replace: true });
  // Reads with the new head. The old record would be invalid for it, so this also shows that the
  // replacement removed it.
  expect(await worker.records(id, noPhotos)).toMatchObject({ items: [] });
  const second = await headNow();
  expect(second?.generation).not.toBe(first?.generation);
  await change({ started: true });
  await expect(prepare({ replace: true })).rejects.toThrow('WORK_PACKAGE_LOCAL_CONFLICT');
  // The refused replacement has changed nothing: the generation is still the second one.
  expect(await headNow()).toEqual({ ...second, started: true });
});

test('stores none of the downloaded executions if one of them can’t be stored', async () => {
  // A packet without a head makes the preparation of this execution fail, while the other two
  // could be stored.
  await worker.records(id, async (tx) => tx.put(tx.keys.packet, {}));
  const ids = [id, uuid(101), uuid(102)];
  const planned = await Promise.all(
    ids.map(async (each) => plan(await buildDelivery({ id: each, snapshot: shortForm }))),
  );
  // the other executions are still being read when the first one fails, and must not write anything afterwards
  let reads = 0;
  // Each read waits a millisecond longer than the one before, so the three preparations, which run
  // side by side, don't end together.
  worker.phone.beforeResult = () => {
    reads += 1;
    return pause(reads);
  };
  await expect(worker.store.prepareExecutions(id, planned)).rejects.toThrow('LOCALFIRST_INCOMPLETE_STORAGE');
  worker.phone.beforeResult = () => {};
  expect(await worker.store.filterExecutionsOnPhone(id, ids)).toEqual([]);
  // The same plans succeed without the first one, so the failed attempt left no records that block
  // them.
  await worker.store.prepareExecutions(id, planned.slice(1));
  expect(await worker.store.filterExecutionsOnPhone(id, ids)).toEqual(ids.slice(1));
});

test('refuses to prepare an execution for offline work if the user may not finish it', async () => {
  // Opens the same phone for a user without the permission to finish. The plan itself is valid,
  // and `prepare` checks the permission before anything else.
  const beginner = await openPhone(worker.phone, createUnlock(['EXECUCOES_INICIAR', 'EXECUCOES_RESPONDER']));
  const planned = await plan(await buildDelivery({ snapshot: shortForm }));
  await expect(beginner.store.prepare(id, planned)).rejects.toThrow('LOCALFIRST_FINISH_DENIED');
});

/**
 * The identity fields are needed because the queue is read for the user of the binding; the
 * operation names the execution to be prepared.
 */
const ownQueue = { ...identity, operations: [{ execution_id: id }] };

// Each record is enough to refuse the preparation. The first three are found by
// `assertExecutionNotInOtherStores`, the packet by `assertExecutionNotOnPhone`.
test.each<[string, (tx: StoreTransaction) => unknown, string]>([
  ['unsent answers', (tx) => tx.put(OUTBOX_QUEUE_KEY, ownQueue), 'LOCALFIRST_LEGACY_OUTBOX_PRESENT'],
  ['an earlier start', (tx) => tx.put(tx.keys.start2Context, {}), 'LOCALFIRST_LEGACY_START2_PRESENT'],
  ['a discarded copy', (tx) => tx.put(tx.keys.discard, {}), 'LOCALFIRST_DISCARDED'],
  ['parts of a package', (tx) => tx.put(tx.keys.packet, {}), 'LOCALFIRST_INCOMPLETE_STORAGE'],
])('refuses to prepare an execution if the phone still has old data: %s', async (_, leave, code) => {
  await worker.records(id, async (tx) => leave(tx));
  await expect(prepare()).rejects.toThrow(code);
  expect(await headNow()).toBeNull();
});

test('removes the phone’s copy of an execution only if the worker hasn’t started it', async () => {
  const { store } = worker;
  // True although the phone has no copy yet: the result says that nothing stands in the way, not
  // that something was deleted.
  expect(await store.retirePristine(id)).toBe(true);
  await prepare();
  await change({ started: true });
  expect(await store.retirePristine(id)).toBe(false);
  await change({ started: false });
  expect(await store.retirePristine(id)).toBe(true);
  expect(await headNow()).toBeNull();
  // a screen that was opened before may still read the execution
  expect(await store.read(id)).toBeNull();
  expect(await store.readPendingMedia(id)).toMatchObject({ items: [] });
  // Must not throw: the removal may leave neither a discard mark nor parts of the copy, as either
  // would block a new preparation.
  await prepare();
});

// The other revision rules out the copy because this phone has stored no draft; with one, a
// changed `base_revision` alone wouldn't.
test.each<[string, boolean, Parameters<typeof buildDelivery>[0]]>([
  ['no changes', true, {}],
  ['a newer assignment', false, { epoch: 2 }],
  ['another target', false, { execution: { alvo_id: uuid(7) } }],
  ['another revision', false, { preparation: { base_revision: 'c'.repeat(64) } }],
])('keeps the phone’s copy of an execution after a download with %s: %s', async (_, expected, delivery) => {
  await prepare();
  const { structure, preparation } = await buildDelivery({ snapshot: shortForm, ...delivery });
  expect(await worker.store.canReusePreparation(id, structure, preparation)).toBe(expected);
});

// A newer epoch is enough to refuse the copy in `canReusePreparation`, but not here: resuming
// compares both executions under the delivered context. So epoch 3 passes in the first case, and
// the target or the revision decides the others.
test.each<[string, string, Parameters<typeof buildDelivery>[0]]>([
  ['unchanged', 'EM_PREENCHIMENTO_LOCAL', { epoch: 3 }],
  ['for another target', 'CONFLITO', { epoch: 2, execution: { alvo_id: uuid(7) } }],
  ['with answers of another user', 'CONFLITO', { epoch: 3, preparation: { base_revision: 'c'.repeat(64) } }],
])('a half-filled execution that is assigned again %s gets the state %s', async (_, state, delivery) => {
  const { store } = worker;
  await prepare();
  // The answer is needed, as an untouched execution isn't resumed. It must also survive, so
  // `answered` stays 1 whatever the state.
  await store.save(id, { pergunta_id: sampleQuestions.text.id, valor_texto: 'Vazamento' });
  await store.markPackageConflict(id, 'WORK_PACKAGE_ASSIGNMENT_REMOVED');
  const { structure, preparation } = await buildDelivery({ snapshot: shortForm, ...delivery });
  const isResumed = await store.resumeExecutionRestoredByPlanner(id, structure, preparation);
  expect([isResumed, await headNow()]).toMatchObject([state !== 'CONFLITO', { state, answered: 1 }]);
  // Resuming also stores the delivered context and clears the conflict; otherwise this call would
  // return false or throw.
  if (isResumed) expect(await store.canReusePreparation(id, structure, preparation)).toBe(true);
});

test('a user who may only view executions sees their progress, but can’t change them', async () => {
  await prepare();
  const viewer = await openPhone(
    worker.phone,
    createUnlock(['ATIVIDADES_VISUALIZAR', 'EXECUCOES_VISUALIZAR']),
  );
  // The second id isn't on the phone and is left out of the result, instead of being reported with
  // zeros.
  expect(await viewer.store.batchProgress(id, [id, uuid(7)])).toEqual({
    [id]: expect.objectContaining({ total: 2, answered: 0, started: false }),
  });
  await expect(viewer.store.saveFinalObservation(id, 'ok')).rejects.toThrow('START2_PERMISSION_DENIED');
});
