import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import { BATCH_TIME_LIMIT, changeExecutions } from '../../changes/changeExecutions';
import { useCreationKeys } from '../useCreationKeys';
import type { BatchRequest, BatchResult } from './batchExchange';
import { outcomeParts } from './batchTexts';

/** Creates what was confirmed, and says what became of it. A failure can be tried again as often as people like. */
export function useBatchSending(words: PortalWords, onPartlyCreated: (result: BatchResult) => void) {
  const send = useKeyedSending();
  const { busy, run } = useBusyAction();
  const [isCreated, setIsCreated] = useState(false);

  async function create(request: BatchRequest) {
    const result = await send(request);
    const [created, failures] = outcomeParts(result, words);
    if (result.total_falhas) {
      showErrorNotice(`${created}; ${failures}.`);
      onPartlyCreated(result);
    } else {
      showSuccessNotice(`${created} com sucesso.`);
      setIsCreated(true);
    }
  }

  return {
    /** Also until the page has been left: a further click would create everything once more. */
    isCreating: busy || isCreated,
    isCreated,
    create: (request: BatchRequest) => run(() => create(request)),
  };
}

/** Until its answer has come, a batch that is sent again is the same creation to the server; after that, a new one. */
function useKeyedSending(): (request: BatchRequest) => Promise<BatchResult> {
  const cache = useQueryClient();
  const keyOf = useCreationKeys();
  const [answered] = useState(() => new Set<string>());

  function keyFor(request: BatchRequest, answeredBefore?: string): string {
    const key = keyOf({ request, answeredBefore });
    return answered.has(key) ? keyFor(request, key) : key;
  }

  return async (request) => {
    const chave_idempotencia = keyFor(request);
    const creation = ApiClient.post<{ data: BatchResult }>(
      '/execucoes/lotes',
      { ...request, chave_idempotencia },
      { timeout: BATCH_TIME_LIMIT },
    );
    const { data } = await changeExecutions(cache, [], creation);
    answered.add(chave_idempotencia);
    return data;
  };
}
