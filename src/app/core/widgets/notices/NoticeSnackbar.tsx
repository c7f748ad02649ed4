import { Alert, Button, Portal, Snackbar } from '@mui/material';
import { closeNotice, NOTICE_DURATION_MS } from './notice';
import { useCurrentNotice } from './useCurrentNotice';

/** Shows messages above the screens, one at a time. */
export function NoticeSnackbar() {
  const { notice, isOpen, count } = useCurrentNotice();
  // no `Portal` without a message: while one is rendered, React handles each keystroke twice
  if (!notice) return null;
  const { severity, text, onStopWaiting } = notice;
  function stopWaiting() {
    closeNotice();
    onStopWaiting?.();
  }

  return (
    // rendered outside of the page's element, as an open menu hides that from screen readers
    <Portal>
      <Snackbar
        key={count}
        open={isOpen}
        autoHideDuration={onStopWaiting ? null : NOTICE_DURATION_MS[severity]}
        onClose={(_event, reason) => {
          if (reason !== 'clickaway') closeNotice();
        }}
        // at the top, as the buttons of a screen and the phone's navigation are at the bottom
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
