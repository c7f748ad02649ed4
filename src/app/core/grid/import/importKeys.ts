/** By its key the server recognises an import that is sent again because nobody heard how it ended. */
import { createStoredIdempotencyKeys } from '../../saving/lostResponses/IdempotencyKeys';

const keys = createStoredIdempotencyKeys((content) => `tovalin-import-${content}`);

/** `owner` names the person and the Portal. A file that was corrected meanwhile is another import. */
export const underImportKey = <Result>(
  owner: string,
  file: File | null,
  send: (key: string, isRepeated: boolean) => Promise<Result>,
): Promise<Result> => keys.sendWithKey([owner, file?.name, file?.size, file?.lastModified], send);
