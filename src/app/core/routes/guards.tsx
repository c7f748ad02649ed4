/**
 * Who may see a page. Each guard shows the routes inside it or leads elsewhere, in place of the refused
 * address; it decides anew whenever the session changes, so a lost right ends a visit at once.
 */
import { useState } from 'react';
import { Navigate, Outlet, useLocation } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import type { PermissionCode } from '../../../client/session/permissionLists';
import { canViewAudit } from '../../../client/session/permissions';
import { useAuth } from '../session/authContext';
import { isNativeAllowedRoute, safeInternalPath, withReturnTo } from './addresses/internalPaths';
import { canViewReviews, mobileDefaultRoute } from './addresses/landing';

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

/** Any one of the codes is enough. */
export function PermissionGuard({ anyOf }: { anyOf: readonly PermissionCode[] }) {
  return admit(anyOf.some(useAuth().hasPermission));
}

export function ExactPermissionGuard({ code }: { code: PermissionCode }) {
  return admit(useAuth().hasExactLocalPermission(code));
}

export function OperatorGuard() {
  return admit(useAuth().canOperateExecutions, '/execucoes');
}

export function ReviewAccessGuard() {
  return admit(canViewReviews(useAuth().session?.user.permissoes));
}

export function AuditAccessGuard() {
  return admit(canViewAudit(useAuth().session));
}

export function OwnerGuard() {
  return admit(useAuth().isProprietario);
}

export function PlatformStaffGuard() {
  const { isProprietario, isSuporte } = useAuth();
  return admit(isProprietario || isSuporte);
}
