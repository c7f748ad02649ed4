/**
 * Records of the protocol by which a phone started an execution without a connection: the first answer asked the
 * server to start it, and every later answer had to wait for the receipt of that one. This build doesn't use it; an
 * earlier one may have left such records.
 */
import type { AnswerPayload, ExecutionStructure } from '../../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../../form/records/formRecords';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { type ExecutionEnvelope, isSameBinding, type ScopeEnvelope } from '../../localFirst/records/envelope';
import { bindingScopeTuple } from '../../localFirst/records/keys';
import type { PreparationPlan } from '../../localFirst/records/prepared';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { OfflineAnswerOperation } from '../../outbox/outboxRecords';

/** The answer that asks for the start. */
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
  /** None until the worker has answered something. */
  first?: StartingAnswer | null;
}

export const START2_CONTEXT_STATES = [
  'PREPARED',
  'START_PENDING',
  'START_SENDING',
  'START_CONFIRMED',
  /** Answers still wait for the server. */
  'SYNCING',
  'SYNCED',
  /** The server has another version: nobody goes on from here. */
  'CONFLICT',
  /** Until the next sync. */
  'SUSPENDED',
] as const;

export type StartState = (typeof START2_CONTEXT_STATES)[number];

export interface StartContextRecord extends ExecutionEnvelope<'tovalin.start2.context'> {
  state: StartState;
  /** Where a suspended one goes on. */
  resume_state: StartState | null;
  /** As the server has said. */
  official_status: 'PENDENTE' | 'EM_ANDAMENTO';
  local_status: 'PENDENTE' | 'EM_ANDAMENTO';
  first: (OfflineAnswerOperation & StartingAnswer & { start_contract: 1 }) | null;
  /** The server's response to the first one. */
  receipt: Record<string, unknown> | null;
  /** Of the request that the first answer went out with. */
  initial_digest: string | null;
  preparation_digest: string;
  question_ids: string[];
  error: string | null;
}

export interface StartQuestionRecord extends ExecutionEnvelope<'tovalin.start2.question'> {
  question_id: string;
  /** Not queued yet. */
  draft: AnswerPayload | null;
  /** The server's revision that the next change builds on. */
  revision: string | null;
  response_id: string | null;
  operations: OfflineAnswerOperation[];
  /** As the server holds it. */
  confirmed: (AnswerPayload & { id: string }) | null;
}

/** All that is kept of one execution, the questions in the order of the preparation. */
export interface StartRecords {
  context: StartContextRecord;
  preparation: PreparationPlan;
  questions: StartQuestionRecord[];
}

/** What the runner shows of it. */
export interface StartStructureRecord extends ExecutionEnvelope<'tovalin.start2.runner'> {
  structure: ExecutionStructure;
}

/** All executions that were prepared in this way. */
export interface StartIndexRecord extends ScopeEnvelope<'tovalin.start2.index'> {
  ids: string[];
}

/** The frozen form is no part of them, so an execution keeps its records when it gets another one. */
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
    isSameBinding(stored.binding, binding) &&
    isUuid(stored.generation) &&
    (generation === undefined || stored.generation === generation);
  if (!isOwn) throwCoded('START2_ENVELOPE_MISMATCH');
}
