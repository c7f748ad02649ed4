/** Keeps the vault in step with the session, so that nobody works in it in another one's name. */
import { SESSION_EVENT, SessionStore } from '../../client/session/sessionStore';
import type { OfflineAuthorizationGuard } from './authorization/guard';
import type { Revocations } from './authorization/revocations';

/** Calls `listener` after every change of the stored session, whichever page of the app made it. */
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

/** Closes the vault at once when person, Portal or rights change. Who has left can't open it any more. */
export function followSession({ serverId, guard, revocations }: Deps): void {
  let person = SessionStore.get()?.user.id;
  onSessionChange(() => {
    // comes first: whatever fails below, the vault is closed
    guard.contextChanged(() => revocations.carryOut());
    const previous = person;
    person = SessionStore.get()?.user.id;
    if (previous !== undefined && previous !== person) revocations.add({ serverId, usuarioId: previous });
  });
}
