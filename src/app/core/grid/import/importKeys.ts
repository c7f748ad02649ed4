/** By its key the server recognises an import that is sent again because nobody heard how it ended. */
import { lastingKeys } from '../../saving/lost/RequestKeys';

const keys = lastingKeys((content) => `tovalin-import-${content}`);

/** `owner` names the person and the Portal. A file that was corrected meanwhile is another import. */
export const underImportKey = <Result>(
  owner: string,
  file: File | null,
  send: (key: string, isRepeated: boolean) => Promise<Result>,
): Promise<Result> => keys.under([owner, file?.name, file?.size, file?.lastModified], send);
