import { createContext, useContext } from 'react';
import type {
  PortalSelection,
  PortalSummary,
  SessionRecord,
  SessionUser,
} from '../../../client/records/account';
import type { Access } from './access/access';

/** Request to end one or all other sessions, so that this sign-in doesn't exceed the Portal's session limit. */
export type SessionRecovery =
  { recovery_token: string; session_id: string } | { recovery_token: string; encerrar_todas: true };

/** The session, its permissions, and functions to change them. */
export interface AuthContextValue extends Access {
  /** Set while a sign-in waits for the choice of a Portal. */
  portalSelection: PortalSelection | null;
  login(credentials: { email: string; senha: string }): Promise<'authenticated' | 'portal-selection'>;
  selectPortal(portalId: string): Promise<void>;
  cancelPortalSelection(): void;
  listPortals(): Promise<PortalSummary[]>;
  switchPortal(portalId: string): Promise<void>;
  /** Updates the session from the server and returns it. */
  reloadSession(): Promise<SessionRecord | null>;
  recoverSession(recovery: SessionRecovery): Promise<void>;
  /** Resolves once the session is removed from this device; the server is informed afterwards. */
  logout(): Promise<void>;
  /** Applies changes that users made to their own profile. Ids and permissions stay as they are. */
  updateSessionUser(changes: Partial<SessionUser>): void;
}

export const AuthContext = createContext<AuthContextValue | null>(null);

export function useAuth(): AuthContextValue {
  const auth = useContext(AuthContext);
  if (!auth) throw new Error('AuthProvider ausente');
  return auth;
}
