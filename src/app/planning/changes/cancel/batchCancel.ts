/** Cancelling several executions at once: what the server answers, in the sentences that people read. */
import { countText, formatNumberPtBr } from '../../../../text/numbers';
import { agree, phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export interface BatchCancelResult {
  canceladas: number;
  nao_canceladas: number;
  /** One for each that was asked for. */
  items: {
    id: string;
    numero_execucao: number | string | null;
    sucesso: boolean;
    motivo_recusa: string | null;
  }[];
}

/** The server refuses what is cancelled already; whoever wanted just that has nothing to complain about. */
export function countingCancelled(
  { items }: BatchCancelResult,
  cancelled: ReadonlySet<string>,
): BatchCancelResult {
  const counted = items.map((item) => ({ ...item, sucesso: item.sucesso || cancelled.has(item.id) }));
  const canceladas = counted.filter(({ sucesso }) => sucesso).length;
  return { items: counted, canceladas, nao_canceladas: items.length - canceladas };
}

/** The server has no number for what somebody has deleted; people know it from the list in which they chose it. */
export function namingDeleted(
  result: BatchCancelResult,
  chosen: Pick<BatchCancelResult['items'][number], 'id' | 'numero_execucao'>[],
): BatchCancelResult {
  const numbers = new Map(chosen.map(({ id, numero_execucao }) => [id, numero_execucao]));
  const items = result.items.map((item) => ({
    ...item,
    numero_execucao: item.numero_execucao ?? numbers.get(item.id) ?? null,
  }));
  return { ...result, items };
}

export function countedExecutions(count: number, words: PortalWords): string {
  return countText(count, words.execution, words.executions);
}

export function batchCancelSummary(result: BatchCancelResult, { execution, executions }: PortalWords) {
  const { canceladas: done, nao_canceladas: left } = result;
  const cancelled = (count: number) => agree(count === 1 ? 'cancelada' : 'canceladas', execution);
  if (left === 0) {
    const all = `${agree('Todas as', executions)} ${formatNumberPtBr(done)} ${executions}`;
    const chosen =
      done === 1
        ? `${phrase('A', execution)} ${agree('selecionada', execution)} foi`
        : `${all} ${agree('selecionadas', executions)} foram`;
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
export function refusedLines({ items }: BatchCancelResult, { execution }: PortalWords) {
  return items
    .filter(({ sucesso }) => !sucesso)
    .map(({ id, numero_execucao, motivo_recusa }) => {
      const called = numero_execucao
        ? `${capitalizeWord(execution)} #${numero_execucao}`
        : `ID ${id.slice(0, 8)}...`;
      return { id, text: `${called}: ${motivo_recusa ?? ''}` };
    });
}
