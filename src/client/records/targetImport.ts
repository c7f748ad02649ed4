import { alsoCalled, list, needed, type Read, record, text } from '../../text/data/door';
import { importedRow, recordImportPreview } from './recordImport';

/** A row of a spreadsheet of targets, and what taking it over would do. */
const targetImportRow = record({
  ...importedRow.members,
  codigo: text(null),
  alvo: text(null),
  classificacoes: text(null),
  status: text(null),
  /** People as they were read, where the row is in error. */
  responsavelPrincipalInformado: alsoCalled(text(null), 'responsavelPrincipal'),
  demaisResponsaveis: alsoCalled(text(null), 'responsaveis', 'responsavelApoio'),
  /** And as they will be, where it isn't. */
  responsavelPrincipalFinal: text(null),
  demaisResponsaveisFinais: list(needed.text),
  responsaveisAdicionar: list(needed.text),
  responsaveisRemover: list(needed.text),
});
export type TargetImportRow = Read<typeof targetImportRow>;

export const targetImportPreview = recordImportPreview(targetImportRow);
export type TargetImportPreview = Read<typeof targetImportPreview>;

export type TargetImportMode = 'ADICIONAR' | 'REDEFINIR';
