import type { NativeScope } from '../../../native/tovalinOffline';
import { CodedError } from '../../../text/data/codedErrors';

/**
 * Identifies who uses the vault: the server, user, Portal, login and permissions. Once one of them changes, operations
 * that began before may no longer read or write.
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
