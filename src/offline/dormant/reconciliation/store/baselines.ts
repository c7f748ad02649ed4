/**
 * Prepares an execution with the server's answers, from which the worker continues. If a conflict follows, they are the
 * base of the three-way merge.
 */
import type { ExecutionStructure } from '../../../../form/records/executionRecords';
import { parseFormSnapshot } from '../../../../form/records/formRecords';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isUuid, randomUuid } from '../../../../text/data/identifiers';
import type { AnswerRecord } from '../../../localFirst/records/answer';
import type { HeadRecord } from '../../../localFirst/records/head';
import type { PreparationPlan, PreparedRecord } from '../../../localFirst/records/prepared';
import { prepare } from '../../../localFirst/store/preparing/preparation';
import {
  hasSameQuestions,
  type PlannedPreparation,
} from '../../../localFirst/store/preparing/preparationPlan';
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { isQuestionAnswered } from '../../../localFirst/storedAnswers';
import { cellToAnswerPayload } from '../../../localFirst/values/cells';
import { reconciliationQuestions } from '../../../localFirst/values/formSnapshot';
import { requireRecord } from '../../../localFirst/vaultEntries';
import { parseWorkIndex } from '../../../workPackage/workPackageRecords';
import {
  findBaselineAnswer,
  type ReconciliationBaseline,
  verifyReconciliationBaseline,
} from '../records/baseline';
import {
  createReconciliationState,
  type ReconciliationState,
  requireReconciliationState,
} from '../records/state';

/**
 * 128 KiB (128 × 1024), copied to each preparation plan as its budget_bytes.
 */
const RECEIPT_BUDGET_BYTES = 131_072;

/**
 * Turns a baseline into the plan that prepare expects. Each call draws a new generation, so two
 * plans from the same baseline are still different preparations.
 */
export function buildReconciliationPreparationPlan(
  { binding, snapshot, base_revision }: ReconciliationBaseline,
  execution: ExecutionStructure['execution'],
): PreparationPlan {
  const { formulario_id, processo_id, processo_revisao_id, processo_etapa_id } = requireRecord(execution);
  // The execution must be the one in the baseline's binding, with the same company, an open status
  // and a stored snapshot, and its form must be the one in the snapshot. An execution that belongs
  // to a process is refused: all three process ids must be null or undefined.
  const isPreparable =
    execution.id === binding.executionId &&
    ['PENDENTE', 'EM_ANDAMENTO'].includes(execution.status) &&
    Boolean(execution.snapshot_criado_em) &&
    execution.empresa_id === binding.empresaId &&
    isUuid(formulario_id) &&
    formulario_id === parseFormSnapshot(snapshot).formulario.id &&
    [processo_id, processo_revisao_id, processo_etapa_id].every((part) => part == null);
  if (!isPreparable) throwCoded('RECONCILIATION_PREPARATION_INVALID');
  return {
    kind: 'tovalin.start2.preparation',
    version: 1,
    binding,
    generation: randomUuid(),
    snapshot,
    questions: reconciliationQuestions(snapshot),
    base_revision,
    budget_bytes: RECEIPT_BUDGET_BYTES,
  };
}

/** Checks the baseline and plans the preparation. Needs no vault transaction. */
export function planPreparationFromBaseline(
  baseline: ReconciliationBaseline,
  structure: ExecutionStructure,
): PlannedPreparation {
  if (!structure.execution) throwCoded('LOCALFIRST_STRUCTURE_INVALID');
  const plan = buildReconciliationPreparationPlan(baseline, structure.execution);
  // The questions derived from the snapshot must match those in the structure's sections, as both
  // end up in the same preparation.
  if (!hasSameQuestions(structure.sections, plan.questions)) throwCoded('LOCALFIRST_STRUCTURE_INVALID');
  return { plan, structure, context: baseline.preparation_context, workItem: undefined };
}

/**
 * The preparation must come first, because attaching reads the head, the prepared record and the
 * answers of this execution and then rewrites them.
 */
export async function prepareReconciliation(
  tx: StoreTransaction,
  baseline: ReconciliationBaseline,
  planned: PlannedPreparation,
  options?: { replace: boolean },
): Promise<void> {
  await prepare(tx, planned, options);
  await attachReconciliationBaseline(tx, baseline);
}

/**
 * Lists the executions of the work package whose baseline is missing, or past half of its lifetime. Only those that the
 * worker hasn't begun, as the others keep their baseline.
 */
