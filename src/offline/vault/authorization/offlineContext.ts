import type { NativeScope } from '../../../native/tovalinOffline';
import { CodedError } from '../../../text/data/codedErrors';

/**
 * The server, user, Portal, login and permissions that the vault is used with. Once one of them changes, what began
 * before may neither read nor write any more.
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
