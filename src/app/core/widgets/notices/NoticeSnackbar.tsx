import { Alert, Portal, Snackbar, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useEffect, useState } from 'react';
import { type Notice, registerNoticePlace } from './notice';

/** Where all messages appear, one at a time. */
export function NoticeSnackbar() {
  // the last message keeps its words while it fades out, and each new one starts the time anew
  const [{ notice, isOpen, turn }, setShown] = useState({
    notice: null as Notice | null,
    isOpen: false,
    turn: 0,
  });
  useEffect(
    () =>
      registerNoticePlace((next) =>
        setShown((shown) =>
          next ? { notice: next, isOpen: true, turn: shown.turn + 1 } : { ...shown, isOpen: false },
        ),
      ),
    [],
  );
  // a phone has the buttons of a dialog and the ways to other screens at its foot
  const isNarrow = useMediaQuery<Theme>((theme) => theme.breakpoints.down('sm'));
  const close = () => setShown((shown) => ({ ...shown, isOpen: false }));

  return (
    // beside the page and not in it, as an open dialog hides the page from screen readers
    <Portal>
      <Snackbar
        key={turn}
        open={isOpen}
        autoHideDuration={notice?.severity === 'error' ? 6000 : 4000}
        onClose={(_event, reason) => {
          if (reason !== 'clickaway') close();
        }}
        anchorOrigin={{ vertical: isNarrow ? 'top' : 'bottom', horizontal: 'center' }}
        sx={{ mt: 'env(safe-area-inset-top)' }}
      >
        <Alert
          severity={notice?.severity}
          variant="filled"
          closeText="Fechar"
          onClose={close}
          sx={{ maxWidth: 560 }}
        >
          {notice?.text}
        </Alert>
      </Snackbar>
    </Portal>
  );
}
