import { ApiClient } from '../../../../client/apiClient';
import { responseData } from '../../../../client/responses';
import { batchResult } from '../../../../form/records/planningRecords';
import { createStoredIdempotencyKeys } from '../../../core/saving/lostResponses/IdempotencyKeys';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useIdempotentExecutionCreation } from '../useIdempotentExecutionCreation';
import { showBatchOutcome } from './BatchOutcome';
import type { BatchAction, BatchPlan } from './batchPlan';
import type { BatchRequest } from './batchRequests';
import { formatCreatedAndFailedCounts } from './batchTexts';
import { findBatchFailures } from './findBatchFailures';

/**
 * Stores the idempotency key of the last batch, to survive a reload. Only one, as a batch may have thousands of
 * targets.
 */
const idempotencyKeys = createStoredIdempotencyKeys(() => 'tovalin-batch');

/** Creates the confirmed batch, which may take minutes, and shows the result. */
export function useBatchSubmission(
  words: PortalWords,
  plan: BatchPlan,
  request: BatchRequest | null,
  change: (action: BatchAction) => void,
) {
  const { create, ...state } = useIdempotentExecutionCreation(
    request,
    `o lote de registros de ${words.execution}`,
    idempotencyKeys,
  );

  return {
    ...state,
    create: (count: number) =>
      create(
        async (chave_idempotencia) => {
          const sending = ApiClient.post('/execucoes/lotes', { ...request, chave_idempotencia });
          const response = await responseData(sending, batchResult);
          return {
            ...response,
            total_criados: response.total_criados ?? count - response.total_falhas,
            // awaited before the idempotency key is removed: if the page is reloaded meanwhile, a retry returns the
            // same result
            falhas: await findBatchFailures(plan, response),
          };
        },
        (result, isShown) => {
          const [created, failures] = formatCreatedAndFailedCounts(result, words);
          const isWhole = result.total_falhas === 0;
          if (!isShown()) showBatchOutcome({ result, words });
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
