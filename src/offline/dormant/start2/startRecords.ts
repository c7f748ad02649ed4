/**
 * Vault records of executions that are started without a connection: the first answer starts the execution on the
 * server, and all others wait for its receipt. This build doesn't create them, but an earlier one may have left some.
 */
import type { AnswerPayload, ExecutionStructure } from '../../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../../form/records/formRecords';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import {
  type ExecutionEnvelope,
  isSameOfflineBinding,
  type ScopeEnvelope,
} from '../../localFirst/records/envelope';
import { bindingScopeTuple } from '../../localFirst/records/keys';
import type { PreparationPlan } from '../../localFirst/records/prepared';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { OfflineAnswerOperation } from '../../outbox/outboxRecords';

export interface StartingAnswer {
  operation_id: string;
  question_id: string;
  answer_type: QuestionTypeCode;
  base_revision: string;
  snapshot_digest: string;
  payload: AnswerPayload;
}

export interface StartContext {
  binding: OfflineBinding;
  /** Missing until the worker has answered a question. */
  first?: StartingAnswer | null;
}

export const START2_CONTEXT_STATES = [
  'PREPARED',
  'START_PENDING',
  'START_SENDING',
  'START_CONFIRMED',
  /** The server doesn't have all answers yet. */
  'SYNCING',
  'SYNCED',
  /** The server has another version, so the execution can't be continued on the phone. */
  'CONFLICT',
  /** Waits for the next sync. */
  'SUSPENDED',
] as const;

export type StartState = (typeof START2_CONTEXT_STATES)[number];

export interface StartContextRecord extends ExecutionEnvelope<'tovalin.start2.context'> {
  state: StartState;
  /** State in which a suspended execution continues. */
  resume_state: StartState | null;
  /** Status on the server. */
  official_status: 'PENDENTE' | 'EM_ANDAMENTO';
  local_status: 'PENDENTE' | 'EM_ANDAMENTO';
  first: (OfflineAnswerOperation & StartingAnswer & { start_contract: 1 }) | null;
  /** The server's response to the first answer. */
  receipt: Record<string, unknown> | null;
  /** Digest of the request that sends the first answer. */
  initial_digest: string | null;
  preparation_digest: string;
  question_ids: string[];
  error: string | null;
}

export interface StartQuestionRecord extends ExecutionEnvelope<'tovalin.start2.question'> {
  question_id: string;
  /** Answer that isn't queued yet. */
  draft: AnswerPayload | null;
  /** The server's revision that the next answer must refer to. */
  revision: string | null;
  response_id: string | null;
  operations: OfflineAnswerOperation[];
  confirmed: (AnswerPayload & { id: string }) | null;
}

/** All records of one execution; the questions are in the order of the preparation. */
export interface StartRecords {
  context: StartContextRecord;
  preparation: PreparationPlan;
  questions: StartQuestionRecord[];
}

/** The execution as the runner shows it. */
export interface StartStructureRecord extends ExecutionEnvelope<'tovalin.start2.runner'> {
  structure: ExecutionStructure;
}

/** All executions that were prepared for an offline start. */
export interface StartIndexRecord extends ScopeEnvelope<'tovalin.start2.index'> {
  ids: string[];
}

/** The keys don't depend on the frozen form, so an execution keeps its records when its form changes. */
export async function start2RecordKeys(binding: OfflineBinding) {
  const scope = bindingScopeTuple(binding);
  const [execution, shared] = await Promise.all([
    digestCanonicalJson([...scope, binding.executionId]),
    digestCanonicalJson(scope),
  ]);
  return {
    context: `start2:1:context:${execution}`,
    preparation: `start2:1:preparation:${execution}`,
    question: (questionId: string) =>
      isUuid(questionId)
        ? `start2:1:question:${execution}:${questionId}`
        : throwCoded('START2_INVALID_QUESTION'),
    structure: `start2:1:runner:${execution}`,
    index: `start2:1:index:${shared}`,
  };
}

export function assertStart2Envelope(
  record: unknown,
  kind: string,
  binding: OfflineBinding,
  generation?: string,
): void {
  const stored = requireRecord(record);
  const isOwn =
    stored.kind === kind &&
    stored.version === 1 &&
    isSameOfflineBinding(stored.binding, binding) &&
    isUuid(stored.generation) &&
    (generation === undefined || stored.generation === generation);
  if (!isOwn) throwCoded('START2_ENVELOPE_MISMATCH');
}
