/** Schemas for importing executions from a spreadsheet: the preview and the result. */
import { choice, type Infer, list, number, orDefaults, record, required, text } from '../../text/data/schema';
import { executionNumber } from '../../text/executionNumbers';

const executionImportRow = record({
  linha: number(),
  status: choice(['PRONTA', 'AVISO', 'ERRO'], 'ERRO'),
  codigo_formulario: text(null),
  codigo_alvo: text(null),
  codigo_executor: text(null),
  data_programada_data: text(null),
  data_programada_hora: text(null),
  /** Set once the execution has been created. */
  numero_execucao: executionNumber,
  mensagens: list(required.text),
  erros: list(required.text),
});
export type ExecutionImportRow = Infer<typeof executionImportRow>;

export const executionImportPreview = record({
  /** `aviso` counts rows that are imported with a warning. */
  summary: orDefaults(record({ total: number(), prontas: number(), aviso: number(), erro: number() })),
  rows: list(executionImportRow),
});

export const executionImportResult = record({
  summary: orDefaults(record({ total: number(), criadas: number(), ignoradas: number(), erro: number() })),
  rows: list(executionImportRow),
});
export type ExecutionImportResult = Infer<typeof executionImportResult>;
