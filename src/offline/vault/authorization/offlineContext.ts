import type { NativeScope } from '../../../native/tovalinOffline';
import { CodedError } from '../../../text/data/codedErrors';

/**
 * On whose behalf local work is done. Another server, person, Portal, session or set of rights makes another
 * context; what began in the old one may neither read nor write any more.
 */
export interface OfflineContext extends NativeScope {
  key: string;
}

export class OfflineContextChangedError extends CodedError {
  constructor() {
    super('OFFLINE_CONTEXT_CHANGED', 'OFFLINE_CONTEXT_CHANGED: operação de um contexto substituído');
  }
}

export function isOfflineContextChangedError(failure: unknown): failure is OfflineContextChangedError {
  return failure instanceof OfflineContextChangedError;
}
