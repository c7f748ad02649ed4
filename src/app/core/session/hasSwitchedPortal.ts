import type { SessionUser } from '../../../client/records/account';
import { SessionStore } from '../../../client/session/sessionStore';

/**
 * Whether the user has switched to another Portal, for example in another tab. All screens of the former Portal then
 * close.
 */
export function hasSwitchedPortal(user: SessionUser | undefined): boolean {
  const present = SessionStore.get()?.user;
  return present?.id === user?.id && present?.empresa_id !== user?.empresa_id;
}
