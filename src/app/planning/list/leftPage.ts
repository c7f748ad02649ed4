/**
 * The page of the table on which somebody opened an execution, and how far down. It isn't worth a place in the
 * address, but whoever comes back wants to go on where they were.
 */
interface LeftPage {
  /** The list, as it stood in the address. */
  query: string;
  page: number;
  pageSize: number;
  /** In pixels, inside the table. */
  scroll: number;
}

let left: LeftPage | null = null;

export function noteLeftPage(place: LeftPage): void {
  left = place;
}

export function pageLeftAt(query: string): LeftPage | null {
  return left?.query === query ? left : null;
}

/** It serves one return: after that, people go elsewhere in the list. */
export function forgetLeftPage(): void {
  left = null;
}
