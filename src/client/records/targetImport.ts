import { type Infer, list, record, required, text, withAliases } from '../../text/data/schema';
import { importedRow, recordImportPreview } from './recordImport';

/** A row of a spreadsheet of targets, and what taking it over would do. */
const targetImportRow = record({
  ...importedRow.members,
  codigo: text(null),
  alvo: text(null),
  classificacoes: text(null),
  status: text(null),
  /** People as they were read, where the row is in error. */
  responsavelPrincipalInformado: withAliases(text(null), 'responsavelPrincipal'),
  demaisResponsaveis: withAliases(text(null), 'responsaveis', 'responsavelApoio'),
  /** And as they will be, where it isn't. */
  responsavelPrincipalFinal: text(null),
  demaisResponsaveisFinais: list(required.text),
  responsaveisAdicionar: list(required.text),
  responsaveisRemover: list(required.text),
});
export type TargetImportRow = Infer<typeof targetImportRow>;

export const targetImportPreview = recordImportPreview(targetImportRow);
export type TargetImportPreview = Infer<typeof targetImportPreview>;

export type TargetImportMode = 'ADICIONAR' | 'REDEFINIR';
