/** The phone's copies of executions that were opened before, and whether they can be filled without a connection. */
import type { PermissionCode } from '../../client/session/permissionLists';
import { grantsPermission } from '../../client/session/permissions';
import { canSeeExecutionStatus } from '../../form/access/executionAccess';
import {
  isOfflineStartEligible,
  type OfflineProtocol,
  offlineProtocolFor,
} from '../../form/offlineEligibility';
import {
  type ExecutionAnswer,
  type ExecutionStructure,
  executionStructure,
} from '../../form/records/executionRecords';
import type { FormQuestion } from '../../form/records/formRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { sameJsonContent } from '../../text/data/canonicalJson';
import { OutboxError } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { parse } from '../../text/data/schema';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { isRecordOwnedBy } from '../vault/transactions/offlineScope';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import {
  type OutboxPreparation,
  outboxPreparationKey,
  type RunnerStructureRecord,
  runnerStructureKey,
} from './outboxRecords';

/**
 * What outbox functions need for one vault transaction: the open vault, the user whose records may
 * be touched, and the unlock record whose permissions apply. `assertOutboxPermission` requires the
 * last two to belong to the same user and company.
 */
export interface OutboxTransaction {
  vault: VaultTransaction;
  unlock: UnlockRecord;
  identity: OfflineIdentity;
}

/**
 * Throws unless the unlock record allows work on an execution with this status. With
 * `isAnswering`, the permission to answer is required. Without it, `EXECUCOES_FINALIZAR` is
 * enough, so a user who may only finish executions can open one but not answer in it.
 */
export function assertOutboxPermission(
  { identity, unlock }: Pick<OutboxTransaction, 'identity' | 'unlock'>,
  status: string,
  isAnswering = false,
): void {
  const holds = (code: PermissionCode) => grantsPermission(unlock.permissions, code);
  // All conditions must hold. A `PENDENTE` execution also needs `EXECUCOES_INICIAR`, since its
  // first answer starts it.
  const isAllowed =
    identity.canOperateExecutions === true &&
    unlock.usuarioId === identity.usuarioId &&
    unlock.empresaId === identity.empresaId &&
    (holds('EXECUCOES_RESPONDER') || (!isAnswering && holds('EXECUCOES_FINALIZAR'))) &&
    canSeeExecutionStatus(status, holds) &&
    (status !== 'PENDENTE' || holds('EXECUCOES_INICIAR'));
  if (!isAllowed) {
    throw new OutboxError(
      'OFFLINE_PERMISSION_DENIED',
      'A autorização offline não permite esta operação.',
      true,
    );
  }
}

/** Whether the execution is in progress, or can be started by its first answer. */
export const canFillOffline = (structure: ExecutionStructure) =>
  structure.execution.status === 'EM_ANDAMENTO' || isOfflineStartEligible(structure);

export const allQuestions = ({ sections }: ExecutionStructure): FormQuestion[] =>
  sections.flatMap((section) => section.questions);

/**
 * Returns null if there is no copy, if it belongs to another user, or if its structure no longer
 * fits the schema. Blocked copies are returned as well, so callers that show or fill the execution
 * must check `blocked`, as `readCachedStructure` does.
 */
export async function findCachedExecution(
  { vault, identity }: OutboxTransaction,
  executionId: string,
): Promise<RunnerStructureRecord | null> {
  const record = await vault.get(runnerStructureKey(executionId));
  if (!isRecordOwnedBy(record, identity)) return null;
  const structure = parse(executionStructure, record.structure);
  // The parsed structure replaces the stored one. The record's other fields are not validated,
  // which is why a cast is needed.
  return structure ? { ...(record as unknown as RunnerStructureRecord), structure } : null;
}

/**
 * Returns the copy only if it can be used for filling now. The checks run from availability to
 * permission to status, so the error that is thrown names the first obstacle.
 */
export async function readCachedStructure(
  tx: OutboxTransaction,
  executionId: string,
): Promise<ExecutionStructure> {
  const record = await findCachedExecution(tx, executionId);
  if (!record || record.blocked || record.structure.execution.id !== executionId) {
    throw new OutboxError(
      'OFFLINE_STRUCTURE_UNAVAILABLE',
      'Formulário não disponível offline para este contexto. Conecte-se para prepará-lo.',
      true,
    );
  }
  const { structure } = record;
  // Checked without `isAnswering`, as reading is also open to users who may only finish.
  // `verifyOutboxReadiness` adds the stricter check.
  assertOutboxPermission(tx, structure.execution.status);
  if (!canFillOffline(structure)) {
    throw new OutboxError(
      'OFFLINE_EXECUTION_UNSUPPORTED',
      'Este estado não permite preenchimento offline.',
      true,
    );
  }
  return structure;
}

