import type { ExecutionImportRow } from '../../../client/records/executionImport';
import { countText } from '../../../text/numbers';
import { isIsoDate, isoDateToBr } from '../../../text/time/dates';
import { inflect } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';

export function buildExecutionImportTexts({ Executions, execution, executions }: PortalWords) {
  return {
    forbidden: `Você não possui permissão para importar ${Executions}.`,
    nothingImportable: `Não há ${executions} ${inflect('válidas', executions)} para importar.`,
    question: (count: number) =>
      `${count === 1 ? 'Será' : 'Serão'} ${inflect(count === 1 ? 'criada' : 'criadas', execution)} ${countText(count, execution, executions)}. Linhas com erro serão ignoradas. A quantidade final pode mudar se algum dado tiver sido alterado desde a validação. Deseja continuar?`,
  };
}

/** Formats a date. Any other text from the spreadsheet is shown unchanged. */
export function formatImportedDate(day: string | null): string {
  return day && isIsoDate(day) ? isoDateToBr(day) : day || '-';
}

export function getImportRowMessages({ status, erros, mensagens }: ExecutionImportRow): string[] {
  return status === 'ERRO' ? erros : mensagens;
}
