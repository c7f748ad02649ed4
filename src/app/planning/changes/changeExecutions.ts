import type { QueryClient } from '@tanstack/react-query';
import { responseForAsker } from '../../../client/session/asker';
import { renew } from '../../core/saving/renew';

/**
 * Sends a change of executions. All that shows them is read again, whatever becomes of it: perhaps only the answer got
 * lost, and what is refused has mostly been changed by somebody else.
 */
export async function changeExecutions<Answer>(
  cache: QueryClient,
  ids: string[],
  request: Promise<Answer>,
): Promise<Answer> {
  try {
    return await responseForAsker(request);
  } finally {
    renew(cache, 'execution', ids);
  }
}
