import { Dialog, type DialogProps } from '@mui/material';
import { useFocusAfterDialog } from '../focus/focusPlace';
import { DialogNotice } from '../notices/DialogNotice';
import { useOpeningClick } from './useOpeningClick';

interface BaseDialogProps extends Omit<DialogProps, 'onClose'> {
  /** Work is under way that must end first: nothing closes the dialog. */
  busy?: boolean;
  onClose: () => void;
}

/** What every dialog of the program owes to those who open it, whatever it holds. */
export function BaseDialog({ open, busy = false, onClose, children, ...dialog }: BaseDialogProps) {
  useFocusAfterDialog(open);
  const openingClick = useOpeningClick(open);
  return (
    <Dialog open={open} {...openingClick} onClose={() => !busy && onClose()} {...dialog}>
      {children}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}
