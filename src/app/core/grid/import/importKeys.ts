/**
 * By its key the server recognises an import that is sent again because nobody heard how it ended. Until somebody
 * does, a file keeps its key, also when people close the dialog after the fault and choose the file anew.
 */
import { randomUuid } from '../../../../text/data/identifiers';

const keys = new Map<string, string>();

export async function underImportKey<Result>(
  portal: string | undefined,
  file: File | null,
  send: (key: string) => Promise<Result>,
): Promise<Result> {
  // a file that was corrected meanwhile is another import
  const id = JSON.stringify([portal, file?.name, file?.size, file?.lastModified]);
  const key = keys.get(id) ?? randomUuid();
  keys.set(id, key);
  const result = await send(key);
  keys.delete(id);
  return result;
}
