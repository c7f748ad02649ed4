import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { answerForAsker } from '../../../../client/session/asker';
import { batchResult } from '../../../../form/records/planningRecords';
import { lastingKeys } from '../../../core/grid/records/lastingKeys';
import { useAuth } from '../../../core/session/authContext';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import { changeExecutions } from '../../changes/changeExecutions';
import { useKeyedCreation } from '../useKeyedCreation';
import { openBatchOutcome } from './BatchOutcome';
import { type BatchRequest, checkAgain } from './batchExchange';
import type { Batch, BatchAction } from './batchPlan';
import { outcomeParts } from './batchTexts';
import { findFailures } from './findFailures';

/** A batch may name thousands of targets, so the browser keeps only the last one: it is planned again after a fault. */
const keys = lastingKeys(() => 'tovalin-batch');

/**
 * Creates what was confirmed, and says what became of it. That may take minutes: whoever doesn't wait goes on to another
 * batch or another screen, and an answer changes nothing there. A failure can be tried again as often as people like.
 */
export function useBatchSending(words: PortalWords, batch: Batch, change: (action: BatchAction) => void) {
  const cache = useQueryClient();
  const user = useAuth().session?.user;
  const send = useKeyedCreation(`o lote de registros de ${words.execution}`, keys);
  const { run } = useBusyAction();
  const [isCreated, setIsCreated] = useState(false);
  const shown = useRef<Batch>(null);
  useEffect(() => {
    shown.current = batch;
    return () => {
      shown.current = null;
    };
  }, [batch]);

  async function create(request: BatchRequest, count: number) {
    const told = await send([user?.id, user?.empresa_id, request], (chave_idempotencia) => {
      const body = { ...request, chave_idempotencia };
      return changeExecutions(cache, [], dataOf(ApiClient.post('/execucoes/lotes', body), batchResult));
    });
    const result = {
      ...told,
      total_criados: told.total_criados ?? count - told.total_falhas,
      // that takes a moment, too: somebody else may have signed in by then
      falhas: await answerForAsker(findFailures(request, told)),
    };
    const [created, failures] = outcomeParts(result, words);
    if (shown.current?.sent !== request) openBatchOutcome({ result, words });
    else if (result.total_falhas > 0) {
      showErrorNotice(`${created}; ${failures}.`);
      change({ type: 'partlyCreated', result });
      checkAgain(cache);
    } else {
      const again = ' O lote já tinha sido enviado antes: nada foi criado em dobro.';
      showSuccessNotice(`${created} com sucesso.${result.reutilizado ? again : ''}`);
      setIsCreated(true);
    }
  }

  return {
    /** Also until the page has been left: a further click would create everything once more. */
    isCreating: batch.sent !== null || isCreated,
    isCreated,
    async create(request: BatchRequest, count: number) {
      change({ type: 'sent', request });
      await run(() => create(request, count).finally(() => change({ type: 'sendingEnded', request })));
    },
  };
}
