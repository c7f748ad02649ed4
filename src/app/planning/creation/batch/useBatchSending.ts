import { useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { useCreationKeys } from '../useCreationKeys';
import type { BatchRequest, BatchResult } from './batchExchange';

/** Sends a batch. As long as no answer has come, the same batch is the same creation to the server. */
export function useBatchSending(): (request: BatchRequest) => Promise<BatchResult> {
  const keyOf = useCreationKeys();
  const [answered] = useState(() => new Set<string>());

  function keyFor(request: BatchRequest, answeredBefore?: string): string {
    const key = keyOf({ request, answeredBefore });
    return answered.has(key) ? keyFor(request, key) : key;
  }

  return async (request) => {
    const chave_idempotencia = keyFor(request);
    const result = await dataOf<BatchResult>(
      ApiClient.post('/execucoes/lotes', { ...request, chave_idempotencia }),
    );
    answered.add(chave_idempotencia);
    return result;
  };
}
