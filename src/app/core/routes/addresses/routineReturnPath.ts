import { safeInternalPath } from './internalPaths';

/**
 * Returns where the runner and the creation of executions lead back to: the routine with its filters, or else the list
 * of all executions.
 */
export function routineReturnPath(target: unknown, fallback = '/execucoes'): string {
  const path = safeInternalPath(target, fallback);
  return /^\/minha-rotina(?:[?#]|$)/.test(path) ? path : fallback;
}
