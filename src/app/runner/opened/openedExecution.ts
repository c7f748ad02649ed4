/** The execution that was opened for filling, and its save strategy. */
import { START2_ENABLED } from '../../../boot/buildSettings';
import type { ExecutionAnswer, ExecutionRecord } from '../../../form/records/executionRecords';
import type { FormSection } from '../../../form/records/formRecords';
import type { RefusedAnswerDetails } from '../../../offline/creation/creationRecords';
import type { LocalAnswer, LocalExecution } from '../../../offline/localFirst/runner/displayedExecution';

/** An answer as the server or the phone stores it. */
export interface RunnerAnswer extends LocalAnswer {
  opcoes?: ExecutionAnswer['opcoes'];
  /** Time of the last change, which tells the newer of two answers. */
  updated_at?: string;
}

/** Fields that only the phone's copies of executions have. */
type PhoneMarks = Partial<Omit<LocalExecution, keyof ExecutionRecord>>;

export interface RunnerExecution extends Omit<ExecutionRecord, 'respostas'>, PhoneMarks {
  respostas: RunnerAnswer[];
  /** Created on this phone without a connection; the server may not know it yet. */
  _offline_created?: boolean;
  /** The server's id for an execution that was created on this phone, once there is one. */
  _offline_server_execution_id?: string | null;
  /** Answers that the server refused, if the execution was created on this phone and is completed online. */
  _refused_answers?: RefusedAnswerDetails[];
  /** The execution ended before this phone had sent all answers. The worker can still read the unsent ones. */
  _late_answers?: boolean;
  /** Whether the server's version was opened, as the phone's copy lacks images and has no answers. */
  _online_over_incomplete_local?: boolean;
  /** See `startsWithFirstAnswer`. */
  _start2?: boolean;
}

export interface OpenedExecution {
  execution: RunnerExecution;
  sections: FormSection[];
  /** Phone's time when the execution was requested from the server. Answers sent since may be missing. */
  askedAt?: string;
}

/**
 * Where answers are saved:
 * - `phone`: on this phone, which sends the execution as a whole after the finish
 * - `created`: on this phone, where the execution was created, until the server knows it
 * - `server`: on the server, one by one; on phones through the outbox if the question is prepared for it
 */
export type SaveStrategyName = 'phone' | 'created' | 'server';

/**
 * Returns the server's id of the execution, for requests. Empty while the server doesn't know an execution that was
 * created on this phone.
 */
export const serverExecutionIdOf = (execution: RunnerExecution) =>
  execution._offline_created ? (execution._offline_server_execution_id ?? '') : execution.id;

/** Whether this is the phone's copy of an execution that its first answer starts, even without a connection. */
export const startsWithFirstAnswer = (execution: RunnerExecution) =>
  START2_ENABLED && execution._start2 === true;

export function saveStrategyOf(execution: RunnerExecution): SaveStrategyName {
  if (execution._localfirst) return 'phone';
  return execution._offline_created ? 'created' : 'server';
}
