import { list, needed, type Read, record, text } from '../../../text/data/door';
import { importedRow, recordImportPreview } from '../recordImport';

/** A row of a spreadsheet of people, with its cells as they are written. */
const userImportRow = record({
  ...importedRow.members,
  nome: text(null),
  email: text(null),
  codigo: text(null),
  telefone: text(null),
  status: text(null),
  avisos: list(needed.text),
});
export type UserImportRow = Read<typeof userImportRow>;

export const userImportPreview = recordImportPreview(userImportRow);
export type UserImportPreview = Read<typeof userImportPreview>;
