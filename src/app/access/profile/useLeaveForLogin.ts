import { useNavigate } from 'react-router';
import { isCurrentSession } from '../../../client/session/requestSession';
import { sessionGenerationOf } from '../../../client/session/sessionGeneration';
import { SessionStore } from '../../../client/session/sessionStore';
import { useAuth } from '../../core/session/authContext';

/**
 * The way out when the server has ended this session at the person's own wish: there is nothing left to ask. The sign-in
 * page reads what is to be said there from its `state`.
 */
export function useLeaveForLogin() {
  const { session, logout } = useAuth();
  const navigate = useNavigate();
  return async (state?: object) => {
    const present = SessionStore.get();
    // whoever has signed in since then stays
    if (present && !isCurrentSession(sessionGenerationOf(session), present)) return;
    await logout();
    await navigate('/login', { replace: true, state });
  };
}
