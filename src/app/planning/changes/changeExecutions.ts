import type { QueryClient } from '@tanstack/react-query';
import { responseForSameSession } from '../../../client/session/requestSession';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';

/**
 * Sends a change of executions. All that shows them is read again, whatever becomes of it: perhaps only the response
 * got lost, and what is refused has mostly been changed by somebody else.
 */
export async function changeExecutions<Result>(
  cache: QueryClient,
  ids: string[],
  request: Promise<Result>,
): Promise<Result> {
  try {
    return await responseForSameSession(request);
  } finally {
    invalidateAfterChange(cache, 'execution', ids);
  }
}
