/** Keeps the vault in step with the session, so that nobody works in it in another one's name. */
import { SESSION_EVENT, SessionStore } from '../../client/session/sessionStore';
import { offlineAuthorizationGuard, revocations } from './authorizedVault';

/** Calls `listener` after every change of the stored session, whichever page of the app made it. */
export function onSessionChange(listener: () => void): void {
  window.addEventListener(SESSION_EVENT, listener);
  window.addEventListener('storage', ({ key }) => {
    if (SessionStore.handlesStorageKey(key)) listener();
  });
}

/** Closes the vault at once when person, Portal or rights change. Who has left can't open it any more. */
export function followSession(serverId: string): void {
  let person = SessionStore.get()?.user.id;
  onSessionChange(() => {
    const previous = person;
    person = SessionStore.get()?.user.id;
    if (previous !== undefined && previous !== person) {
      revocations.add({ serverId, usuarioId: previous });
      offlineAuthorizationGuard.contextChanged(() => revocations.carryOut());
    } else {
      offlineAuthorizationGuard.contextChanged();
    }
  });
}
