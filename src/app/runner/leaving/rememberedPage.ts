/** Remembers the last open page of each form, as long as the browser tab exists. */
import { serverScopedKey } from '../../../boot/selectedServer';

const pageStorageKeyOf = (executionId: string) => serverScopedKey(`tovalin-exec-page-${executionId}`);

export function rememberLastPage(executionId: string, index: number): void {
  sessionStorage.setItem(pageStorageKeyOf(executionId), String(index));
}

export function forgetLastPage(executionId: string): void {
  sessionStorage.removeItem(pageStorageKeyOf(executionId));
}

/**
 * Returns the page index, from 0: the one in the link (`pagina`, from 1), or the last one that was open in this tab.
 */
export function getInitialPageIndex(executionId: string, pagina: string | null): number {
  if (/^\d+$/.test(pagina ?? '')) return Math.max(0, Number(pagina) - 1);
  const stored = sessionStorage.getItem(pageStorageKeyOf(executionId)) ?? '';
  return /^\d+$/.test(stored) ? Number(stored) : 0;
}
