/**
 * Validates what the server prepared: an execution that hasn't begun, its form snapshot, and one preparation for each
 * question. Builds the plan from that without using the vault.
 */
import { canonicalId } from '../../../../form/formItems';
import type { ExecutionRecord } from '../../../../form/records/executionRecords';
import {
  type FormQuestion,
  parseFormSnapshot,
  type RawFormSnapshot,
} from '../../../../form/records/formRecords';
import type { OfflineBinding } from '../../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isSha256Hex } from '../../../../text/data/digests';
import { isUuid, randomUuid } from '../../../../text/data/identifiers';
import { memoiseByObject } from '../../../../text/data/memoiseByObject';
import { hasSameMemberValues } from '../../../../text/data/records';
import { type OfflineBindingInput, requireOfflineBinding } from '../../binding';
import type { PreparationPlan, QuestionPreparation } from '../../records/prepared';
import {
  type ActiveFormStructure,
  canFillFormOffline,
  digestFormSnapshot,
  getActiveFormStructure,
  hasUniqueQuestionIds,
  isSupportedFormVersion,
} from '../../values/formSnapshot';
import { requireRecord } from '../../vaultEntries';

/**
 * Server data whose types are only claimed: `buildStart2Preparation` still checks at run time that
 * the members are an array and records, and rejects them otherwise.
 */
export interface ServerPreparation {
  execution: ExecutionRecord;
  /** Contains an entry for each active question. */
  preparations: QuestionPreparation[];
}

/**
 * Each preparation must state exactly this limit, and its own upper bound may reach it but not
 * exceed it.
 */
const RECEIPT_BUDGET_BYTES = 131_072;

const throwInvalidPreparation = (): never => throwCoded('START2_PREPARATION_INVALID');

/** Memoised, as most of the twenty executions on a page have the same form. */
const getCachedFormStructure = memoiseByObject((snapshot: RawFormSnapshot) =>
  getActiveFormStructure(snapshot),
);

/**
 * Each successful call gives the plan a new `generation`, so two plans from the same input still
 * differ. All checks throw; no partial plan is returned.
 */
export async function buildStart2Preparation(
  input: OfflineBindingInput,
  { execution, preparations }: ServerPreparation,
): Promise<PreparationPlan> {
  const binding = requireOfflineBinding(input);
  // Anything but an array counts as empty, and without a first entry the preparation is invalid.
  // So a form without active questions can't be prepared.
  const [first] = Array.isArray(preparations) ? preparations : [];
  // The `return` lets the compiler treat `first` as defined below; a bare call of this arrow
  // function wouldn't narrow it.
  if (!first || !isUnstartedExecution(requireRecord(execution), binding)) return throwInvalidPreparation();
  const snapshot = first.formulario_snapshot;
  // Only the first snapshot is digested. The others are compared with it in
  // `assertOnePreparationPerQuestion`, so the digest holds for them too.
  await assertFormBelongsToExecution(snapshot, execution, binding);

  const structure = getCachedFormStructure(snapshot);
  const { questions } = structure;
  if (hasUnexpectedAnswers(execution, snapshot, structure)) throwInvalidPreparation();
  if (!canFillFormOffline(snapshot, structure)) throwCoded('START2_FORM_UNSUPPORTED');
  // Equal counts and unique ids are preconditions of the matching below, which doesn't check for
  // leftover questions at its end.
  if (!hasUniqueQuestionIds(questions) || preparations.length !== questions.length) {
    throwCoded('START2_PREPARATION_INCOMPLETE');
  }
  assertOnePreparationPerQuestion(preparations, questions, binding);
  // The first entry's snapshot and revision can stand for all, as they were found equal. The
  // budget is the largest single bound, not the sum: bounds of 4000 and 9000 give 9000.
  return {
    kind: 'tovalin.start2.preparation',
    version: 1,
    binding,
    generation: randomUuid(),
    snapshot,
    questions,
    base_revision: first.base_revision,
    budget_bytes: Math.max(...preparations.map(({ receipt_budget }) => receipt_budget.upper_bound_bytes)),
  };
}

/** False also for executions of a process, which can't be started on a phone. */
function isUnstartedExecution(execution: Record<string, unknown>, binding: OfflineBinding): boolean {
  const { id, status, iniciado_em, snapshot_criado_em, empresa_id, formulario_id, respostas } = execution;
  const { processo_id, processo_revisao_id, processo_etapa_id } = execution;
  // The loose comparison with null also accepts process fields that are absent.
  return (
    id === binding.executionId &&
    empresa_id === binding.empresaId &&
    status === 'PENDENTE' &&
    !iniciado_em &&
    Boolean(snapshot_criado_em) &&
    isUuid(formulario_id) &&
    [processo_id, processo_revisao_id, processo_etapa_id].every((part) => part == null) &&
    Array.isArray(respostas)
  );
}

