import { safeInternalPath } from './internalPaths';

/**
 * Returns the page to open after leaving the runner or the creation of executions: the routine with its filters if the
 * user came from it, otherwise the list of all executions.
 */
export function routineReturnPath(target: unknown, fallback = '/execucoes'): string {
  const path = safeInternalPath(target, fallback);
  return /^\/minha-rotina(?:[?#]|$)/.test(path) ? path : fallback;
}
