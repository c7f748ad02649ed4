/** Closes the vault when the session changes, so that no user works with the records of another. */
import { SESSION_EVENT, SessionStore } from '../../client/session/sessionStore';
import type { GrantRevocations } from './authorization/grantRevocations';
import type { OfflineAuthorizationGuard } from './authorization/guard';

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
  revocations: GrantRevocations;
}

/** Closes the vault when user, Portal or permissions change, and revokes the grants of a user who has signed out. */
export function closeVaultOnSessionChange({ serverId, guard, revocations }: Deps): void {
  let person = SessionStore.get()?.user.id;
  onSessionChange(() => {
    // closes the vault first, so that it is closed even if the revocation fails
    guard.contextChanged(() => revocations.applyPendingRevocations());
    const previous = person;
    person = SessionStore.get()?.user.id;
    if (previous !== undefined && previous !== person) revocations.add({ serverId, usuarioId: previous });
  });
}
