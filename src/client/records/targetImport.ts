import { type Infer, list, record, required, text, withAliases } from '../../text/data/schema';
import { buildImportPreviewSchema, importedRow } from './recordImport';

/** Row in a spreadsheet of targets, and what its import would change. */
const targetImportRow = record({
  ...importedRow.members,
  codigo: text(null),
  alvo: text(null),
  classificacoes: text(null),
  status: text(null),
  /** Responsible users as written in the file, for rows with errors. */
  responsavelPrincipalInformado: withAliases(text(null), 'responsavelPrincipal'),
  demaisResponsaveis: withAliases(text(null), 'responsaveis', 'responsavelApoio'),
  /** Responsible users after the import, for rows without errors. */
  responsavelPrincipalFinal: text(null),
  demaisResponsaveisFinais: list(required.text),
  responsaveisAdicionar: list(required.text),
  responsaveisRemover: list(required.text),
});
export type TargetImportRow = Infer<typeof targetImportRow>;

export const targetImportPreview = buildImportPreviewSchema(targetImportRow);
export type TargetImportPreview = Infer<typeof targetImportPreview>;

export type TargetImportMode = 'ADICIONAR' | 'REDEFINIR';
