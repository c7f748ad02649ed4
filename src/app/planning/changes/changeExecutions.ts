import type { QueryClient } from '@tanstack/react-query';
import { answerForAsker } from '../../../client/session/asker';
import { renew } from '../../core/renew';

/**
 * Hundreds at once take the server minutes. The dialogs let people leave long before, and it goes on also when nobody
 * waits for its answer any more.
 */
export const BATCH_TIME_LIMIT = 5 * 60_000;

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
    return await answerForAsker(request);
  } finally {
    renew(cache, 'execution', ids);
  }
}
