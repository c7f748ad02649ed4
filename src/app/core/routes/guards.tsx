/**
 * Route guards: each shows the routes inside it, or redirects users who may not see them. They check again at each
 * change of the session, so a lost permission closes the page as soon as `sessionManager.ts` notices it.
 */
import { useState } from 'react';
import { Navigate, Outlet, useLocation } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import type { PermissionCode } from '../../../client/session/permissionLists';
import { useAuth } from '../session/authContext';
import { isNativeAllowedRoute, safeInternalPath, withReturnTo } from './addresses/internalPaths';
import { mobileDefaultRoute } from './addresses/landing';
import { MENU_PAGES, type MenuPageName } from './menuPages';

function showRoutesOrRedirect(isAllowed: boolean, refusedTo = '/meu-perfil') {
  return isAllowed ? <Outlet /> : <Navigate to={refusedTo} replace />;
}

export function RequireSession() {
  const { session } = useAuth();
  const { pathname, search, hash } = useLocation();
  // the sign-in page explains if the session has ended while a page was open, but not after a sign-out by the user
  const [sessionEnded] = useState(session !== null);
  if (!session) {
    const login = withReturnTo('/login', safeInternalPath(pathname + search + hash, ''));
    return <Navigate to={login} state={{ sessionEnded }} replace />;
  }
  // if another user signs in in another tab, the new key discards what the screens held for the first one
  return <Outlet key={session.user.id} />;
}

export function NativeRouteGuard() {
  const auth = useAuth();
  const { pathname } = useLocation();
  const isAllowed = !isInAndroidApp() || pathname === '/' || isNativeAllowedRoute(pathname);
  return showRoutesOrRedirect(isAllowed, mobileDefaultRoute(auth));
}

export function MenuPageGuard({ page }: { page: MenuPageName }) {
  const access = useAuth();
  // users without a routine go to the list of all executions instead
  const lacksRoutine = page === 'routine' && !access.canOperateExecutions;
  return showRoutesOrRedirect(
    MENU_PAGES[page].mayOpen(access),
    lacksRoutine ? MENU_PAGES.executions.path : undefined,
  );
}

/** For pages whose permissions differ from those of their menu page. Any one of the codes is enough. */
export function PermissionGuard({ anyOf }: { anyOf: readonly PermissionCode[] }) {
  return showRoutesOrRedirect(anyOf.some(useAuth().hasPermission));
}

export function OperatorGuard() {
  return showRoutesOrRedirect(useAuth().canOperateExecutions, '/execucoes');
}
