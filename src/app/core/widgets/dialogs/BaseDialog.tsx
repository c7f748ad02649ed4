import { Dialog, type DialogProps } from '@mui/material';
import { type MouseEvent, useEffect, useRef } from 'react';
import { useFocusAfterDialog } from '../focus/focusPlace';
import { DialogNotice } from '../notices/DialogNotice';

interface BaseDialogProps extends Omit<DialogProps, 'onClose'> {
  /** Work is under way that must end first: nothing closes the dialog. */
  busy?: boolean;
  onClose: () => void;
}

/** What every dialog of the program owes to those who open it, whatever it holds. */
export function BaseDialog({ open, busy = false, onClose, children, ...dialog }: BaseDialogProps) {
  useFocusAfterDialog(open);

  const isPressed = useRef(false);
  useEffect(() => {
    isPressed.current = !open;
  }, [open]);

  /** The second click of a double click on what opened the dialog already lands on the dialog, or beside it. */
  function dropStrayClick(event: MouseEvent) {
    if (event.detail <= 1) isPressed.current = true;
    if (isPressed.current) return;
    event.stopPropagation();
    event.preventDefault();
  }

  return (
    <Dialog
      open={open}
      onMouseDownCapture={dropStrayClick}
      onClickCapture={dropStrayClick}
      onDoubleClickCapture={dropStrayClick}
      onClose={() => !busy && onClose()}
      {...dialog}
    >
      {children}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}
