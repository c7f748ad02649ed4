import type { QueryClient } from '@tanstack/react-query';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';

/**
 * Awaits a request that changes executions, then invalidates their queries, even if it fails: perhaps only the response
 * was lost, or another user has changed the execution.
 */
export async function awaitExecutionChange<Result>(
  cache: QueryClient,
  ids: string[],
  request: Promise<Result>,
): Promise<Result> {
  try {
    return await rejectIfSessionReplaced(request);
  } finally {
    invalidateAfterChange(cache, 'execution', ids);
  }
}
