/** The rows of the worker's lists, with what the phone knows beside the server. */
import type { LocalFirstState } from '../../../../form/localFirstState';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import type { SaveStrategyName } from '../../../runner/opened/openedExecution';

/** What people are told of the work on this phone. */
export interface LocalMark {
  /** None where answers are sent one by one. */
  state: LocalFirstState | null;
  label: string;
  hasStarted: boolean;
  hasConflict: boolean;
}

/** An open execution as the page shows it. */
export interface RoutineListRow extends RoutineRow {
  /** None without any work on this phone. */
  local?: LocalMark;
  /** The phone's first download has yet to bring it. */
  _awaits_download?: true;
  /** It was created on this phone, and the server doesn't know it yet. */
  _offline_created?: true;
  /** Only of those: whether the phone has the questions of its form. */
  _has_form_structure?: boolean;
}

type QueuedExecution = Pick<RoutineRow, 'id' | 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;

/** An execution that waits on this phone: finished and not yet taken by the server, or in conflict with it. */
export interface LocalQueueEntry {
  /** The execution's id; the local one while the server doesn't know it. */
  id: string;
  /** The one that it was filled on; none for what the day's download has brought. */
  saveStrategy?: Exclude<SaveStrategyName, 'phone'>;
  state: LocalFirstState;
  conflictCode?: string | null;
  /** The server's own sentence, where it is known. */
  refusal?: string;
  /** The work has ended without it: nobody needs to try again, and the worker may give it up. */
  isUnwanted?: true;
  /** Of those that travel answer by answer: photos, files or signatures are among what the server refuses. */
  hasRefusedFiles?: true;
  /** It stands among the open ones, too: the worker goes on filling it. */
  isStillOpen?: true;
  /** The server doesn't know it: whoever gives it up leaves nothing of it anywhere. */
  isOnlyHere?: true;
  /** The server has all that it takes, and asks for something more: the worker adds that in its form. */
  isCompletable?: true;
  /** What the day's download brought of it. */
  workItem: { routine: QueuedExecution } | null;
  execution: QueuedExecution;
  /** What was finished before it can't be sent, and none overtakes another. */
  blockedBy?: LocalQueueEntry;
}
