/** Cancelling several executions at once: what the server says, in the sentences that people read. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { BatchCancelResult } from '../../../../form/records/planningRecords';
import { countText, formatNumberPtBr } from '../../../../text/numbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

type Chosen = Pick<ExecutionSummary, 'id' | 'numero_execucao'>;

/**
 * What became of the chosen executions, by a response that may say no more than what was left. The server refuses what is
 * `cancelled` already; whoever wanted just that has nothing to complain about. It has no number for what somebody has
 * deleted; people know that from the list in which they chose it.
 */
export function cancelOutcome(
  { nao_canceladas, items = [] }: Partial<BatchCancelResult>,
  chosen: Chosen[],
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

export type CancelOutcome = ReturnType<typeof cancelOutcome>;

export function countedExecutions(count: number, words: PortalWords): string {
  return countText(count, words.execution, words.executions);
}

export function batchCancelSummary(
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

/** "Chamado #128: …", one line for each that was left as it was. */
export function refusedLines({ refused }: Pick<CancelOutcome, 'refused'>, { execution }: PortalWords) {
  return refused.map(({ id, numero_execucao, motivo_recusa }) => {
    const called = numero_execucao
      ? `${capitalizeWord(execution)} #${numero_execucao}`
      : `ID ${id.slice(0, 8)}...`;
    return { id, text: `${called}: ${motivo_recusa}` };
  });
}
