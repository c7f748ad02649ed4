/*
 * Runs the phone's reconciliation, from the send queue to the accepted answers, against a small
 * server made of the functions below. `stored` holds that server's answers: the setup turns them
 * into the baseline, and a test then fills the execution on the phone and replaces `stored` to
 * cause a conflict. The package itself is always refused, so a sync has to go through `analyze`
 * and `apply`. These share `baseline` and `plan`, so an execution must be prepared before it is
 * analysed, and analysed before a plan is applied.
 */
import { beforeEach, expect, test } from 'vitest';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { AnswerCell } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { readAcceptedReconciliation } from '../../localFirst/earlierBuilds/acceptedReconciliation';
import { buildDelivery, identity, sampleQuestions, shortForm, uuid } from '../../localFirst/testWork';
import { answerPayloadToCell } from '../../localFirst/values/cells';
import { applyIntentToCell } from '../../localFirst/values/intents';
import { PackageQueue } from '../packageUpload/packageQueue';
import { fillAndFinish, openTestPhone, refusal } from '../testPhone';
import { BaselinePreparation } from './baselines';
import { QueueReconciliation } from './queueReconciliation';
import { Reconciliation } from './reconciliation';
import type { ReconciliationBaseline } from './records/baseline';
import { buildReconciledAnswers, classifyAnswerChange, type ReconciliationPlan } from './records/plan';
import type { AnalysisRequest, ApplyRequest } from './records/receipt';

const id = uuid(100);
const { text, number } = sampleQuestions;
const questions = [text, number];
/**
 * Two kinds of payload for two different questions, so a test can choose whether the phone and the
 * server change the same one.
 */
const note = (valor_texto: string) => ({ pergunta_id: text.id, valor_texto });
const count = (valor_numero: number) => ({ pergunta_id: number.id, valor_numero });

let testPhone: Awaited<ReturnType<typeof openTestPhone>>;
let reconciliation: Reconciliation;
let queue: PackageQueue;
/** The server's answers to the execution. */
let stored: AnswerPayload[];
/**
 * Set when the phone requests it, and read by `analyze` as the common origin of both sides'
 * changes.
 */
let baseline: ReconciliationBaseline;
/**
 * The last plan sent to the phone. `apply` builds its receipt from it, as the server would from
 * its own record.
 */
let plan: ReconciliationPlan;
/**
 * Includes requests whose response is lost, so a repeated one can be compared with the first.
 */
let applied: ApplyRequest[];
/**
 * Works once: `apply` resets it when it throws, so the next attempt is answered.
 */
let isResponseLost: boolean;
/** Overrides members of the next plan. */
let distortion: Partial<ReconciliationPlan>;

/**
 * Reads `stored` at the time of the call. The baseline therefore keeps the earlier answers, while
 * a later plan sees the new ones.
 */
const cellOf = (question: (typeof questions)[number]): AnswerCell =>
  answerPayloadToCell(question, stored.find(({ pergunta_id }) => pergunta_id === question.id) ?? null);

/** Prepares the execution with one answer that the server already has. */
beforeEach(async () => {
  testPhone = await openTestPhone();
  stored = [note('Aberto')];
  applied = [];
  isResponseLost = false;
  distortion = {};
  const { structure, preparation } = await buildDelivery({ id, snapshot: shortForm });
  const freeze = async () => {};
  const getStructure = async () => structure;
  reconciliation = new Reconciliation(testPhone.work, {
    analyzeReconciliation: async (_, request) => analyze(request as AnalysisRequest),
    applyReconciliation: async (_, request) => apply(request as ApplyRequest),
    readReceipt: async () => null,
  });
  const automatic = new QueueReconciliation(reconciliation, () => testPhone.connection.isUp);
  // This code is one of those that `QueueReconciliation` reconciles, so each refusal leads there
  // instead of ending the sync.
  const sendPackage = async () => {
    throw refusal(409, 'LOCALFIRST_REVISION_CONFLICT');
  };
  queue = new PackageQueue(testPhone.work, { sendPackage }, automatic);
  const prepareReconciliation = async (_: string, request: object) => {
    // The binding is taken from the phone's own records, because the baseline is verified against
    // it.
    const place = await testPhone.records(id, async (tx) => tx.binding);
    const unsigned = {
      kind: 'tovalin.mobile.reconciliation-baseline',
      version: 1,
      baseline_id: uuid(600),
      preparation_id: (request as { preparation_id: string }).preparation_id,
      binding: { ...place, snapshotDigest: preparation.snapshot_digest },
      preparation_context: preparation.preparation_context,
      base_revision: 'b'.repeat(64),
      snapshot: shortForm,
      cells: questions.map((question) => ({
        question_id: question.id,
        response_id: null,
        question_revision: 'c'.repeat(64),
        cell: cellOf(question),
      })),
      issued_at: '2026-03-02T08:00:00.000Z',
      expires_at: '2999-03-02T08:00:00.000Z',
    } as const;
    // The digest covers everything except itself, so it is added last.
    baseline = { ...unsigned, baseline_digest: await digestCanonicalJson(unsigned) };
    return baseline;
  };
  // Runs while the server has only `Aberto`. This becomes the base of the text question, and the
  // number question starts out empty.
  await new BaselinePreparation(testPhone.work, { getStructure, freeze, prepareReconciliation }).prepare(
    identity,
    id,
  );
});

