/**
 * The server's plan for a three-way merge: for each question, the answer at the time of the preparation, the server's
 * and the phone's.
 */
import type { FormQuestion } from '../../../../form/records/formRecords';
import type {
  AnswerCell,
  AnswerIntent,
  LocalPackage,
  PreparationContext,
} from '../../../../form/records/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isSha256Hex } from '../../../../text/data/digests';
import { isUuid } from '../../../../text/data/identifiers';
import { hasSameMemberValues, isRecord } from '../../../../text/data/records';
import { validateReconciliationCell } from '../../../localFirst/values/cells';
import { applyIntentToCell } from '../../../localFirst/values/intents';
import { requireRecord } from '../../../localFirst/vaultEntries';
import { findBaselineAnswer, type ReconciliationBaseline } from './baseline';
import { isDateText } from './checks';
import type { ReconciliationDecision } from './decisions';

export const RECONCILIATION_CLASSIFICATIONS = [
  'UNCHANGED',
  'SERVER_ONLY',
  'LOCAL_ONLY',
  'EQUAL',
  'DIVERGENT',
] as const;

/**
 * Only DIVERGENT needs a decision by the user; the others settle the answer by themselves.
 */
export type ReconciliationClassification = (typeof RECONCILIATION_CLASSIFICATIONS)[number];

/**
 * After verification, the three cells are normalised and can be compared by content.
 */
export interface PlanRow {
  question_id: string;
  classification: ReconciliationClassification;
  base: AnswerCell;
  server: AnswerCell;
  local: AnswerCell;
  /**
   * Also null if the server left the member out.
   */
  response_id: string | null;
}

export interface ReconciliationPlan {
  kind: 'tovalin.mobile.reconciliation-plan';
  version: 1;
  baseline_id: string;
  baseline_digest: string;
  original_package_id: string;
  /**
   * Must equal the digest that the phone has for its own package.
   */
  original_request_hash: string;
  snapshot_digest: string;
  preparation_context: PreparationContext;
  /** The server's current revision. */
  current_revision: string;
  expires_at: string;
  /**
   * Verified against the rows, so it can be relied on without counting again.
   */
  divergent_count: number;
  rows: PlanRow[];
  /** Digest of the plan without this member and `capabilities`. */
  plan_digest: string;
  /** What the server lets the user do with the plan. */
  capabilities: { can_decide: boolean; can_finish: boolean };
}

/** The phone's records of the conflict, which the plan must match. */
export interface PlanBasis {
  /**
   * The plan's base answers are compared with this record, not merely with each other.
   */
  baseline: ReconciliationBaseline;
  packet: LocalPackage;
  packageDigest: string;
  questions: FormQuestion[];
  /** What the worker did to each answer, by question id. */
  intents: Readonly<Record<string, AnswerIntent>>;
}

const throwInvalidPlan = (): never => throwCoded('RECONCILIATION_PLAN_INVALID');

/**
 * Compares contents, so the cells must be normalised first. With base 1, a server value of 2 and a
 * local value of 1 give SERVER_ONLY; 1 and 2 give LOCAL_ONLY; 2 and 2 give EQUAL; 2 and 3 give
 * DIVERGENT; 1 and 1 give UNCHANGED.
 */
export function classifyAnswerChange({
  base,
  server,
  local,
}: Pick<PlanRow, 'base' | 'server' | 'local'>): ReconciliationClassification {
  const isServerChanged = !sameJsonContent(base, server);
  if (sameJsonContent(base, local)) return isServerChanged ? 'SERVER_ONLY' : 'UNCHANGED';
  if (!isServerChanged) return 'LOCAL_ONLY';
  return sameJsonContent(server, local) ? 'EQUAL' : 'DIVERGENT';
}

/**
 * Yields the rows that need a decision. The receipt check uses the same filter, so both agree on
 * which questions must be decided.
 */
export const filterConflictingAnswers = ({ rows }: Pick<ReconciliationPlan, 'rows'>) =>
  rows.filter(({ classification }) => classification === 'DIVERGENT');

