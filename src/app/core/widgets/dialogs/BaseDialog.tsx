import { Dialog, type DialogProps } from '@mui/material';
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

  function close(event: object) {
    // the second click of a double click on what opened the dialog already lands beside it
    const isDoubleClick = 'detail' in event && Number(event.detail) > 1;
    if (!busy && !isDoubleClick) onClose();
  }

  return (
    <Dialog open={open} onClose={close} {...dialog}>
      {children}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}
