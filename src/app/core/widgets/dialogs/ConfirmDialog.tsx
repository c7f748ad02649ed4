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
import { useIsMounted } from '../useIsMounted';
import { BaseDialog } from './BaseDialog';

interface ConfirmDialogProps {
  open: boolean;
  title: ReactNode;
  /** Name of the record in question, above the message. */
  subject?: string;
  message: ReactNode;
  cancelText?: string;
  confirmText?: string;
  /** Red by default: set another colour if nothing can be lost. */
  confirmColor?: ButtonProps['color'];
  /** Gives the confirm button the focus, for harmless actions that users usually confirm. */
  isExpected?: boolean;
  onCancel: () => void;
  /** Called instead of `onCancel` if the user has confirmed, but no longer waits for the server's response. */
  onStopWaiting?: () => void;
  /**
   * A returned promise keeps the dialog busy until it settles. `close` only closes this question, not one that was
   * opened since.
   */
  onConfirm: (close: () => void) => unknown;
}

export function ConfirmDialog(props: ConfirmDialogProps) {
  // each opening is a new question, even if the last one still waits for a response
  const [{ wasOpen, openingCount }, setOpening] = useState({ wasOpen: props.open, openingCount: 0 });
  if (props.open !== wasOpen)
    setOpening({ wasOpen: props.open, openingCount: props.open ? openingCount + 1 : openingCount });
  return <ConfirmationQuestion key={openingCount} {...props} />;
}

function ConfirmationQuestion({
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
  const isShown = useIsMounted();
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
          // the button can still be clicked while the dialog fades out
          onClick={() => open && run(() => onConfirm(close))}
        >
          {confirmText}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
