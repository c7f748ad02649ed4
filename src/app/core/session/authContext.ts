import { createContext, useContext } from 'react';
import type {
  PortalSelection,
  PortalSummary,
  SessionRecord,
  SessionUser,
} from '../../../client/records/account';
import type { Access } from './access/access';

/** What ends a session elsewhere so that this sign-in fits into the Portal's limit. */
export type SessionRecovery =
  { recovery_token: string; session_id: string } | { recovery_token: string; encerrar_todas: true };

/** Who is signed in, what they may do, and the ways to change that. */
export interface AuthContextValue extends Access {
  /** A sign-in that waits for the choice of a Portal. */
  portalSelection: PortalSelection | null;
  login(credentials: { email: string; senha: string }): Promise<'authenticated' | 'portal-selection'>;
  selectPortal(portalId: string): Promise<void>;
  cancelPortalSelection(): void;
  listPortals(): Promise<PortalSummary[]>;
  switchPortal(portalId: string): Promise<void>;
  /** Asks the server who the user is now; returns the session as it then stands. */
  reloadSession(): Promise<SessionRecord | null>;
  recoverSession(recovery: SessionRecovery): Promise<void>;
  /** Resolves as soon as this device has forgotten the session; the server hears of it afterwards. */
  logout(): Promise<void>;
  /** Takes over what the user changed about themselves; identity and rights never come this way. */
  updateSessionUser(changes: Partial<SessionUser>): void;
}

export const AuthContext = createContext<AuthContextValue | null>(null);

export function useAuth(): AuthContextValue {
  const auth = useContext(AuthContext);
  if (!auth) throw new Error('AuthProvider ausente');
  return auth;
}
