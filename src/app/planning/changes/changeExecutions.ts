import type { QueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import { normaliseError } from '../../../client/errors';
import { answerForAsker } from '../../../client/session/asker';
import { invalidateExecutionCaches } from '../../core/executions/executionQueries';

/** Sends a change of executions. All that shows them is read again, also when only the answer got lost. */
export async function changeExecutions<Answer>(
  cache: QueryClient,
  ids: string[],
  request: Promise<AxiosResponse<Answer>>,
): Promise<Answer> {
  try {
    const { data } = await answerForAsker(request);
    invalidateExecutionCaches(cache, ...ids);
    return data;
  } catch (failure) {
    if (normaliseError(failure).isNetworkError) invalidateExecutionCaches(cache, ...ids);
    throw failure;
  }
}
