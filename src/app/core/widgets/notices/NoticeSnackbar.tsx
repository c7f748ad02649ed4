import { Alert, Button, Portal, Snackbar } from '@mui/material';
import { closeNotice, READING_MS } from './notice';
import { useNoticePlace } from './useNoticePlace';

/** Where messages about the screens appear, one at a time. */
export function NoticeSnackbar() {
  const { notice, isOpen, turn } = useNoticePlace();
  // as soon as something stands beside the page, React looks at each key twice
  if (!notice) return null;
  const { severity, text, onStopWaiting } = notice;
  function stopWaiting() {
    closeNotice();
    onStopWaiting?.();
  }

  return (
    // beside the page and not in it, as an open menu hides the page from screen readers
    <Portal>
      <Snackbar
        key={turn}
        open={isOpen}
        autoHideDuration={onStopWaiting ? null : READING_MS[severity]}
        onClose={(_event, reason) => {
          if (reason !== 'clickaway') closeNotice();
        }}
        // over the bar at the top: at their foot, screens have the way on, and phones the ways to other screens
        anchorOrigin={{ vertical: 'top', horizontal: 'center' }}
        sx={{ top: { sm: 8 }, mt: 'env(safe-area-inset-top)' }}
      >
        <Alert
          severity={severity}
          variant="filled"
          closeText="Fechar"
          onClose={closeNotice}
          action={
            onStopWaiting && (
              <Button color="inherit" onClick={stopWaiting} sx={{ whiteSpace: 'nowrap' }}>
                Não aguardar
              </Button>
            )
          }
          sx={{ maxWidth: 560 }}
        >
          {text}
        </Alert>
      </Snackbar>
    </Portal>
  );
}
