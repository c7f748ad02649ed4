import {
  currentRequestSession,
  isCurrentSession,
  type RequestSession,
} from '../../../client/session/requestSession';

/**
 * Page and scroll position of the table when the user left it. Stored in memory, as it isn't worth an address
 * parameter.
 */
interface LeftPage {
  /**
   * Key of the browser's history entry to which the position belongs. Undefined if an execution was opened: then any
   * way back restores the position.
   */
  step?: string;
  /** Filters and order of the list, as in the page's address. */
  query: string;
  page: number;
  pageSize: number;
  /** Scroll position inside the table, in pixels. */
  scroll?: number;
}

let left: { place: LeftPage; by: RequestSession } | null = null;

export function noteLeftPage(place: LeftPage): void {
  left = { place, by: currentRequestSession() };
}

export function pageLeftAt(query: string, step: string): LeftPage | null {
  if (!left || !isCurrentSession(left.by)) return null;
  const { place } = left;
  return place.query === query && (place.step ?? step) === step ? place : null;
}