/**
 * The protocol is part of the key: protocol 1 reads `outbox:v1:prep:…` and protocol 2 reads
 * `outbox:v2:prep:…`. A caller that leaves it out sees only preparations of protocol 1.
 */
export async function findOfflineAnswerPreparation(
  { vault, identity }: OutboxTransaction,
  executionId: string,
  questionId: string,
  protocol: OfflineProtocol = 1,
): Promise<OutboxPreparation | null> {
  const record = await vault.get(outboxPreparationKey(executionId, questionId, protocol));
  // Null stands for no record, for one of another user, and for one that was stored with a null
  // preparation.
  return isRecordOwnedBy(record, identity)
    ? ((record.preparation as OutboxPreparation | null) ?? null)
    : null;
}

/**
 * Whether the next answer to the question can be based on this preparation. It can't if the execution was started
 * elsewhere since.
 */
export function isPreparationUsableForQuestion(
  preparation: OutboxPreparation | null,
  question: FormQuestion,
  protocol: OfflineProtocol,
  status: string,
): preparation is OutboxPreparation {
  // The last condition compares two booleans. For `PENDENTE` the preparation must have
  // `pending_start`, and for any other status it must not, so a preparation made before the start
  // fails once the copy says `EM_ANDAMENTO`.
  return (
    preparation !== null &&
    preparation.protocol === protocol &&
    preparation.question_id === question.id &&
    (protocol === 1 || preparation.answer_type === question.tipo_pergunta_codigo) &&
    isSha256Hex(preparation.base_revision) &&
    (preparation.pending_start === true) === (status === 'PENDENTE')
  );
}

/** Whether the phone can fill the execution offline, and its copy has the same form and answers. */
export async function isCachedExecutionCurrent(
  tx: OutboxTransaction,
  { execution }: ExecutionStructure,
): Promise<boolean> {
  // Every error, including a denied permission, counts as not current, so the caller gets false
  // and never an exception from this check.
  const kept = await verifyOutboxReadiness(tx, execution.id).catch(() => null);
  if (!kept) return false;
  const { respostas, formulario_snapshot: form } = kept.execution;
  // The id and the time of change must both match. An empty `updated_at` proves nothing, so such
  // an answer never counts as kept.
  const isKept = (answer: ExecutionAnswer) =>
    respostas.some(
      ({ id, updated_at }) => id === answer.id && updated_at !== '' && updated_at === answer.updated_at,
    );
  // The equal length rules out answers that only the phone has, which `every` alone would miss:
  // with two on the phone and one from the server, that one could match.
  const isSame =
    respostas.length === execution.respostas.length &&
    execution.respostas.every(isKept) &&
    sameJsonContent(form, execution.formulario_snapshot);
  if (!isSame) return false;
  const protocol = offlineProtocolFor(kept) ?? undefined;
  for (const { pergunta_id } of respostas) {
    // A preparation with an `answer` means that the phone's copy holds newer content of unknown
    // revision, so matching answers alone don't make it current.
    if ((await findOfflineAnswerPreparation(tx, execution.id, pergunta_id, protocol))?.answer) return false;
  }
  return true;
}

/**
 * Throws unless every question can be answered offline right now, and otherwise returns the copy.
 * One question without a usable preparation is enough to refuse the whole execution.
 */
export async function verifyOutboxReadiness(
  tx: OutboxTransaction,
  executionId: string,
): Promise<ExecutionStructure> {
  const structure = await readCachedStructure(tx, executionId);
  const { status } = structure.execution;
  assertOutboxPermission(tx, status, true);
  const protocol = offlineProtocolFor(structure);
  if (!protocol) {
    throw new OutboxError('OFFLINE_QUESTION_UNSUPPORTED', 'Formulário sem contrato offline para este APK.');
  }
  const revisions = new Set<string>();
  for (const question of allQuestions(structure)) {
    const preparation = await findOfflineAnswerPreparation(tx, executionId, question.id, protocol);
    if (!isPreparationUsableForQuestion(preparation, question, protocol, status)) {
      throw new OutboxError(
        'OFFLINE_PREPARATION_MISSING',
        'Há perguntas sem preparação offline. Conecte-se e tente novamente.',
      );
    }
    revisions.add(preparation.base_revision);
  }
  // In protocol 1 all questions must share one revision. Preparations based on `a`, `a` and `b`
  // give a set of two and are refused, whereas protocol 2 lets each question have its own.
  if (protocol === 1 && revisions.size > 1) {
    throw new OutboxError(
      'OFFLINE_PREPARATION_MISMATCH',
      'As preparações precisam ser atualizadas para a mesma revisão.',
    );
  }
  return structure;
}
