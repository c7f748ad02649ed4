import type { QueryClient } from '@tanstack/react-query';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';

/**
 * Awaits a request that changes executions, then invalidates their cached queries. Does so after an error, too, as the
 * server may have made the change although its response was lost.
 */
export async function invalidateExecutionsAfterRequest<Result>(
  cache: QueryClient,
  ids: string[],
  request: Promise<Result>,
): Promise<Result> {
  try {
    return await rejectIfSessionReplaced(request);
  } finally {
    invalidateQueriesAfterChange(cache, 'execution', ids);
  }
}
