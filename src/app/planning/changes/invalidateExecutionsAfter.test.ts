/*
 * Checks that a refused change still marks the cached execution lists as outdated and that the
 * caller gets the refusal itself.
 */
import { QueryClient } from '@tanstack/react-query';
import { beforeEach, expect, it } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { invalidateExecutionsAfterRequest } from './invalidateExecutionsAfterRequest';

beforeEach(stubBrowser);

it('invalidates the cached execution lists if the server refuses a change', async () => {
  const cache = new QueryClient();
  cache.setQueryData(executionQueryKeys.lists, [{ id: 'e1', status: 'PENDENTE' }]);
  const refusal = new Error('Esta execução já foi iniciada.');
  // toBe compares by identity, so an error that was wrapped or replaced on its way to the caller
  // would fail here.
  await expect(invalidateExecutionsAfterRequest(cache, ['e1'], Promise.reject(refusal))).rejects.toBe(
    refusal,
  );
  expect(cache.getQueryState(executionQueryKeys.lists)?.isInvalidated).toBe(true);
});