async function assertFormBelongsToExecution(
  snapshot: RawFormSnapshot,
  execution: ExecutionRecord,
  binding: OfflineBinding,
) {
  // The id ties the snapshot to the execution, the digest ties it to the binding. The digest comes
  // last, so it is computed only when the other checks have passed.
  const isOwn =
    isSupportedFormVersion(snapshot) &&
    parseFormSnapshot(snapshot).formulario.id === execution.formulario_id &&
    Array.isArray(snapshot.secoes) &&
    (await digestFormSnapshot(snapshot)) === binding.snapshotDigest;
  if (!isOwn) throwCoded('START2_SNAPSHOT_MISMATCH');
}

/** Before an execution begins, it can only have answers to questions that are no longer active. */
function hasUnexpectedAnswers(
  { respostas }: ExecutionRecord,
  snapshot: RawFormSnapshot,
  { questions }: ActiveFormStructure,
): boolean {
  if (respostas.length === 0) return false;
  const active = new Set(questions.map(({ id }) => id));
  // If the snapshot holds A, B and C, and only A and B are active, this set is C. An answer to C
  // is then accepted, while one to A, or to an id unknown to the form, is unexpected.
  const retired = new Set(
    parseFormSnapshot(snapshot)
      .secoes.flatMap((section) => section.questions)
      .map(canonicalId)
      .filter((id) => !active.has(id)),
  );
  return respostas.some(({ pergunta_id }) => !retired.has(pergunta_id));
}

function assertOnePreparationPerQuestion(
  preparations: QuestionPreparation[],
  questions: FormQuestion[],
  binding: OfflineBinding,
): void {
  // Questions still without a preparation. With three questions and three preparations, each pass
  // must remove one, so the map is empty at the end.
  const remaining = new Map(questions.map((question) => [question.id, question]));
  const [first] = preparations;
  for (const preparation of preparations) {
    // Undefined for an id that isn't an active question, and for one that an earlier preparation
    // has already used.
    const question = remaining.get(requireRecord(preparation).question_id as string);
    const isValid =
      question !== undefined &&
      isPreparationForQuestion(question, preparation, binding) &&
      preparation.base_revision === first?.base_revision &&
      isSameForm(preparation.formulario_snapshot, first.formulario_snapshot);
    if (!isValid) throwInvalidPreparation();
    remaining.delete(preparation.question_id);
  }
}

/** Mostly compares an object with itself, which is fast. */
const isSameForm = (a: RawFormSnapshot, b: RawFormSnapshot) => a === b || sameJsonContent(a, b);

function isPreparationForQuestion(
  question: FormQuestion,
  preparation: QuestionPreparation,
  binding: OfflineBinding,
): boolean {
  // Values that must match exactly. They tie the preparation to this execution, device, issuer and
  // form, and demand that no answer exists yet.
  const expected: Partial<QuestionPreparation> = {
    protocol: 2,
    pending_start: true,
    start_contract: 1,
    answer_type: question.tipo_pergunta_codigo,
    execution_id: binding.executionId,
    server_issuer: binding.issuer,
    device_id: binding.deviceId,
    snapshot_digest: binding.snapshotDigest,
    answer: null,
  };
  const { respostas, base_revision } = preparation;
  // The preparation's own copy of the question is compared by id and type only; the plan takes its
  // questions from the snapshot.
  const asked = requireRecord(preparation.question) as unknown as FormQuestion;
  return (
    hasSameMemberValues(preparation, expected) &&
    Array.isArray(respostas) &&
    respostas.length === 0 &&
    isSha256Hex(base_revision) &&
    canonicalId(asked) === question.id &&
    asked.tipo_pergunta_codigo === question.tipo_pergunta_codigo &&
    isValidReceiptBudget(requireRecord(preparation.receipt_budget))
  );
}

/**
 * Bounds of 1 and 131072 pass, 0 and 131073 fail. The integer check also rejects numeric strings
 * such as "4096", which `Number` alone would let through.
 */
const isValidReceiptBudget = ({
  estimator_version,
  limit_bytes,
  upper_bound_bytes,
}: Record<string, unknown>) =>
  estimator_version === 1 &&
  limit_bytes === RECEIPT_BUDGET_BYTES &&
  Number.isInteger(upper_bound_bytes) &&
  Number(upper_bound_bytes) >= 1 &&
  Number(upper_bound_bytes) <= RECEIPT_BUDGET_BYTES;
