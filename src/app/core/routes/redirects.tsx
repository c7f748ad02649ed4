/*
 * Redirects that pick their target from the device, the user's permissions or the route's
 * parameters. Each replaces the history entry, as going back would otherwise land on the redirect
 * again.
 */
import { Navigate, useParams } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { useAuth } from '../session/authContext';
import { mobileDefaultRoute, webLandingRoute } from './addresses/landing';

export function DefaultRouteRedirect() {
  const auth = useAuth();
  return <Navigate to={isInAndroidApp() ? mobileDefaultRoute(auth) : webLandingRoute(auth)} replace />;
}

export function NewExecutionRedirect() {
  const mode = useAuth().hasPermission('EXECUCOES_CRIAR_INDIVIDUAL') ? 'individual' : 'lote';
  return <Navigate to={`/execucoes/nova/${mode}`} replace />;
}

export function FormBuilderRedirect() {
  const { id = '' } = useParams();
  // The router decodes parameters, so the id is encoded again: `a/b` must become `a%2Fb` to stay
  // one segment.
  return <Navigate to={`/formularios/${encodeURIComponent(id)}/builder`} replace />;
}
