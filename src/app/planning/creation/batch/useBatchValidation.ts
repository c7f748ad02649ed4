import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { type Batch, buildBatchRequest, countBatchTargets } from './batchPlan';
import { useBatchExecutorOptions, useBatchFormOptions, useServerBatchValidation } from './batchRequests';
import { findMissingBatchChoices } from './findMissingBatchChoices';

/** Loads the options of the page, finds missing choices and, if there are none, validates the batch on the server. */
export function useBatchValidation({ plan, result }: Batch, words: PortalWords) {
  const forms = useBatchFormOptions();
  const executors = useBatchExecutorOptions(plan.executorMode && plan.formId);
  const offered = {
    forms: new Set(forms.data?.map(({ formulario_id }) => formulario_id)),
    executors: new Set(executors.data?.map(({ id }) => id)),
  };
  const missing = findMissingBatchChoices(plan, offered, words);
  const request = Object.values(missing).some(Boolean) ? null : buildBatchRequest(plan);
  const preview = useServerBatchValidation(request, result !== null);
  const { total_alvos, total_validos, total_falhas = 0 } = preview.data ?? {};
  const count = countBatchTargets(plan, total_alvos);
  const problems = (result ?? preview.data)?.falhas ?? [];
  return {
    forms,
    executors,
    offered,
    /** The executor for all targets; undefined if no longer offered. */
    executor: executors.data?.find(({ id }) => id === plan.executorId),
    missing,
    request,
    preview,
    /** Number of selected targets. */
    count,
    /** Whether the server would create the whole batch. */
    isValid: count > 0 && total_validos === count && total_falhas === 0,
    /** Targets whose execution couldn't be created. Before the batch is sent, those that the validation refuses. */
    problems,
    /** `problems` by target id in lower case, as the server may change the case of ids. */
    failures: new Map(problems.map((failure) => [failure.alvo_id.toLowerCase(), failure])),
  };
}
