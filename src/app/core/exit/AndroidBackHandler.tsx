import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { TovalinNavigation } from '../../../native/tovalinNavigation';
import { mobileDefaultRoute } from '../routes/addresses/landing';
import { useAuth } from '../session/authContext';
import { decideBackAction, handleBackInDocument, registerNativeListenerSafely } from './backNavigation';
import { useProtectedExitCoordinator } from './ProtectedExit';

/** Gives the phone's back button its meaning; draws nothing. */
export function AndroidBackHandler() {
  const auth = useAuth();
  const navigate = useNavigate();
  const { requestProtectedExit } = useProtectedExitCoordinator();

  const goBack = useEffectEvent(() => {
    if (handleBackInDocument(document)) return;
    // the address of this moment: while the next screen loads, the one before still shows
    const { pathname } = window.location;
    // back at the sign-in page, the choice of a Portal is given up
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
