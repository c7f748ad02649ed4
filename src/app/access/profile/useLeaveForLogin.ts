import { useNavigate } from 'react-router';
import { useAuth } from '../../core/session/authContext';

/** The way out when the server has ended this session at the person's own wish: there is nothing left to ask. */
export function useLeaveForLogin() {
  const { logout } = useAuth();
  const navigate = useNavigate();
  return async () => {
    await logout();
    await navigate('/login', { replace: true });
  };
}
