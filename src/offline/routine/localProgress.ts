/** How far an execution has come on this phone, beside what the server says about it. */
import type { LocalFirstState } from '../../form/localFirstState';
import type { ExecutionStatus } from '../../form/records/executionRecords';
import { isSha256Hex } from '../../text/data/digests';
import type { OutboxOperationState } from '../outbox/outboxRecords';

/** Fired on the window after every change of local work; whoever shows local work reads it again. */
export const OFFLINE_LOCAL_PROGRESS_EVENT = 'tovalin-offline-local-progress';

interface AnswerProgress {
  started: boolean;
  confirmedStart: boolean;
  pendingAnswers: boolean;
  conflict: boolean;
}

export interface LocalExecutionProgress extends AnswerProgress {
  /** None for an execution whose answers go through the outbox. */
  localFirstState?: LocalFirstState | null;
  /** What the server made of the execution that the phone sent. */
  localFirstServerStatus?: ExecutionStatus | null;
}

/** An answer in the outbox, which sends each one by itself. */
interface OutboxAnswer {
  protocol: number;
  /** The answer also starts its execution. */
  pending_start?: boolean;
  base_revision: string;
  state: OutboxOperationState;
  offline_receipt?: { execution_status?: string } | null;
  /** The server's word when it last refused the answer. */
  last_error_code?: string;
}

/** Sums up what the outbox holds of one execution. */
export function summarizeOutboxProgress(answers: readonly OutboxAnswer[]): AnswerProgress {
  const starts = answers.filter((answer) => answer.pending_start);
  return {
    started: starts.some(({ protocol, base_revision }) => protocol === 1 && isSha256Hex(base_revision)),
    confirmedStart: starts.some(
      ({ state, offline_receipt }) =>
        state === 'CONFIRMED' && offline_receipt?.execution_status === 'EM_ANDAMENTO',
    ),
    pendingAnswers: answers.some(({ state }) => state === 'PENDING' || state === 'SENDING'),
    conflict: answers.some(
      ({ state, last_error_code }) => state === 'CONFLICT' || (state !== 'CONFIRMED' && last_error_code),
    ),
  };
}
