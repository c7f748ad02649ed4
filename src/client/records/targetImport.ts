/** What the server says of a spreadsheet of targets, before and after it has been taken over. */

export interface TargetImportRow {
  linha: number;
  acao: 'CRIAR' | 'ATUALIZAR' | 'SEM_ALTERACAO' | 'ERRO';
  codigo: string | null;
  alvo: string | null;
  classificacoes: string | null;
  status: string | null;
  erros: string[];
  responsavelPrincipalInformado?: string | null;
  demaisResponsaveis?: string | null;
  responsavelPrincipalFinal?: string | null;
  demaisResponsaveisFinais?: string[];
  responsaveisAdicionar?: string[];
  responsaveisRemover?: string[];
}

export interface TargetImportPreview {
  summary: Record<
    'totalLinhas' | 'linhasValidas' | 'linhasComErro' | 'criar' | 'atualizar' | 'semAlteracao',
    number
  >;
  rows: TargetImportRow[];
}

export interface TargetImportResult {
  summary: Partial<Record<'criadas' | 'atualizadas' | 'semAlteracao' | 'ignoradas', number>>;
}

export type TargetImportMode = 'ADICIONAR' | 'REDEFINIR';
