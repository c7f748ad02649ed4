import type { QueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import { answerForAsker } from '../../../client/session/asker';
import { renew } from '../../core/cacheKeys';

/**
 * Sends a change of executions. All that shows them is read again, whatever becomes of it: perhaps only the answer got
 * lost, and what is refused has mostly been changed by somebody else.
 */
export async function changeExecutions<Answer>(
  cache: QueryClient,
  ids: string[],
  request: Promise<AxiosResponse<Answer>>,
): Promise<Answer> {
  try {
    return (await answerForAsker(request)).data;
  } finally {
    renew(cache, 'execution', ids);
  }
}
