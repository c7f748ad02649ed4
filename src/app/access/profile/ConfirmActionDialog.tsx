import { Button, Dialog, DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { type RefObject, useEffect, useId } from 'react';
import { useBusyAction } from '../../core/widgets/useBusyAction';

interface ConfirmActionDialogProps {
  open: boolean;
  title: string;
  message: string;
  /** What the confirming button does, in a word. */
  confirmText: string;
  onCancel: () => void;
  /** A returned promise keeps the dialog busy until it settles: a second click does nothing. */
  onConfirm: () => unknown;
  /** Takes the focus when the control that led here has gone with what it stood for. */
  nextFocus: RefObject<HTMLElement | null>;
}

export function ConfirmActionDialog(props: ConfirmActionDialogProps) {
  const { open, title, message, confirmText, onCancel, onConfirm, nextFocus } = props;
  const { busy, run } = useBusyAction();
  const messageId = useId();

  useEffect(() => {
    if (!open) return;
    return () => {
      if (document.activeElement === document.body) nextFocus.current?.focus();
    };
  }, [open, nextFocus]);

  return (
    <Dialog open={open} onClose={busy ? undefined : onCancel} aria-describedby={messageId}>
      <DialogTitle>{title}</DialogTitle>
      <DialogContent>
        <DialogContentText id={messageId}>{message}</DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button autoFocus disabled={busy} onClick={onCancel}>
          Cancelar
        </Button>
        <Button variant="contained" color="error" loading={busy} onClick={() => open && run(onConfirm)}>
          {confirmText}
        </Button>
      </DialogActions>
    </Dialog>
  );
}
