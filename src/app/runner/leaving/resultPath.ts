import type { ExecutionStructure, MediaItem } from '../../../form/records/executionRecords';

/** What the screen of a result is told by the one that leads there. */
export interface ResultRouteState {
  returnTo?: string;
  fromReviews?: boolean;
  /** This phone holds a copy that can be filled without a connection. */
  preparedPending?: boolean;
  /** It was finished a moment ago, on this very screen. */
  finishedStructure?: ExecutionStructure;
  finishedMedia?: readonly MediaItem[];
}

/** The screen that shows what became of an execution, with the way back to where this visit came from. */
export function resultPath(executionId: string, returnTo: string): string {
  const path = `/execucoes/${encodeURIComponent(executionId)}`;
  return returnTo ? `${path}?returnTo=${encodeURIComponent(returnTo)}` : path;
}
