/** The sentences around a spreadsheet of executions, in the Portal's words. */
import type { ExecutionImportResult, ExecutionImportRow } from '../../../client/records/executionImport';
import { formatNumberPtBr } from '../../../text/numbers';
import { isIsoDate, isoDateToBr } from '../../../text/time/dates';
import { lowerFirst } from '../../targets/targetRecord';
import type { PlanningWords } from '../planningWords';

export function executionImportWords({ Executions, agreeing }: PlanningWords) {
  const executions = lowerFirst(Executions);
  return {
    forbidden: `Você não possui permissão para importar ${Executions}.`,
    nothingImportable: `Não há ${executions} ${agreeing('válidas', 'válidos')} para importar.`,
    question: (count: number) =>
      `Serão ${agreeing('criadas', 'criados')} ${formatNumberPtBr(count)} ${executions}. Linhas com erro serão ignoradas. A quantidade final pode mudar se algum dado tiver sido alterado desde a validação. Deseja continuar?`,
  };
}

export function importOutcomeText({ summary }: ExecutionImportResult): string {
  const { criadas = 0, ignoradas = 0 } = summary;
  return `Importação concluída: ${formatNumberPtBr(criadas)} criada(s), ${formatNumberPtBr(ignoradas)} ignorada(s).`;
}

/** What people typed where a day belongs is shown as it is. */
export function importedDay(day: string | null): string {
  return day && isIsoDate(day) ? isoDateToBr(day) : day || '-';
}

export function rowMessages({ status, erros, mensagens }: ExecutionImportRow): string[] {
  return (status === 'ERRO' ? erros : mensagens).filter(Boolean);
}