export async function listExecutionsWithoutBaseline(tx: StoreTransaction): Promise<string[]> {
  const { rows } = parseWorkIndex(await tx.get(tx.keys.workIndex), tx.binding);
  const ids = rows.map(async ({ id }) => {
    // Reads go through a transaction view of the listed execution, as the keys of tx belong to
    // another one. An execution without a readable head is left out of the result.
    const own = await tx.forExecution(id);
    const head = await own.findReadableExecutionHead();
    const baseline = (await own.get(own.keys.recBaseline)) as ReconciliationBaseline | null;
    return head && !isBegun(head) && (!baseline || isOutdated(baseline)) ? [id] : [];
  });
  return (await Promise.all(ids)).flat();
}

/**
 * Either sign is enough: the started flag, or a state that has moved on from local filling.
 */
const isBegun = ({ started, state }: HeadRecord) => started || state !== 'EM_PREENCHIMENTO_LOCAL';

/**
 * The mean of both times is the middle of the lifetime. A baseline issued at 08:00 that expires at
 * 20:00 is outdated after 14:00, which leaves time to replace it while it is still valid.
 */
const isOutdated = ({ issued_at, expires_at }: ReconciliationBaseline) =>
  Date.now() > (Date.parse(issued_at) + Date.parse(expires_at)) / 2;

/** Adds the server's answers to an execution that the worker hasn't begun. */
export async function attachReconciliationBaseline(tx: StoreTransaction, received: unknown): Promise<void> {
  const head = await tx.readExecutionHead();
  const baseline = await verifyReconciliationBaseline(received, head.binding);
  // The step below overwrites each answer's payload with the server's, so answers that the worker
  // had already entered would be lost.
  if (isBegun(head)) throwCoded('WORK_PACKAGE_LOCAL_CONFLICT');
  const prepared = await tx.readPreparedRecord(head);
  // A prepared record without a context takes over the baseline's. The comparison of contexts then
  // holds by itself, base_revision still has to match, and the context is written back with the
  // prepared record.
  const { preparation_context = baseline.preparation_context } = prepared;
  const isSamePreparation =
    prepared.plan.base_revision === baseline.base_revision &&
    sameJsonContent(preparation_context, baseline.preparation_context);
  if (!isSamePreparation) throwCoded('RECONCILIATION_BASELINE_UNVERIFIABLE');

  // All answers are built before the first one is stored, so a failing conversion leaves none of
  // them changed.
  const answers = (await tx.readAnswers(head)).map((answer) => addBaselineToAnswer(answer, baseline));
  for (const answer of answers) tx.put(tx.keys.answer(answer.question.id), answer);
  // The count is taken anew, since the server's answers fill some questions. If 3 of 5 payloads
  // count as answered, the head gets 3.
  const answered = answers.filter((answer) => answer.answered).length;
  tx.put(tx.keys.prepared, { ...prepared, preparation_context } satisfies PreparedRecord);
  tx.put(tx.keys.head, { ...head, answered } satisfies HeadRecord);
  // The baseline and the state belong together: findStoredReconciliation takes the state as the
  // sign that a baseline exists, and checks that its id and digest match.
  tx.put(tx.keys.recBaseline, baseline);
  tx.put(tx.keys.recState, createReconciliationState(head, baseline));
}

/**
 * The server's cell becomes both the visible answer and the kept base_cell. The intent starts as
 * UNCHANGED, in line with the state that createReconciliationState builds. A null payload counts
 * as unanswered.
 */
function addBaselineToAnswer(answer: AnswerRecord, baseline: ReconciliationBaseline): AnswerRecord {
  const { question } = answer;
  const base_cell = findBaselineAnswer(baseline, question);
  const payload = cellToAnswerPayload(question, base_cell);
  return {
    ...answer,
    payload,
    answered: payload !== null && isQuestionAnswered(question, payload),
    reconciliation: { base_cell, intent: { operation: 'UNCHANGED' } },
  };
}

/**
 * A baseline and a state that have been checked against each other and against the head.
 */
export interface StoredReconciliation {
  baseline: ReconciliationBaseline;
  state: ReconciliationState;
}

/** Null if the execution was prepared without a baseline. */
export async function findStoredReconciliation(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<StoredReconciliation | null> {
  // Only a missing state gives null. If a state exists but doesn't fit the baseline or the head,
  // the error goes to the caller, so a damaged record isn't taken for an execution without a
  // baseline.
  const record = await tx.get(tx.keys.recState);
  if (record === null) return null;
  const baseline = await verifyReconciliationBaseline(await tx.get(tx.keys.recBaseline), head.binding);
  return { baseline, state: requireReconciliationState(record, head, baseline) };
}

/**
 * Validates the records and doesn't just look for them, so it can throw where a plain lookup would
 * return true.
 */
export async function hasReconciliationBaseline(tx: StoreTransaction): Promise<boolean> {
  return (await findStoredReconciliation(tx, await tx.readExecutionHead())) !== null;
}
