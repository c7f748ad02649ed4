/** The execution that was opened for filling, and its save strategy. */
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
  /** Refused entries of an execution that was created on this phone, and whose form is completed online. */
  _refused_answers?: RefusedAnswerDetails[];
  /** The execution ended before this phone had sent all answers: they can only be read, from the send queue. */
  _late_answers?: boolean;
  /** The phone's copy lacks images and was never filled, so the server's version was opened instead. */
  _online_over_incomplete_local?: boolean;
}

export interface OpenedExecution {
  execution: RunnerExecution;
  sections: FormSection[];
  /** When the execution was requested from the server, by the phone's clock: answers sent since may be missing. */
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
 * Returns the id for requests, as the server doesn't know ids that this phone has assigned. Empty until the server has
 * assigned one.
 */
export const serverIdOf = (execution: RunnerExecution) =>
  execution._offline_created ? (execution._offline_server_execution_id ?? '') : execution.id;

export function saveStrategyOf(execution: RunnerExecution): SaveStrategyName {
  if (execution._localfirst) return 'phone';
  return execution._offline_created ? 'created' : 'server';
}
