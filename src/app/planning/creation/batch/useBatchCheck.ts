import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { useBatchExecutors, useBatchForms, useBatchPreview } from './batchExchange';
import { type Batch, batchRequest, targetCount } from './batchPlan';
import { missingChoices } from './missingChoices';

/** What there is to choose from, what is still missing and, once nothing is, what the server says to the batch. */
export function useBatchCheck({ plan, result }: Batch, words: PortalWords) {
  const forms = useBatchForms();
  const executors = useBatchExecutors(plan.executorMode && plan.formId);
  const offered = {
    forms: new Set(forms.data?.map(({ formulario_id }) => formulario_id)),
    executors: new Set(executors.data?.map(({ id }) => id)),
  };
  const missing = missingChoices(plan, offered, words);
  const request = Object.values(missing).some(Boolean) ? null : batchRequest(plan);
  const preview = useBatchPreview(request, result !== null);
  const { total_alvos, total_validos, total_falhas = 0 } = preview.data ?? {};
  const count = targetCount(plan, total_alvos);
  const problems = (result ?? preview.data)?.falhas ?? [];
  return {
    forms,
    executors,
    offered,
    /** The one for all targets. Whoever is no longer offered is no longer chosen. */
    executor: executors.data?.find(({ id }) => id === plan.executorId),
    missing,
    request,
    preview,
    /** For how many targets it is. */
    count,
    /** The server would create all of it. */
    isValid: count > 0 && total_validos === count && total_falhas === 0,
    /** What keeps it from being created, or has. */
    problems,
    /** The same, by the target. Ids come back in either case. */
    failures: new Map(problems.map((failure) => [failure.alvo_id.toLowerCase(), failure])),
  };
}
