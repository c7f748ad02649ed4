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

/**
 * Idempotency key of the last batch, which survives a reload. Only one is stored, as a batch may have thousands of
 * targets.
 */
const keys = createStoredIdempotencyKeys(() => 'tovalin-batch');

/** Creates the confirmed batch, which may take minutes, and shows the result. */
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
            // awaited before the idempotency key is deleted: after a reload, the same batch still returns this result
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
