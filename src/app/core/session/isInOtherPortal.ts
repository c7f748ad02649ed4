import type { SessionUser } from '../../../client/records/account';
import { SessionStore } from '../../../client/session/sessionStore';

/** Whether this person has gone on to another Portal, as by another tab, which takes all screens of the former one away. */
export function isInOtherPortal(user: SessionUser | undefined): boolean {
  const present = SessionStore.get()?.user;
  return present?.id === user?.id && present?.empresa_id !== user?.empresa_id;
}
