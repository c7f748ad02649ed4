import { useNavigate } from 'react-router';
import { isCurrentSession } from '../../../client/session/requestSession';
import { sessionGenerationOf } from '../../../client/session/sessionGeneration';
import { SessionStore } from '../../../client/session/sessionStore';
import { useAuth } from '../../core/session/authContext';

/**
 * Signs out without a confirmation, for users who have just ended their own session on the server. `state` tells the
 * sign-in page which message to show.
 */
export function useLogoutWithoutConfirmation() {
  const { session, logout } = useAuth();
  const navigate = useNavigate();
  return async (state?: object) => {
    const present = SessionStore.get();
    // doesn't sign out if another session has replaced the ended one
    if (present && !isCurrentSession(sessionGenerationOf(session), present)) return;
    await logout();
    await navigate('/login', { replace: true, state });
  };
}
