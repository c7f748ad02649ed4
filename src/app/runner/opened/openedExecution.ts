/** An execution as it was opened for filling, and where its answers are kept. */
import type { ExecutionAnswer, ExecutionRecord } from '../../../form/records/executionRecords';
import type { FormSection } from '../../../form/records/formRecords';
import type { RefusedWork } from '../../../offline/creation/creationRecords';
import type { LocalAnswer, LocalExecution } from '../../../offline/localFirst/runner/localView';

/** An answer as the server or the phone keeps it. */
export interface RunnerAnswer extends LocalAnswer {
  opcoes?: ExecutionAnswer['opcoes'];
  /** Moves with each change of the answer. */
  updated_at?: string;
}

/** The phone marks its own copies; the server sends none of these marks. */
type PhoneMarks = Partial<Omit<LocalExecution, keyof ExecutionRecord>>;

export interface RunnerExecution extends Omit<ExecutionRecord, 'respostas'>, PhoneMarks {
  respostas: RunnerAnswer[];
  /** Created on this phone without a connection: the server doesn't know it yet. */
  _offline_created?: boolean;
  /** Of those: what the server calls it, once it does. */
  _offline_server_execution_id?: string | null;
  /** Created on this phone, and completed in the server's form: what the server hasn't taken of it. */
  _refused_answers?: RefusedWork[];
  /** It has ended without single answers that this phone keeps: they can only be read, from the send queue. */
  _late_answers?: boolean;
  /** The phone holds a copy that lacks its images and that nobody has touched: the server's was opened instead. */
  _online_over_incomplete_local?: boolean;
}

export interface OpenedExecution {
  execution: RunnerExecution;
  sections: FormSection[];
  /** When the server was asked for it, by the phone's clock: what the phone has sent since may be missing. */
  askedAt?: string;
}

/**
 * `phone`: filled on this phone and sent whole. `created`: created on this phone, and sent once the server knows it.
 * `server`: each answer goes to the server, on the phone through the outbox where that is prepared.
 */
export type SaveStrategyName = 'phone' | 'created' | 'server';

/** For requests: nobody but this phone knows the id that it has given an execution. Empty until there is another. */
export const knownId = (execution: RunnerExecution) =>
  execution._offline_created ? (execution._offline_server_execution_id ?? '') : execution.id;

export function saveStrategyOf(execution: RunnerExecution): SaveStrategyName {
  if (execution._localfirst) return 'phone';
  return execution._offline_created ? 'created' : 'server';
}
