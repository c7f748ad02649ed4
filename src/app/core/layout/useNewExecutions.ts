import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';
import { type Connectivity, onAndroidShellEvent } from '../../../native/events';
import {
  clearExecutionNotificationTray,
  takePendingNotificationRoute,
} from '../../../offline/push/notificationTray';
import { nativeSafeReturnTo } from '../routes/addresses/internalPaths';
import { addAnnouncedExecutions, NEW_EXECUTIONS_BANNER_EVENT, type NewExecutions } from './newExecutions';
import { useProtectedNavigation } from './useProtectedNavigation';

const ROUTINE = '/minha-rotina';

/** The new executions that the worker hasn't seen yet, with functions to open and hide them. */
export function useNewExecutions(contextKey: string) {
  const { goTo } = useProtectedNavigation();
  const isAtList = useLocation().pathname === ROUTINE;
  const [news, setNews] = useState<NewExecutions | null>(null);

  /** Hides the banner, and removes the phone's own notifications about these executions. */
  const hide = useCallback(() => {
    setNews(null);
    void clearExecutionNotificationTray();
  }, []);
  const open = (route = ROUTINE) => {
    hide();
    goTo(nativeSafeReturnTo(route, true) || ROUTINE);
  };

  const announce = useEffectEvent(({ detail }: WindowEventMap[typeof NEW_EXECUTIONS_BANNER_EVENT]) =>
    setNews((shown) => addAnnouncedExecutions(shown, detail, contextKey)),
  );
  const hideOnForeground = useEffectEvent(({ foreground }: Connectivity) => {
    if (foreground && isAtList) hide();
  });
  const openTappedRoute = useEffectEvent(open);
  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener(NEW_EXECUTIONS_BANNER_EVENT, (event) => announce(event), { signal });
    onAndroidShellEvent('tovalin-connectivity', (status) => hideOnForeground(status), signal);
    const openFromNotification = ({ route }: { route: string }) => {
      // removes the route that the shell has stored in case the page wasn't loaded yet: otherwise it would open again
      // later
      void takePendingNotificationRoute();
      openTappedRoute(route || undefined);
    };
    onAndroidShellEvent('tovalin-notification-open', openFromNotification, signal);
    void takePendingNotificationRoute().then((route) => {
      if (route && !signal.aborted) openTappedRoute(route);
    });
    return () => listeners.abort();
  }, []);

  // the list itself shows the new executions: no banner is needed
  useEffect(() => {
    if (isAtList) hide();
  }, [isAtList, hide]);

  return { news: news?.contextKey === contextKey ? news : null, isAtList, hide, open };
}
