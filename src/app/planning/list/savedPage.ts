import {
  identifyCurrentSession,
  isCurrentSession,
  type RequestSession,
} from '../../../client/session/requestSession';

/** Page and scroll position of the table when the user left it. Kept in memory, not in the page's address. */
interface SavedPage {
  /**
   * Key of the browser's history entry for which the position is restored. Undefined if the user opened an execution:
   * then it is restored however the user returns to the list.
   */
  step?: string;
  /** Filters and order of the list, as in the page's address. */
  query: string;
  page: number;
  pageSize: number;
  /** Scroll position inside the table, in pixels. */
  scroll?: number;
}

let saved: { place: SavedPage; session: RequestSession } | null = null;

export function saveTablePosition(place: SavedPage): void {
  saved = { place, session: identifyCurrentSession() };
}

export function findSavedTablePosition(query: string, step: string): SavedPage | null {
  if (!saved || !isCurrentSession(saved.session)) return null;
  const { place } = saved;
  return place.query === query && (place.step ?? step) === step ? place : null;
}
