import { safeInternalPath } from './internalPaths';

/** Where the runner and the creation of executions lead back to: the worker's list as it was, else the grid. */
export function routineReturnPath(target: unknown, fallback = '/execucoes'): string {
  const path = safeInternalPath(target, fallback);
  return /^\/minha-rotina(?:[?#]|$)/.test(path) ? path : fallback;
}
