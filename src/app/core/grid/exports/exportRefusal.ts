/** Ends an export with a sentence that reaches people as it stands. */
export class ExportRefusal extends Error {
  override name = 'ExportRefusal';
}
