import { serverScopedKey } from '../../../boot/selectedServer';
import { type PortalSelection, portalSelection } from '../../../client/records/account';
import { StorageBlockedError } from '../../../client/session/sessionStore';
import { parse } from '../../../text/data/schema';

const portalSelectionKey = () => serverScopedKey('tovalin-portal-selection');

/**
 * Keeps the response to a sign-in until the user has chosen a Portal or closed the tab. Only the server knows whether
 * the token in the response has expired.
 */
export const portalSelectionStore = {
  get(): PortalSelection | null {
    try {
      return (
        parse(portalSelection, JSON.parse(sessionStorage.getItem(portalSelectionKey()) ?? 'null')) ?? null
      );
    } catch {
      // without a readable response, the user has to sign in again
      this.clear();
      return null;
    }
  },

  set(selection: PortalSelection): void {
    const key = portalSelectionKey();
    try {
      sessionStorage.setItem(key, JSON.stringify(selection));
    } catch (cause) {
      throw new StorageBlockedError(cause);
    }
  },

  clear(): void {
    try {
      sessionStorage.removeItem(portalSelectionKey());
    } catch {
      // if storage is blocked, there is nothing to remove
    }
  },
};
