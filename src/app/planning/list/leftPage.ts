import {
  currentRequestSession,
  isCurrentSession,
  type RequestSession,
} from '../../../client/session/requestSession';

/**
 * The page of the table on which somebody was, and how far down. It isn't worth a place in the address, but whoever
 * comes back wants to go on where they were.
 */
interface LeftPage {
  /**
   * The step of the browser's history that leads back here, as its arrows do. Without one somebody has opened an
   * execution, and any way back will do.
   */
  step?: string;
  /** The list, as it stood in the address. */
  query: string;
  page: number;
  pageSize: number;
  /** In pixels, inside the table. */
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
