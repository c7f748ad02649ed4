/** The page of a long form on which this tab's visitor stood last. */
import { serverScopedKey } from '../../../boot/selectedServer';

const keyOf = (executionId: string) => serverScopedKey(`tovalin-exec-page-${executionId}`);

export function rememberPage(executionId: string, index: number): void {
  sessionStorage.setItem(keyOf(executionId), String(index));
}

export function forgetPage(executionId: string): void {
  sessionStorage.removeItem(keyOf(executionId));
}

/** Counted from 0. A link may name a page, counted from 1. */
export function pageToOpen(executionId: string, pagina: string | null): number {
  if (/^\d+$/.test(pagina ?? '')) return Math.max(0, Number(pagina) - 1);
  const stored = sessionStorage.getItem(keyOf(executionId)) ?? '';
  return /^\d+$/.test(stored) ? Number(stored) : 0;
}
