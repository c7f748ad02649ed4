/** Rows of the worker's lists: the server's data and what the phone adds to it. */
import type { LocalFirstState } from '../../../../form/localFirstState';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import type { SaveStrategyName } from '../../../runner/opened/openedExecution';

/** Progress of an execution on this phone, as its card shows it. */
export interface LocalStatus {
  /** Null if the execution is sent answer by answer. */
  state: LocalFirstState | null;
  label: string;
  hasStarted: boolean;
  hasConflict: boolean;
}

/** An open execution as the page shows it. */
export interface RoutineListRow extends RoutineRow {
  /** Missing if there is no work on this phone. */
  local?: LocalStatus;
  /** Not on the phone yet, as its first download is still running. */
  _awaits_download?: true;
  /** Created on this phone and not sent completely yet. */
  _offline_created?: true;
  /** Whether the phone has the form's questions. Only for executions created on this phone. */
  _has_form_structure?: boolean;
}

type QueuedExecution = Pick<RoutineRow, 'id' | 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;

/** An execution in the send queue: finished and not accepted by the server yet, or refused by it. */
export interface LocalQueueEntry {
  /** The server's id, or the local one of an execution that was created on this phone. */
  id: string;
  /** How the execution was saved. Missing if it comes from the work package. */
  saveStrategy?: Exclude<SaveStrategyName, 'phone'>;
  state: LocalFirstState;
  conflictCode?: string | null;
  /** Why the server refuses the execution, in its own words. */
  refusal?: string;
  /** The server will never accept this work, as the execution has ended: the worker may discard it. */
  isUnwanted?: true;
  /** The server refuses photos, files or signatures. Only for executions sent answer by answer. */
  hasRefusedFiles?: true;
  /** Also listed among the open executions, as the worker can still fill it. */
  isStillOpen?: true;
  /** The server doesn't have the execution: discarding it deletes all of it. */
  isOnlyHere?: true;
  /** The server has the execution but refuses a part, which the worker can correct in the form. */
  isCompletable?: true;
  /** The execution as in the work package. */
  workItem: { routine: QueuedExecution } | null;
  execution: QueuedExecution;
  /** An earlier entry that can't be sent. This one waits, as the queue is sent in order. */
  blockedBy?: LocalQueueEntry;
}
