/** What the server says of a spreadsheet of people or targets, before and after it has been taken over. */

export type ImportAction = 'CRIAR' | 'ATUALIZAR' | 'SEM_ALTERACAO' | 'ERRO';

export interface RecordImportPreview<Row> {
  summary: Record<
    'totalLinhas' | 'linhasValidas' | 'linhasComErro' | 'criar' | 'atualizar' | 'semAlteracao',
    number
  >;
  rows: Row[];
  /** About the whole file. */
  avisos?: string[];
}

export interface RecordImportResult {
  summary: Partial<Record<'criadas' | 'atualizadas' | 'semAlteracao' | 'ignoradas', number>>;
}