async function analyze({ original_package, intents }: AnalysisRequest): Promise<ReconciliationPlan> {
  const rows = questions.map((question, index) => {
    // The cells of the baseline were built from the same `questions` array, so the index finds the
    // right one.
    const base = baseline.cells[index]?.cell as AnswerCell;
    const intent = intents.find(({ question_id }) => question_id === question.id)?.intent;
    // The local answer is rebuilt from the base and the phone's intent, so the three cells can be
    // classified against each other. With base `Aberto`, local `Fechado` and server `Reaberto`,
    // the row is divergent.
    const cells = { base, server: cellOf(question), local: applyIntentToCell(question, base, intent) };
    return {
      question_id: question.id,
      response_id: null,
      classification: classifyAnswerChange(cells),
      ...cells,
    };
  });
  // `distortion` comes last and so overrides the correct members before the digest is computed. A
  // plan with a false `divergent_count` still has a matching digest and must be rejected for its
  // content.
  const unsigned: Omit<ReconciliationPlan, 'plan_digest' | 'capabilities'> = {
    kind: 'tovalin.mobile.reconciliation-plan',
    version: 1,
    baseline_id: baseline.baseline_id,
    baseline_digest: baseline.baseline_digest,
    original_package_id: original_package.package_id,
    original_request_hash: await digestCanonicalJson(original_package),
    snapshot_digest: baseline.binding.snapshotDigest,
    preparation_context: baseline.preparation_context,
    current_revision: 'd'.repeat(64),
    expires_at: baseline.expires_at,
    divergent_count: rows.filter(({ classification }) => classification === 'DIVERGENT').length,
    rows,
    ...distortion,
  };
  const plan_digest = await digestCanonicalJson(unsigned);
  const capabilities = { can_decide: true, can_finish: true };
  // `plan_digest` stands before the spread, so that a distorted digest replaces the computed one.
  plan = { plan_digest, ...unsigned, capabilities };
  return plan;
}

async function apply(request: ApplyRequest) {
  // Recorded before the simulated loss, as the request did arrive.
  applied.push(request);
  if (isResponseLost) {
    isResponseLost = false;
    throw refusal(503, 'UNAVAILABLE');
  }
  // Applies the decisions to the last plan, and the receipt then states a digest for each
  // resulting answer and one for the whole result.
  const cells = buildReconciledAnswers(plan, request.decisions);
  const answers = cells.map(async ({ question_id, cell }) => ({
    question_id,
    response_id: cell.state === 'VALUE' ? uuid(500) : null,
    cell_digest: await digestCanonicalJson(cell),
  }));
  // Repeats the ids and digests of the plan and adds a hash of the request, which tie the receipt
  // to this operation.
  const receipt = {
    kind: 'tovalin.mobile.reconciliation-receipt',
    version: 1,
    state: 'CONFIRMED',
    operation_id: request.operation_id,
    execution_id: id,
    baseline_id: plan.baseline_id,
    original_package_id: plan.original_package_id,
    original_request_hash: plan.original_request_hash,
    request_hash: await digestCanonicalJson({ execution_id: id, body: request }),
    snapshot_digest: plan.snapshot_digest,
    before_revision: plan.current_revision,
    after_revision: 'e'.repeat(64),
    execution_status: 'FINALIZADA',
    finalized: true,
    changed_answers: 1,
    confirmed_at: '2026-03-02T12:00:00.000Z',
    result_digest: await digestCanonicalJson(cells),
    answers: await Promise.all(answers),
  };
  return { status: 200, data: { data: receipt } };
}

