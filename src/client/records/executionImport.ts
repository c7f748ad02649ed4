/** What the server says of a spreadsheet of executions, before and after they have been created. */

export interface ExecutionImportRow {
  linha: number;
  status: 'PRONTA' | 'AVISO' | 'ERRO';
  codigo_formulario: string | null;
  codigo_alvo: string | null;
  codigo_executor: string | null;
  data_programada_data: string | null;
  data_programada_hora: string | null;
  /** Once it has been created. */
  numero_execucao?: number | string | null;
  mensagens: string[];
  erros: string[];
}

export interface ExecutionImportPreview {
  /** Rows with a warning are created as well. */
  summary: Record<'total' | 'prontas' | 'aviso' | 'erro', number>;
  rows: ExecutionImportRow[];
}

export interface ExecutionImportResult {
  summary: Record<'total' | 'erro', number> & Partial<Record<'criadas' | 'ignoradas', number>>;
  rows: ExecutionImportRow[];
}
