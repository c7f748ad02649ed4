/** Cancelling several executions at once: what the server answers, in the sentences that people read. */
import { formatNumberPtBr } from '../../../../text/numbers';
import type { PlanningWords } from '../../planningWords';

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

export function countedExecutions(count: number, words: PlanningWords): string {
  return `${formatNumberPtBr(count)} ${count === 1 ? words.execution : words.executions}`;
}

export function batchCancelSummary(result: BatchCancelResult, words: PlanningWords) {
  const { canceladas, nao_canceladas } = result;
  const { agreeing, executions } = words;
  const [done, left] = [formatNumberPtBr(canceladas), formatNumberPtBr(nao_canceladas)];
  const cancelled = agreeing('canceladas', 'cancelados');
  if (nao_canceladas === 0) {
    const all = `${agreeing('Todas as', 'Todos os')} ${done} ${executions}`;
    const chosen = agreeing('selecionadas', 'selecionados');
    return { severity: 'success', text: `Sucesso! ${all} ${chosen} foram ${cancelled}.` } as const;
  }
  if (canceladas === 0) {
    const none = `${agreeing('Nenhuma das', 'Nenhum dos')} ${executions}`;
    const text = `${none} pôde ser ${agreeing('cancelada', 'cancelado')} (${left} não ${cancelled}):`;
    return { severity: 'error', text } as const;
  }
  const text = `${done} ${executions} foram ${cancelled}. ${left} não puderam ser ${cancelled}:`;
  return { severity: 'warning', text } as const;
}

/** "Chamado #128: …", one line for each that was left as it was. */
export function refusedLines({ items }: BatchCancelResult, { execution }: PlanningWords) {
  return items
    .filter(({ sucesso }) => !sucesso)
    .map(({ id, numero_execucao, motivo_recusa }) => {
      const name = execution.charAt(0).toLocaleUpperCase('pt-BR') + execution.slice(1);
      const called = numero_execucao ? `${name} #${numero_execucao}` : `ID ${id.slice(0, 8)}...`;
      return { id, text: `${called}: ${motivo_recusa ?? ''}` };
    });
}
