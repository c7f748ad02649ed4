/** Rows of the worker's lists: the server's data and what the phone adds to it. */
import type { LocalFirstState } from '../../../../form/localFirstState';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import type { SaveStrategyName } from '../../../runner/opened/openedExecution';

/** Progress of an execution on this phone, as its card shows it. */
export interface LocalStatus {
  /** Null if the execution's answers are sent one by one. */
  state: LocalFirstState | null;
  label: string;
  hasStarted: boolean;
  hasConflict: boolean;
}

/** An open execution as the page shows it. */
export interface RoutineListRow extends RoutineRow {
  /** Missing if the execution wasn't filled on this phone. */
  local?: LocalStatus;
  /** The execution isn't on the phone yet, as the first download is still running. */
  _awaits_download?: true;
  /** The execution was created on this phone, and isn't sent completely yet. */
  _offline_created?: true;
  /** Whether the phone has the form's questions. Only for executions created on this phone. */
  _has_form_structure?: boolean;
}

type QueuedExecution = Pick<RoutineRow, 'id' | 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;

/** An execution in the send queue: finished and not accepted by the server yet, or refused by it. */
export interface LocalQueueEntry {
  /** Id on the server, or the local id of an execution that was created on this phone. */
  id: string;
  /** How the execution was saved. Missing if it comes from the work package. */
  saveStrategy?: Exclude<SaveStrategyName, 'phone'>;
  state: LocalFirstState;
  conflictCode?: string | null;
  /** The server's reason for refusing the execution. */
  refusal?: string;
  /** The server will never accept the entry, as the execution has ended. The worker may discard it. */
  isUnwanted?: true;
  /** The server refuses photos, files or signatures. Only set if answers are sent one by one. */
  hasRefusedFiles?: true;
  /** The execution is also listed among the open ones, as the worker can still fill it. */
  isStillOpen?: true;
  /** The execution exists only on this phone, so discarding it deletes it completely. */
  isOnlyHere?: true;
  /** The server has the execution but refuses some answers or photos, which the worker can correct in the form. */
  isCompletable?: true;
  /** Data of the execution from the work package; null if it isn't in there. */
  workItem: { routine: QueuedExecution } | null;
  execution: QueuedExecution;
  /** Earlier entry that can't be sent. It blocks this entry, as the queue is sent in order. */
  blockedBy?: LocalQueueEntry;
}
