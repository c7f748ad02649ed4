import type { ImportAction, RecordImportPreview, RecordImportResult } from './recordImport';

/** A row of a spreadsheet of targets, and what taking it over would do. */
export interface TargetImportRow {
  linha: number;
  acao: ImportAction;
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

export type TargetImportPreview = RecordImportPreview<TargetImportRow>;

export type TargetImportResult = RecordImportResult;

export type TargetImportMode = 'ADICIONAR' | 'REDEFINIR';
