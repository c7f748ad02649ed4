import type { ExecutionStructure, MediaItem } from '../../../form/records/executionRecords';

export interface ResultRouteState {
  returnTo?: string;
  fromReviews?: boolean;
  /** Whether this phone has a copy of the execution that can be filled without a connection. */
  preparedPending?: boolean;
  /** Set if the execution was finished a moment ago: the result then opens without a request. */
  finishedStructure?: ExecutionStructure;
  finishedMedia?: readonly MediaItem[];
}

/** Address of the screen that shows an execution's result; its back button leads to `returnTo`. */
export function executionResultPath(executionId: string, returnTo: string): string {
  const path = `/execucoes/${encodeURIComponent(executionId)}`;
  return returnTo ? `${path}?returnTo=${encodeURIComponent(returnTo)}` : path;
}
