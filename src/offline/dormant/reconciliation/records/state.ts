/** State of an execution's reconciliation on the phone, and what the worker did to each answer. */
import type { AnswerIntent, OfflineBinding, QuestionIntent } from '../../../../form/records/uploadRecords';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isRecord } from '../../../../text/data/records';
import { type ExecutionEnvelope, isRecordOfExecution } from '../../../localFirst/records/envelope';
import type { ReconciliationBaseline } from './baseline';
import type { ReconciliationDecision } from './decisions';

export type ReconciliationStatus =
  | 'PREPARED'
  /** The worker has finished the execution, and the server must compare the answers. */
  | 'AWAITING_ANALYSIS'
  | 'PLAN_READY'
  | 'AWAITING_DECISION'
  | 'APPLY_PENDING'
  | 'CONFIRMED'
  | 'APPLIED_UNFINISHED'
  /** The execution can't be reconciled any more. */
  | 'IMPEDED';

export interface ReconciliationState extends ExecutionEnvelope<'tovalin.mobile.reconciliation-state'> {
  baseline_id: string;
  baseline_digest: string;
  /** What the worker did to each answer, by question id. */
  intents: Record<string, AnswerIntent>;
  /** Null until the worker has finished the execution. */
  frozen_intents: QuestionIntent[] | null;
  status: ReconciliationStatus;
  last_error: string | null;
  updated_at: string;
  /** Decisions that wait until earlier executions of the send queue are sent. */
  staged_decisions?: ReconciliationDecision[];
  accepted_answered?: number;
}

interface Owner {
  binding: OfflineBinding;
  generation: string;
}

export function createReconciliationState(
  { binding, generation }: Owner,
  { baseline_id, baseline_digest, cells }: ReconciliationBaseline,
): ReconciliationState {
  return {
    kind: 'tovalin.mobile.reconciliation-state',
    version: 1,
    binding,
    generation,
    baseline_id,
    baseline_digest,
    intents: Object.fromEntries(cells.map(({ question_id }) => [question_id, { operation: 'UNCHANGED' }])),
    frozen_intents: null,
    status: 'PREPARED',
    last_error: null,
    updated_at: new Date().toISOString(),
  };
}

/** Throws if the record belongs to another preparation. */
export function requireReconciliationState(
  record: unknown,
  owner: Owner,
  { baseline_id, baseline_digest }: ReconciliationBaseline,
): ReconciliationState {
  const isOwn =
    isRecordOfExecution<ReconciliationState>(record, 'tovalin.mobile.reconciliation-state', owner) &&
    isRecord(record.intents) &&
    record.baseline_id === baseline_id &&
    record.baseline_digest === baseline_digest;
  return isOwn ? record : throwCoded('RECONCILIATION_BASELINE_UNVERIFIABLE');
}
