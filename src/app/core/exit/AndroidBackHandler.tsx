import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { TovalinNavigation } from '../../../native/tovalinNavigation';
import { mobileDefaultRoute } from '../routes/addresses/landing';
import { useAuth } from '../session/authContext';
import { decideBackAction, handleBackInDocument, registerNativeListenerSafely } from './backNavigation';
import { useProtectedExitCoordinator } from './ProtectedExit';

/** Handles the back button of the Android app; renders nothing. */
export function AndroidBackHandler() {
  const auth = useAuth();
  const navigate = useNavigate();
  const { requestProtectedExit } = useProtectedExitCoordinator();

  const goBack = useEffectEvent(() => {
    if (handleBackInDocument(document)) return;
    // not `useLocation`, which still returns the former address while the next screen loads
    const { pathname } = window.location;
    // choosing a Portal is part of signing in, so the button leads back to the sign-in page
    if (pathname === '/selecionar-portal') return navigate('/login', { replace: true });
    switch (decideBackAction(pathname, mobileDefaultRoute(auth), window.history.state?.idx)) {
      case 'HISTORY':
        return navigate(-1);
      case 'HOME':
        return requestProtectedExit(() => navigate('/', { replace: true }));
      case 'EXIT':
        return requestProtectedExit(() => TovalinNavigation.exitActivity());
    }
  });

  useEffect(() => {
    if (!isInAndroidApp()) return;
    return registerNativeListenerSafely(
      (handler) => TovalinNavigation.addListener('backButton', handler),
      () => goBack(),
      (failure) => console.warn('Não foi possível registrar a navegação Voltar do Android.', failure),
    );
  }, []);

  return null;
}
