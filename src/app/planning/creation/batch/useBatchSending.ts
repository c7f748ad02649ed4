import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { type BatchResult, batchResult } from '../../../../form/records/planningRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import { changeExecutions } from '../../changes/changeExecutions';
import { useKeyedCreation } from '../useKeyedCreation';
import type { BatchRequest } from './batchExchange';
import { outcomeParts } from './batchTexts';
import { findFailures } from './findFailures';

/** Creates what was confirmed, and says what became of it. A failure can be tried again as often as people like. */
export function useBatchSending(words: PortalWords, onPartlyCreated: (result: BatchResult) => void) {
  const cache = useQueryClient();
  const send = useKeyedCreation(`o lote de registros de ${words.execution}`);
  const { busy, run } = useBusyAction();
  const [isCreated, setIsCreated] = useState(false);

  async function create(request: BatchRequest, count: number) {
    const told = await send(request, (chave_idempotencia) => {
      const body = { ...request, chave_idempotencia };
      return changeExecutions(cache, [], dataOf(ApiClient.post('/execucoes/lotes', body), batchResult));
    });
    const result = { ...told, total_criados: told.total_criados ?? count - told.total_falhas };
    const [created, failures] = outcomeParts(result, words);
    if (result.total_falhas > 0) {
      const falhas = await findFailures(request, result);
      showErrorNotice(`${created}; ${failures}.`);
      onPartlyCreated({ ...result, falhas });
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
