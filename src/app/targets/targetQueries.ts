import type { SessionUser } from '../../client/records/account';

/**
 * Where the query cache keeps target data. Every key names its owner, so that nothing of one user or
 * Portal ever shows under another, and a change can refresh all that belongs together.
 */
export function targetQueryKeys(user: SessionUser | undefined) {
  const owner = [user?.id, user?.empresa_id];
  return {
    grid: ['alvos', 'grid', ...owner],
    filterOptions: ['alvos', 'filter-options', ...owner],
    classifications: ['alvos', 'classificacoes', ...owner],
  };
}
