import { serverScopedKey } from '../../../boot/selectedServer';
import { type PortalSelection, portalSelection } from '../../../client/records/account';
import { StorageBlockedError } from '../../../client/session/sessionStore';
import { parse } from '../../../text/data/schema';

const storageKey = () => serverScopedKey('tovalin-portal-selection');

/**
 * Keeps the response to a sign-in that still needs the choice of a Portal. It belongs to one browser tab,
 * outlives a reload and ends with the tab; whether its token still counts is for the server to say.
 */
export const portalSelectionStore = {
  get(): PortalSelection | null {
    try {
      return parse(portalSelection, JSON.parse(sessionStorage.getItem(storageKey()) ?? 'null')) ?? null;
    } catch {
      // unreadable, or in a browser that forbids storage: the person signs in once more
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
      // what could not be stored need not be removed
    }
  },
};
