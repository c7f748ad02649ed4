import { ApiClient } from '../../../../client/apiClient';
import { responseData } from '../../../../client/responses';
import { batchResult } from '../../../../form/records/planningRecords';
import { createStoredIdempotencyKeys } from '../../../core/saving/lostResponses/IdempotencyKeys';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { usePlanSending } from '../usePlanSending';
import { openBatchOutcome } from './BatchOutcome';
import type { BatchRequest } from './batchExchange';
import type { BatchAction, BatchPlan } from './batchPlan';
import { outcomeParts } from './batchTexts';
import { findFailures } from './findFailures';

/** A batch may name thousands of targets, so the browser keeps only the last one: it is planned again after a fault. */
const keys = createStoredIdempotencyKeys(() => 'tovalin-batch');

/** Creates what was confirmed, which may take minutes, and says what became of it. */
export function useBatchSending(
  words: PortalWords,
  plan: BatchPlan,
  request: BatchRequest | null,
  change: (action: BatchAction) => void,
) {
  const { create, ...state } = usePlanSending(request, `o lote de registros de ${words.execution}`, keys);

  return {
    ...state,
    create: (count: number) =>
      create(
        async (chave_idempotencia) => {
          const sending = ApiClient.post('/execucoes/lotes', { ...request, chave_idempotencia });
          const told = await responseData(sending, batchResult);
          return {
            ...told,
            total_criados: told.total_criados ?? count - told.total_falhas,
            // whoever loads the page anew before all of it is known can still ask for it by the same key
            falhas: await findFailures(plan, told),
          };
        },
        (result, isShown) => {
          const [created, failures] = outcomeParts(result, words);
          const isWhole = result.total_falhas === 0;
          if (!isShown()) openBatchOutcome({ result, words });
          else if (isWhole) {
            const again = ' O lote já tinha sido enviado antes: nada foi criado em dobro.';
            showSuccessNotice(`${created} com sucesso.${result.reutilizado ? again : ''}`);
          } else {
            showErrorNotice(`${created}; ${failures}.`);
            change({ type: 'partlyCreated', result });
          }
          return isWhole;
        },
      ),
  };
}
