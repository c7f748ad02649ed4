import { type Infer, list, record, required, text } from '../../../text/data/schema';
import { buildImportPreviewSchema, importedRow } from '../recordImport';

/** Row in a spreadsheet of users, with the original texts of its cells. */
const userImportRow = record({
  ...importedRow.members,
  nome: text(null),
  email: text(null),
  codigo: text(null),
  telefone: text(null),
  status: text(null),
  avisos: list(required.text),
});
export type UserImportRow = Infer<typeof userImportRow>;

export const userImportPreview = buildImportPreviewSchema(userImportRow);
export type UserImportPreview = Infer<typeof userImportPreview>;
