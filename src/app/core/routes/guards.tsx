/**
 * Who may see a page. Each guard shows the routes inside it or leads elsewhere, in place of the refused
 * address. It decides anew whenever the session changes: a lost right ends a visit once `sessionManager.ts` hears of it.
 */
import { useState } from 'react';
import { Navigate, Outlet, useLocation } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import type { PermissionCode } from '../../../client/session/permissionLists';
import { useAuth } from '../session/authContext';
import { isNativeAllowedRoute, safeInternalPath, withReturnTo } from './addresses/internalPaths';
import { mobileDefaultRoute } from './addresses/landing';
import { PLACES, type PlaceName } from './places';

function admit(isAllowed: boolean, refusedTo = '/meu-perfil') {
  return isAllowed ? <Outlet /> : <Navigate to={refusedTo} replace />;
}

export function RequireSession() {
  const { session } = useAuth();
  const { pathname, search, hash } = useLocation();
  // whoever leaves by themselves is led on to a sign-in page that says nothing of it
  const [sessionEnded] = useState(session !== null);
  if (!session) {
    const login = withReturnTo('/login', safeInternalPath(pathname + search + hash, ''));
    return <Navigate to={login} state={{ sessionEnded }} replace />;
  }
  // when another person signs in in a neighbouring tab, no screen may keep what it held for the first one
  return <Outlet key={session.user.id} />;
}

export function NativeRouteGuard() {
  const auth = useAuth();
  const { pathname } = useLocation();
  const isAllowed = !isInAndroidApp() || pathname === '/' || isNativeAllowedRoute(pathname);
  return admit(isAllowed, mobileDefaultRoute(auth));
}

export function PlaceGuard({ place }: { place: PlaceName }) {
  const access = useAuth();
  // whoever has no work list may look at other people's work
  const isForOperators = place === 'routine' && !access.canOperateExecutions;
  return admit(PLACES[place].mayOpen(access), isForOperators ? PLACES.executions.path : undefined);
}

/** For pages that open to others than a place does. Any one of the codes is enough. */
export function PermissionGuard({ anyOf }: { anyOf: readonly PermissionCode[] }) {
  return admit(anyOf.some(useAuth().hasPermission));
}

export function OperatorGuard() {
  return admit(useAuth().canOperateExecutions, '/execucoes');
}
