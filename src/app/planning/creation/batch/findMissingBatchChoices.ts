/*
 * Checks a batch plan against the forms and executors on offer and returns a Portuguese message
 * for each field.
 */
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { validateSchedule } from '../schedule';
import { type BatchPlan, countBatchTargets } from './batchPlan';

/**
 * A chosen id counts only if it is in these sets, so with an empty set the choice is still
 * reported as missing.
 */
interface Offered {
  forms: ReadonlySet<string>;
  executors: ReadonlySet<string>;
}

/** Returns an error for each incomplete field, in the order of the page. An empty text means no error. */
export function findMissingBatchChoices(plan: BatchPlan, offered: Offered, words: PortalWords) {
  const { executorMode, executorByTarget, targets } = plan;
  const isForOne = executorMode === 'EXECUTOR_SELECIONADO';
  return {
    formId: offered.forms.has(plan.formId) ? '' : `Selecione ${phrase('a', words.form)}.`,
    ...validateSchedule(plan),
    executorMode: executorMode ? '' : 'Defina como o executor será resolvido.',
    executorId: isForOne && !offered.executors.has(plan.executorId) ? 'Selecione o executor.' : '',
    targets: countBatchTargets(plan) > 0 ? '' : `Selecione ao menos um registro em ${words.Targets}.`,
    executorByTarget: executorMode === 'EXECUTOR_POR_ALVO' ? missingExecutors() : '',
  };

  // Without targets, `every` is true for the empty list and this returns no error; the `targets`
  // field reports that case.
  function missingExecutors(): string {
    const chosen = targets.map(({ id }) => executorByTarget[id]);
    if (!chosen.every(Boolean)) {
      return `Escolha um executor para cada ${words.Target} ${inflect('selecionada', words.Target)}.`;
    }
    // Every id is filled in by now, so the default only satisfies the type.
    const areOffered = chosen.every((id = '') => offered.executors.has(id));
    return areOffered ? '' : 'Revise os executores inelegíveis ou aguarde a validação do servidor.';
  }
}
