/**
 * Idempotency keys of imports: by them, the server recognises an import that is repeated after its response got lost.
 */
import { createStoredIdempotencyKeys } from '../../saving/lostResponses/IdempotencyKeys';

const idempotencyKeys = createStoredIdempotencyKeys((content) => `tovalin-import-${content}`);

/** Sends an import with its idempotency key. `owner` names the user and the Portal. A changed file gets a new key. */
export const withImportIdempotencyKey = <Result>(
  owner: string,
  file: File | null,
  send: (key: string, isRepeated: boolean) => Promise<Result>,
): Promise<Result> => idempotencyKeys.sendWithKey([owner, file?.name, file?.size, file?.lastModified], send);
