import { useLocation, useNavigate } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { useProtectedExitCoordinator } from '../exit/ProtectedExit';
import { useAuth } from '../session/authContext';
import { confirmLeavingUnsentWork } from '../session/leaving/confirmLeavingUnsentWork';

export function isRunnerRoute(path: string): boolean {
  return /^\/execucoes\/[^/]+\/executar\/?$/.test(path);
}

/** The moves that the frame starts. A screen with unsaved edits may hold each of them back. */
export function useFrameNavigation() {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  const { logout } = useAuth();
  // on the phone nobody steps back into an execution that was left on purpose
  const replace = isInAndroidApp() && isRunnerRoute(pathname);

  return {
    goTo: (path: string) => requestProtectedExit(() => navigate(path, { replace })),
    signOut: () =>
      requestProtectedExit(async () => {
        if (!(await confirmLeavingUnsentWork())) return;
        await logout();
        await navigate('/login', { replace: true });
      }),
  };
}
