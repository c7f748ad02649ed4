/** Progress of an execution on this phone, as shown in lists. */
import type { LocalFirstState } from '../../../form/localFirstState';
import type { ProcessedStatus } from '../../../form/records/uploadRecords';
import type { HeadRecord } from './head';

export interface ExecutionProgress {
  state: LocalFirstState;
  /** Number of answers that the worker entered. After the upload: number of answers that the server accepted. */
  answered: number;
  total: number;
  started: boolean;
  confirmedByServer: boolean;
  draftConfirmed?: true;
  serverStatus?: ProcessedStatus;
  illustrationsReady?: boolean;
}

export function toExecutionProgress(head: HeadRecord): ExecutionProgress {
  const { state, answered, accepted_answered, question_ids, started, draft_confirmed, processing_status } =
    head;
  return {
    state,
    answered: accepted_answered ?? answered,
    total: question_ids.length,
    started,
    confirmedByServer: state === 'CONFIRMADA_SERVIDOR',
    ...(draft_confirmed && { draftConfirmed: draft_confirmed }),
    ...(processing_status && { serverStatus: processing_status }),
  };
}
