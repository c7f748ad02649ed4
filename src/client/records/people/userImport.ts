import type { ImportAction, RecordImportPreview } from '../recordImport';

/** A row of a spreadsheet of people, with its cells as they are written. */
export interface UserImportRow {
  linha: number;
  acao: ImportAction;
  nome: string | null;
  email: string | null;
  codigo: string | null;
  telefone: string | null;
  status: string | null;
  erros: string[];
  avisos?: string[];
}

export type UserImportPreview = RecordImportPreview<UserImportRow>;
