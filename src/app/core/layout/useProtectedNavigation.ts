import { useLocation, useNavigate } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { useProtectedExitCoordinator } from '../exit/ProtectedExit';
import { useAuth } from '../session/authContext';
import { confirmLeavingWithUnsentWork } from '../session/leaving/confirmLeavingWithUnsentWork';

export function isExecutionRunnerRoute(path: string): boolean {
  return /^\/execucoes\/[^/]+\/executar\/?$/.test(path);
}

/** Navigation from the header and menus. If the screen has unsaved edits, the user is asked first. */
export function useProtectedNavigation() {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  const { logout } = useAuth();
  // in the app, the back button must not return to an execution that the worker has left
  const replace = isInAndroidApp() && isExecutionRunnerRoute(pathname);

  return {
    goTo: (path: string) => requestProtectedExit(() => navigate(path, { replace })),
    signOut: () =>
      requestProtectedExit(async () => {
        if (!(await confirmLeavingWithUnsentWork())) return;
        await logout();
        await navigate('/login', { replace: true });
      }),
  };
}