/**
 * Reads what the phone has stored as accepted, not what the server holds. Gives undefined if no
 * reconciliation was accepted.
 */
const acceptedAnswers = () =>
  testPhone.records(id, async (tx) => {
    const accepted = await readAcceptedReconciliation(tx, await tx.readExecutionHead());
    return accepted?.answers.map(({ payload }) => payload);
  });

test('merges the phone’s and the server’s changes by itself if they affect different questions', async () => {
  await fillAndFinish(testPhone, id, [count(12)]);
  // Changed only after the phone has finished. The text differs from the baseline only on the
  // server and the number only on the phone, so no row is divergent.
  stored = [note('Reaberto')];
  expect(await queue.sync(identity)).toMatchObject({ total: 1, confirmed: 1, suspended: false });
  expect(await acceptedAnswers()).toEqual([{ ...note('Reaberto'), observacao: null }, count(12)]);
});

test('sends the user’s decision about conflicting answers again, unchanged, after a lost response', async () => {
  await fillAndFinish(testPhone, id, [note('Fechado'), count(12)]);
  // Both sides have changed the same text, and the remark must appear in the server's displayed
  // answer. The number was changed only on the phone, hence one question without a conflict.
  stored = [{ ...note('Reaberto'), observacao: 'Às 14h' }];
  expect(await queue.sync(identity)).toMatchObject({ suspendedReason: 'RECONCILIATION_RESPONSE_DIVERGENT' });
  const view = await reconciliation.readConflictResolutionView(identity, id);
  expect(view).toMatchObject({
    state: 'CONFLITO',
    canDecide: true,
    nonDivergentCount: 1,
    fifoBlocked: false,
  });
  expect(view.divergentQuestions).toMatchObject([
    { order: 1, localDisplayValue: 'Fechado', serverDisplayValue: 'Reaberto\nÀs 14h' },
  ]);

  const decide = (decision: 'USE_LOCAL' | 'KEEP_SERVER') => ({
    decisions: [{ question_id: text.id, decision }],
  });
  // Without a decision for the divergent question, the request must fail on the phone. It mustn't
  // reach `apply`, or the comparison of the first two recorded requests below would fail.
  await expect(reconciliation.applyReconciliation(identity, id, {})).rejects.toThrow(
    'RECONCILIATION_RESPONSE_DIVERGENT',
  );
  isResponseLost = true;
  await expect(reconciliation.applyReconciliation(identity, id, decide('USE_LOCAL'))).rejects.toThrow();
  // The first request may have taken effect although its response was lost, so a different
  // decision is refused until its outcome is known.
  await expect(reconciliation.applyReconciliation(identity, id, decide('KEEP_SERVER'))).rejects.toThrow(
    'RECONCILIATION_OPERATION_PENDING',
  );
  // The sync finds the pending request and repeats it, this time with a response.
  expect(await queue.sync(identity)).toMatchObject({ total: 1, confirmed: 1 });
  // Compared as text, so even a new operation id or another order of members would count as a
  // change.
  expect(JSON.stringify(applied[1])).toBe(JSON.stringify(applied[0]));
  expect(await acceptedAnswers()).toEqual([{ ...note('Fechado'), observacao: null }, count(12)]);
});

// Each case changes a single member of an otherwise correct plan. The names complete the title of
// the test.
test.each<[string, typeof distortion]>([
  ['is for another package', { original_package_id: uuid(7) }],
  ['reports no conflict although there is one', { divergent_count: 0 }],
  ['doesn’t match its digest', { plan_digest: '0'.repeat(64) }],
])('rejects the server’s plan for merging conflicting answers if the plan %s', async (_, change) => {
  await fillAndFinish(testPhone, id, [note('Fechado')]);
  // Both sides have changed the same text, so a correct plan would report one conflict. This makes
  // the count of 0 in the second case false.
  stored = [note('Reaberto')];
  distortion = change;
  await expect(reconciliation.analyzeConflict(identity, id)).rejects.toThrow('RECONCILIATION_PLAN_INVALID');
  // A rejected plan isn't kept, but its error code is, so the dialog can show the reason.
  const view = await reconciliation.readConflictResolutionView(identity, id);
  expect(view).toMatchObject({ hasPlan: false, errorCode: 'RECONCILIATION_PLAN_INVALID' });
});
