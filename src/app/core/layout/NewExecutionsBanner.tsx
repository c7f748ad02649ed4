import CloseIcon from '@mui/icons-material/Close';
import { Alert, Button } from '@mui/material';
import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';
import { getServerCatalogue } from '../../../boot/selectedServer';
import type { ShellEvents } from '../../../native/events';
import { newExecutionsBannerText } from '../../../text/words/newExecutionsBannerText';
import { nativeSafeReturnTo } from '../routes/internalPaths';
import { useAuth } from '../session/authContext';
import { usePortalNomenclature } from '../vocabulary/usePortalNomenclature';
import { ActionButton } from '../widgets/ActionButton';
import {
  NEW_EXECUTIONS_BANNER_EVENT,
  type NewExecutions,
  type NewExecutionsAnnouncement,
  pushContextKey,
  withAnnouncement,
} from './newExecutions';
import { useFrameNavigation } from './useFrameNavigation';

const ROUTINE = '/minha-rotina';

/** Tells a field worker on the phone that new executions have arrived, and leads to them. */
export function NewExecutionsBanner() {
  const user = useAuth().session?.user;
  const { nomenclaturas } = usePortalNomenclature();
  const { goTo } = useFrameNavigation();
  const { pathname } = useLocation();
  const [news, setNews] = useState<NewExecutions | null>(null);
  const contextKey = user
    ? pushContextKey({
        serverId: getServerCatalogue()?.selected.id ?? 'web',
        empresaId: user.empresa_id,
        usuarioId: user.id,
      })
    : '';

  const hide = () => setNews(null);

  const announce = useEffectEvent(({ detail }: CustomEvent<NewExecutionsAnnouncement | null>) =>
    setNews((shown) => withAnnouncement(shown, detail, contextKey)),
  );
  const followConnectivity = useEffectEvent(
    ({ detail }: CustomEvent<ShellEvents['tovalin-connectivity']>) => {
      if (detail.foreground && pathname === ROUTINE) hide();
    },
  );
  const openNotification = useEffectEvent(
    ({ detail }: CustomEvent<ShellEvents['tovalin-notification-open']>) => {
      hide();
      goTo(nativeSafeReturnTo(detail.route, true) || ROUTINE);
    },
  );
  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener(NEW_EXECUTIONS_BANNER_EVENT, (event) => announce(event), { signal });
    window.addEventListener('tovalin-connectivity', (event) => followConnectivity(event), { signal });
    window.addEventListener('tovalin-notification-open', (event) => openNotification(event), { signal });
    return () => listeners.abort();
  }, []);

  // whoever arrives at the list sees the executions themselves
  useEffect(() => {
    if (pathname === ROUTINE) setNews(null);
  }, [pathname]);

  if (news?.contextKey !== contextKey) return null;
  return (
    <Alert
      severity="info"
      data-testid="new-executions-banner"
      sx={{ mb: 2 }}
      action={
        <>
          {pathname !== ROUTINE && (
            <Button
              color="inherit"
              size="small"
              onClick={() => {
                hide();
                goTo(ROUTINE);
              }}
            >
              Ver
            </Button>
          )}
          <ActionButton label="Fechar" color="inherit" size="small" onClick={hide}>
            <CloseIcon fontSize="small" />
          </ActionButton>
        </>
      }
    >
      {newExecutionsBannerText(news.count, news.exact, nomenclaturas.execucao)}
    </Alert>
  );
}
