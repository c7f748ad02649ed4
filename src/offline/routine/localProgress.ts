/** How far an execution has been filled on this phone, which the server may not know yet. */
import type { LocalFirstState } from '../../form/localFirstState';
import type { ExecutionStatus } from '../../form/records/executionRecords';
import { isSha256Hex } from '../../text/data/digests';
import type { OutboxOperationState } from '../outbox/outboxRecords';

/** Fired on the window when executions on this phone have changed, so that screens read them again. */
export const OFFLINE_LOCAL_PROGRESS_EVENT = 'tovalin-offline-local-progress';

interface AnswerProgress {
  started: boolean;
  confirmedStart: boolean;
  pendingAnswers: boolean;
  conflict: boolean;
}

export interface LocalExecutionProgress extends AnswerProgress {
  /** Missing if the execution's answers are sent through the outbox. */
  localFirstState?: LocalFirstState | null;
  /** The server's status of an execution that was finished on the phone. */
  localFirstServerStatus?: ExecutionStatus | null;
}

interface OutboxAnswer {
  protocol: number;
  /** Whether sending this answer also starts the execution. */
  pending_start?: boolean;
  base_revision: string;
  state: OutboxOperationState;
  offline_receipt?: { execution_status?: string } | null;
  /** Error code of the server's last refusal. */
  last_error_code?: string;
}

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