/** Validates the server's plan, and returns it with normalised answers, which can be compared. */
export async function verifyReconciliationPlan(
  received: unknown,
  basis: PlanBasis,
): Promise<ReconciliationPlan> {
  const plan = isRecord(received) ? received : throwInvalidPlan();
  const { baseline, packet, packageDigest } = basis;
  // Ties the plan to this very conflict: a plan for another baseline, package or form differs in
  // at least one of these members.
  const expected: Partial<ReconciliationPlan> = {
    kind: 'tovalin.mobile.reconciliation-plan',
    version: 1,
    baseline_id: baseline.baseline_id,
    baseline_digest: baseline.baseline_digest,
    original_package_id: packet.package_id,
    original_request_hash: packageDigest,
    snapshot_digest: baseline.binding.snapshotDigest,
  };
  // `signed` keeps the remaining members exactly as received. Building it from the known members
  // instead would break the digest as soon as the server adds one.
  const { plan_digest, capabilities, ...signed } = plan;
  const { can_decide, can_finish } = requireRecord(capabilities);
  // The digest comes last, so it is only calculated for a plan that passed the simpler checks.
  const isSound =
    hasSameMemberValues(plan, expected) &&
    sameJsonContent(plan.preparation_context, baseline.preparation_context) &&
    isSha256Hex(plan.current_revision) &&
    isDateText(plan.expires_at) &&
    [can_decide, can_finish].every((right) => typeof right === 'boolean') &&
    (await digestCanonicalJson(signed)) === plan_digest;
  if (!isSound) throwInvalidPlan();
  const rows = validateReconciliationPlanRows(plan.rows, basis);
  // Counts the validated rows, whose classifications the phone has worked out itself.
  if (plan.divergent_count !== filterConflictingAnswers({ rows }).length) throwInvalidPlan();
  // The rows are replaced by normalised ones, while plan_digest still belongs to the rows as
  // received. Calculating the digest from this object may therefore give another value.
  return { ...(plan as unknown as ReconciliationPlan), rows };
}

/**
 * Requires one row for each question, in any order. The result keeps the order of the server.
 */
function validateReconciliationPlanRows(rows: unknown, basis: PlanBasis): PlanRow[] {
  if (!Array.isArray(rows) || rows.length !== basis.questions.length) return throwInvalidPlan();
  const missingQuestions = new Map(basis.questions.map((question) => [question.id, question]));
  return rows.map((entry) => {
    const row = requireRecord(entry);
    const question = missingQuestions.get(row.question_id as string) ?? throwInvalidPlan();
    // Removing the question makes a second row for it fail, which together with the equal lengths
    // means that no question is left out.
    missingQuestions.delete(question.id);
    return validateReconciliationPlanRow(row, question, basis);
  });
}

/**
 * Recalculates whatever the phone can know about a row: the base from its baseline, the local
 * answer from the worker's intent, and the classification from the three cells. The server's own
 * answer can only be checked for its form.
 */
function validateReconciliationPlanRow(
  { response_id = null, classification, ...received }: Record<string, unknown>,
  question: FormQuestion,
  { baseline, intents }: PlanBasis,
): PlanRow {
  // Normalised before any comparison, as the number 5 and the text "5" would otherwise look like a
  // change.
  const cells = {
    base: validateReconciliationCell(question, received.base),
    server: validateReconciliationCell(question, received.server),
    local: validateReconciliationCell(question, received.local),
  };
  const base = findBaselineAnswer(baseline, question);
  const isSound =
    (response_id === null || isUuid(response_id)) &&
    sameJsonContent(cells.base, base) &&
    sameJsonContent(cells.local, applyIntentToCell(question, base, intents[question.id])) &&
    classification === classifyAnswerChange(cells);
  if (!isSound) throwInvalidPlan();
  return {
    question_id: question.id,
    classification: classifyAnswerChange(cells),
    ...cells,
    response_id: response_id as string | null,
  };
}

/** Returns the answer that the question has after the reconciliation. */
export function chooseReconciledCell(
  { question_id, classification, local, server }: PlanRow,
  decisions: readonly ReconciliationDecision[],
): AnswerCell {
  // Decisions aren't looked at for this row or for the next three classifications.
  if (classification === 'LOCAL_ONLY') return local;
  // For UNCHANGED and EQUAL, the phone's answer has the same content, so taking the server's loses
  // nothing.
  if (classification !== 'DIVERGENT') return server;
  // A divergent row without a decision throws, so neither side wins silently.
  switch (decisions.find((entry) => entry.question_id === question_id)?.decision) {
    case 'USE_LOCAL':
      return local;
    case 'KEEP_SERVER':
      return server;
    default:
      return throwCoded('RECONCILIATION_RESPONSE_DIVERGENT');
  }
}

/** Returns the answers after the reconciliation, sorted so that server and phone calculate the same digest. */
export const buildReconciledAnswers = (
  { rows }: ReconciliationPlan,
  decisions: readonly ReconciliationDecision[],
) =>
  rows
    .map((row) => ({ question_id: row.question_id, cell: chooseReconciledCell(row, decisions) }))
    .sort((a, b) => (a.question_id < b.question_id ? -1 : 1));
