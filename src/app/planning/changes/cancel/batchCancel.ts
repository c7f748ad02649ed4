/** The result of cancelling several executions at once, and its texts. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { BatchCancelResult } from '../../../../form/records/planningRecords';
import { countText, formatNumberPtBr } from '../../../../text/numbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

type ChosenExecution = Pick<ExecutionSummary, 'id' | 'numero_execucao'>;

/**
 * Returns how many executions were cancelled, and which were refused and why. Executions in `cancelled` don't count as
 * refused: an earlier request has cancelled them, but its response was lost. If the server leaves out an execution's
 * number, it is taken from `chosen`.
 */
export function buildCancelOutcome(
  { nao_canceladas, items = [] }: Partial<BatchCancelResult>,
  chosen: ChosenExecution[],
  cancelled: ReadonlySet<string>,
) {
  const numbers = new Map(chosen.map(({ id, numero_execucao }) => [id, numero_execucao]));
  const left = items.filter(({ sucesso }) => !sucesso);
  const refused = left
    .filter(({ id }) => !cancelled.has(id))
    .map((item) => ({ ...item, numero_execucao: item.numero_execucao || numbers.get(item.id) }));
  const refusedCount = (nao_canceladas ?? left.length) - (left.length - refused.length);
  return { refused, refusedCount, cancelledCount: chosen.length - refusedCount };
}

export type CancelOutcome = ReturnType<typeof buildCancelOutcome>;

export function formatExecutionCount(count: number, words: PortalWords): string {
  return countText(count, words.execution, words.executions);
}

export function formatBatchCancelSummary(
  { cancelledCount: done, refusedCount: left }: Omit<CancelOutcome, 'refused'>,
  { execution, executions }: PortalWords,
) {
  const cancelled = (count: number) => inflect(count === 1 ? 'cancelada' : 'canceladas', execution);
  if (left === 0) {
    const all = `${inflect('Todas as', executions)} ${formatNumberPtBr(done)} ${executions}`;
    const chosen =
      done === 1
        ? `${phrase('A', execution)} ${inflect('selecionada', execution)} foi`
        : `${all} ${inflect('selecionadas', executions)} foram`;
    return { severity: 'success', text: `Sucesso! ${chosen} ${cancelled(done)}.` } as const;
  }
  if (done === 0) {
    const none = `${phrase('Nenhuma das', executions)} pôde ser ${cancelled(1)}`;
    const text = `${none} (${formatNumberPtBr(left)} não ${cancelled(left)}):`;
    return { severity: 'error', text } as const;
  }
  const some = countText(done, `${execution} foi`, `${executions} foram`);
  const others = countText(left, 'não pôde', 'não puderam');
  return {
    severity: 'warning',
    text: `${some} ${cancelled(done)}. ${others} ser ${cancelled(left)}:`,
  } as const;
}

/** One line for each refused execution, such as "Chamado #128: Já finalizada." */
export function formatRefusals({ refused }: Pick<CancelOutcome, 'refused'>, { execution }: PortalWords) {
  return refused.map(({ id, numero_execucao, motivo_recusa }) => {
    const called = numero_execucao
      ? `${capitalizeWord(execution)} #${numero_execucao}`
      : `ID ${id.slice(0, 8)}...`;
    return { id, text: `${called}: ${motivo_recusa}` };
  });
}
