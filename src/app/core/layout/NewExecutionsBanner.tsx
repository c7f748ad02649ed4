/*
 * Shows an information bar while `useNewExecutions` has news for the signed-in user, and nothing
 * otherwise. The component builds the key that tells the hook whose news to give, then turns the
 * returned count into a sentence in the Portal's own words. Its buttons call the hook's `open` and
 * `hide`, so the banner keeps no state itself.
 */
import CloseIcon from '@mui/icons-material/Close';
import { Alert, Button } from '@mui/material';
import { getServerCatalogue } from '../../../boot/selectedServer';
import { pushContextKey } from '../../../offline/push/pushContextKey';
import { newExecutionsBannerText } from '../../../text/words/newExecutionsBannerText';
import { ignorePressesBelowMessage } from '../presses/unseenContent';
import { useAuth } from '../session/authContext';
import { usePortalWords } from '../vocabulary/usePortalWords';
import { ActionButton } from '../widgets/ActionButton';
import { useNewExecutions } from './useNewExecutions';

/**
 * Tells a worker on the phone that new executions have arrived, with a button to their list. Without a header above it,
 * the banner leaves space for the phone's status bar.
 */
export function NewExecutionsBanner({ isTopmost }: { isTopmost: boolean }) {
  const user = useAuth().session?.user;
  const words = usePortalWords();
  // Combines server and user, as the same user id could occur on two servers. Without a server
  // catalogue, `web` takes the place of the server's id.
  const contextKey = user
    ? pushContextKey({
        serverId: getServerCatalogue()?.selected.id ?? 'web',
        empresaId: user.empresa_id,
        usuarioId: user.id,
      })
    : '';
  // `isAtList` removes the button to the list when the user is already there, leaving only the one
  // that closes the banner.
  const { news, isAtList, hide, open } = useNewExecutions(contextKey);

  // Must stay below the hooks, because React needs the same hooks in the same order on each
  // render, with or without news.
  if (!news) return null;
  return (
    <Alert
      ref={ignorePressesBelowMessage}
      severity="info"
      data-testid="new-executions-banner"
      sx={{ mt: isTopmost ? 'env(safe-area-inset-top)' : 0, mb: 2, alignItems: 'center' }}
      action={
        <>
          {!isAtList && (
            <Button color="inherit" size="small" onClick={() => open()}>
              Ver
            </Button>
          )}
          <ActionButton label="Fechar" color="inherit" size="small" onClick={hide}>
            <CloseIcon fontSize="small" />
          </ActionButton>
        </>
      }
    >
      {newExecutionsBannerText(news.count, news.exact, words)}
    </Alert>
  );
}
