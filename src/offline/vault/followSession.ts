/** Closes the vault when the session changes, so that no user works with the records of another. */
import { SESSION_EVENT, SessionStore } from '../../client/session/sessionStore';
import type { OfflineAuthorizationGuard } from './authorization/guard';
import type { Revocations } from './authorization/revocations';

/** Calls `listener` after every change of the stored session, in this tab or another one. */
export function onSessionChange(listener: () => void): void {
  window.addEventListener(SESSION_EVENT, listener);
  window.addEventListener('storage', ({ key }) => {
    if (SessionStore.handlesStorageKey(key)) listener();
  });
}

interface Deps {
  serverId: string;
  guard: OfflineAuthorizationGuard;
  revocations: Revocations;
}

/** Closes the vault when user, Portal or permissions change, and revokes the grants of a user who has signed out. */
export function followSession({ serverId, guard, revocations }: Deps): void {
  let person = SessionStore.get()?.user.id;
  onSessionChange(() => {
    // comes first, so that the vault is closed even if the rest fails
    guard.contextChanged(() => revocations.carryOut());
    const previous = person;
    person = SessionStore.get()?.user.id;
    if (previous !== undefined && previous !== person) revocations.add({ serverId, usuarioId: previous });
  });
}
