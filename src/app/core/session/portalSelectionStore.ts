import { serverScopedKey } from '../../../boot/selectedServer';
import { type PortalSelection, portalSelection } from '../../../client/records/account';
import { StorageBlockedError } from '../../../client/session/sessionStore';
import { parse } from '../../../text/data/schema';

const storageKey = () => serverScopedKey('tovalin-portal-selection');

/**
 * Stores the response to a sign-in that still needs the choice of a Portal, until the tab is closed. Only the server
 * knows whether the token in the response has expired.
 */
export const portalSelectionStore = {
  get(): PortalSelection | null {
    try {
      return parse(portalSelection, JSON.parse(sessionStorage.getItem(storageKey()) ?? 'null')) ?? null;
    } catch {
      // unreadable, or storage is blocked: the user has to sign in again
      this.clear();
      return null;
    }
  },

  set(selection: PortalSelection): void {
    const key = storageKey();
    try {
      sessionStorage.setItem(key, JSON.stringify(selection));
    } catch (cause) {
      throw new StorageBlockedError(cause);
    }
  },

  clear(): void {
    try {
      sessionStorage.removeItem(storageKey());
    } catch {
      // if storage is blocked, there is nothing to remove
    }
  },
};
