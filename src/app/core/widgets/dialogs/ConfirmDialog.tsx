import {
  Button,
  type ButtonProps,
  DialogActions,
  DialogContent,
  DialogContentText,
  DialogTitle,
  Typography,
} from '@mui/material';
import { type ReactNode, useId, useState } from 'react';
import { useBusyAction } from '../../saving/useBusyAction';
import { useIsShown } from '../useIsShown';
import { BaseDialog } from './BaseDialog';

interface ConfirmDialogProps {
  open: boolean;
  title: ReactNode;
  /** The name of what is asked about, above the question. */
  subject?: string;
  message: ReactNode;
  cancelText?: string;
  confirmText?: string;
  /** Red, unless nothing can be lost. */
  confirmColor?: ButtonProps['color'];
  /** Saying yes is what mostly follows, and can do no harm: it has the focus. */
  isExpected?: boolean;
  onCancel: () => void;
  /** Takes the place of `onCancel` for those who have said yes, and go on before the server has responded. */
  onStopWaiting?: () => void;
  /**
   * A returned promise keeps the dialog busy until it settles: a second click does nothing. It is given a way to close this
   * question, and not one that people have opened since.
   */
  onConfirm: (close: () => void) => unknown;
}

export function ConfirmDialog(props: ConfirmDialogProps) {
  // each opening asks anew, also while a response that nobody waits for any more is still to come
  const [{ wasOpen, turn }, setOpening] = useState({ wasOpen: props.open, turn: 0 });
  if (props.open !== wasOpen) setOpening({ wasOpen: props.open, turn: props.open ? turn + 1 : turn });
  return <Question key={turn} {...props} />;
}

function Question({
  open,
  title,
  subject,
  message,
  cancelText = 'Cancelar',
  confirmText = 'Confirmar',
  confirmColor = 'error',
  isExpected = false,
  onCancel,
  onStopWaiting,
  onConfirm,
}: ConfirmDialogProps) {
  const { busy, run } = useBusyAction();
  const messageId = useId();
  const isShown = useIsShown();
  const close = () => isShown() && onCancel();

  return (
    <BaseDialog
      open={open}
      busy={busy}
      onClose={onCancel}
      onStopWaiting={onStopWaiting}
      aria-describedby={messageId}
    >
      <DialogTitle>{title}</DialogTitle>
      <DialogContent>
        <DialogContentText id={messageId} component="div">
          {subject && (
            <Typography
              data-subject
              sx={{ mb: 1, fontWeight: 600, color: 'text.primary', overflowWrap: 'anywhere' }}
            >
              {subject}
            </Typography>
          )}
          {message}
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button autoFocus={!isExpected} disabled={busy} onClick={onCancel}>
          {cancelText}
        </Button>
        <Button
          variant="contained"
          autoFocus={isExpected}
          color={confirmColor}
          loading={busy}
          // it can still be clicked while it fades out
          onClick={() => open && run(() => onConfirm(close))}
        >
          {confirmText}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
