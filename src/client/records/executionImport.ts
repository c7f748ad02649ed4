/** What the server says of a spreadsheet of executions, before and after they have been created. */
import { choice, list, needed, number, type Read, record, text, whole } from '../../text/data/door';
import { executionNumber } from '../../text/executionNumbers';

const executionImportRow = record({
  linha: number(),
  status: choice(['PRONTA', 'AVISO', 'ERRO'], 'ERRO'),
  codigo_formulario: text(null),
  codigo_alvo: text(null),
  codigo_executor: text(null),
  data_programada_data: text(null),
  data_programada_hora: text(null),
  /** Once it has been created. */
  numero_execucao: executionNumber,
  mensagens: list(needed.text),
  erros: list(needed.text),
});
export type ExecutionImportRow = Read<typeof executionImportRow>;

export const executionImportPreview = record({
  /** Rows with a warning are created as well. */
  summary: whole(record({ total: number(), prontas: number(), aviso: number(), erro: number() })),
  rows: list(executionImportRow),
});

export const executionImportResult = record({
  summary: whole(record({ total: number(), criadas: number(), ignoradas: number(), erro: number() })),
  rows: list(executionImportRow),
});
export type ExecutionImportResult = Read<typeof executionImportResult>;
