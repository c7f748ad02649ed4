/** Ends an export with a message that is shown to the user unchanged. */
export class ExportRefusal extends Error {
  override name = 'ExportRefusal';
}
