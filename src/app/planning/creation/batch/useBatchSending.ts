import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { type BatchResult, batchResult } from '../../../../form/records/planningRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import { BATCH_TIME_LIMIT, changeExecutions } from '../../changes/changeExecutions';
import { useCreationKeys } from '../useCreationKeys';
import { type BatchRequest, checkBatch } from './batchExchange';
import { outcomeParts } from './batchTexts';

/** Creates what was confirmed, and says what became of it. A failure can be tried again as often as people like. */
export function useBatchSending(words: PortalWords, onPartlyCreated: (result: BatchResult) => void) {
  const send = useKeyedSending();
  const { busy, run } = useBusyAction();
  const [isCreated, setIsCreated] = useState(false);

  async function create(request: BatchRequest, count: number) {
    const told = await send(request);
    const result = { ...told, total_criados: told.total_criados ?? count - told.total_falhas };
    const [created, failures] = outcomeParts(result, words);
    if (result.total_falhas > 0) {
      // what couldn't be created can't be created now either: a server that only counts them names them then
      const named = result.falhas.length > 0 ? result : await checkBatch(request).catch(() => result);
      showErrorNotice(`${created}; ${failures}.`);
      onPartlyCreated({ ...result, falhas: named.falhas });
    } else {
      showSuccessNotice(`${created} com sucesso.`);
      setIsCreated(true);
    }
  }

  return {
    /** Also until the page has been left: a further click would create everything once more. */
    isCreating: busy || isCreated,
    isCreated,
    create: (request: BatchRequest, count: number) => run(() => create(request, count)),
  };
}

/** Until its answer has come, a batch that is sent again is the same creation to the server; after that, a new one. */
function useKeyedSending() {
  const cache = useQueryClient();
  const keyOf = useCreationKeys();
  const [answered] = useState(() => new Set<string>());

  function keyFor(request: BatchRequest, answeredBefore?: string): string {
    const key = keyOf({ request, answeredBefore });
    return answered.has(key) ? keyFor(request, key) : key;
  }

  return async (request: BatchRequest) => {
    const chave_idempotencia = keyFor(request);
    const creation = ApiClient.post(
      '/execucoes/lotes',
      { ...request, chave_idempotencia },
      { timeout: BATCH_TIME_LIMIT },
    );
    const result = await changeExecutions(cache, [], dataOf(creation, batchResult));
    answered.add(chave_idempotencia);
    return result;
  };
}
