/*
 * Lets a user with a pending Portal selection pick one, and leaves as soon as the session state
 * allows it. A choice runs through the auth context; when a session appears, the page redirects to
 * the wanted path or the start page. With neither a session nor a pending selection, it redirects
 * to the login page and keeps the wanted path.
 */
import { useState } from 'react';
import { Navigate, useNavigate } from 'react-router';
import { isInAndroidApp } from '../../boot/selectedServer';
import { withReturnTo } from '../core/routes/addresses/internalPaths';
import { useBusyAction } from '../core/saving/useBusyAction';
import { useAuth } from '../core/session/authContext';
import { PhonePortalList, PortalCards } from './PortalChoice';
import { usePathAfterSignIn } from './usePathAfterSignIn';
import { useSignInError } from './useSignInError';

/** Second step of signing in, for users who belong to several Portals. */
export function PortalSelectionPage() {
  const { session, portalSelection, selectPortal } = useAuth();
  const navigate = useNavigate();
  const returnTo = usePathAfterSignIn();
  const { busy, run } = useBusyAction();
  // Rendering passes this on only while a request runs or a session exists. After a failure the
  // list therefore gets null and unlocks, although the id is still stored here.
  const [chosenId, setChosenId] = useState('');
  const failure = useSignInError();
  // keeps the list for display: choosing a Portal clears it before the next page has loaded
  const [portals] = useState(portalSelection?.portais);

  function choose(portalId: string) {
    setChosenId(portalId);
    failure.clear();
    // The rejection is handled inside the action, so a failed attempt ends the busy state
    // normally.
    run(() => selectPortal(portalId).catch(failure.report));
  }

  const Choice = isInAndroidApp() ? PhonePortalList : PortalCards;
  return (
    <>
      {portals && (
        <Choice
          portals={portals}
          chosenId={busy || session ? chosenId : null}
          error={failure.error}
          onChoose={choose}
          onBack={() =>
            navigate(isInAndroidApp() ? '/login' : withReturnTo('/login', returnTo), { replace: true })
          }
        />
      )}
      {failure.recoveryDialog}
      {session && <Navigate to={returnTo || '/'} replace />}
      {!session && !portalSelection && <Navigate to={withReturnTo('/login', returnTo)} replace />}
    </>
  );
}
