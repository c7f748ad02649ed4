import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';
import { type Connectivity, onShellEvent } from '../../../native/events';
import {
  clearExecutionNotificationTray,
  takePendingNotificationRoute,
} from '../../../offline/push/notificationTray';
import { nativeSafeReturnTo } from '../routes/addresses/internalPaths';
import { NEW_EXECUTIONS_BANNER_EVENT, type NewExecutions, withAnnouncement } from './newExecutions';
import { useFrameNavigation } from './useFrameNavigation';

const ROUTINE = '/minha-rotina';

/** The new executions that nobody has looked at yet, and the ways to them. */
export function useNewExecutions(contextKey: string) {
  const { goTo } = useFrameNavigation();
  const isAtList = useLocation().pathname === ROUTINE;
  const [news, setNews] = useState<NewExecutions | null>(null);

  /** The phone's own notifications say the same, and go with the banner. */
  const hide = useCallback(() => {
    setNews(null);
    void clearExecutionNotificationTray();
  }, []);
  const open = (route = ROUTINE) => {
    hide();
    goTo(nativeSafeReturnTo(route, true) || ROUTINE);
  };

  const announce = useEffectEvent(({ detail }: WindowEventMap[typeof NEW_EXECUTIONS_BANNER_EVENT]) =>
    setNews((shown) => withAnnouncement(shown, detail, contextKey)),
  );
  const followConnectivity = useEffectEvent(({ foreground }: Connectivity) => {
    if (foreground && isAtList) hide();
  });
  const openTapped = useEffectEvent(open);
  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener(NEW_EXECUTIONS_BANNER_EVENT, (event) => announce(event), { signal });
    onShellEvent('tovalin-connectivity', (status) => followConnectivity(status), signal);
    const follow = ({ route }: { route: string }) => {
      // the phone keeps the tap for pages that are not there yet, and must not lead there again later
      void takePendingNotificationRoute();
      openTapped(route || undefined);
    };
    onShellEvent('tovalin-notification-open', follow, signal);
    void takePendingNotificationRoute().then((route) => {
      if (route && !signal.aborted) openTapped(route);
    });
    return () => listeners.abort();
  }, []);

  // whoever arrives at the list sees the executions themselves
  useEffect(() => {
    if (isAtList) hide();
  }, [isAtList, hide]);

  return { news: news?.contextKey === contextKey ? news : null, isAtList, hide, open };
}
