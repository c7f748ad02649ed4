/** What the server prepared for an execution: the form snapshot, its questions, and the structure that is shown. */
import { type ExecutionStructure, executionStructure } from '../../../form/records/executionRecords';
import { type FormQuestion, type RawFormSnapshot, snapshotForm } from '../../../form/records/formRecords';
import type { OfflineBinding, PreparationContext } from '../../../form/records/uploadRecords';
import type { PreparationBlock } from '../../../form/records/workPackageRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import { list, parse } from '../../../text/data/schema';
import { type ExecutionEnvelope, isRecordOfExecution } from './envelope';
import type { HeadRecord } from './head';

export interface PreparationPlan {
  kind: 'tovalin.start2.preparation';
  version: 1;
  binding: OfflineBinding;
  generation: string;
  snapshot: RawFormSnapshot;
  /** The active questions, with the ids of the editable form instead of the snapshot's. */
  questions: FormQuestion[];
  base_revision: string;
  budget_bytes: number;
}

/** What the server sends for each question, so that it can be answered without a connection. */
export interface QuestionPreparation {
  protocol: 2;
  pending_start: true;
  start_contract: 1;
  answer_type: string;
  execution_id: string;
  question_id: string;
  server_issuer: string;
  device_id: string;
  base_revision: string;
  snapshot_digest: string;
  receipt_budget: PreparationBlock['receipt_budget'];
  formulario_snapshot: RawFormSnapshot;
  respostas: [];
  question: FormQuestion;
  answer: null;
}

export interface PreparedRecord extends ExecutionEnvelope<'tovalin.localfirst.prepared'> {
  plan: PreparationPlan;
  structure: ExecutionStructure;
  preparation_context?: PreparationContext;
}

/** Throws if the form snapshot doesn't match its digest, as everything that is shown and sent depends on the form. */
export async function validatePreparedRecord(record: unknown, head: HeadRecord): Promise<PreparedRecord> {
  const isOwn =
    isRecordOfExecution<PreparedRecord>(record, 'tovalin.localfirst.prepared', head) &&
    isRecord(record.plan) &&
    isRecord(record.structure);
  if (!isOwn) throwCoded('LOCALFIRST_PREPARATION_INVALID');
  const { plan, structure } = record;
  const digest = await digestCanonicalJson(plan.snapshot);
  if (digest !== head.binding.snapshotDigest) throwCoded('LOCALFIRST_PREPARATION_INVALID');
  return {
    ...record,
    plan: { ...plan, questions: parse(list(snapshotForm.question), plan.questions) ?? [] },
    structure: parse(executionStructure, structure) ?? throwCoded('LOCALFIRST_PREPARATION_INVALID'),
  };
}
