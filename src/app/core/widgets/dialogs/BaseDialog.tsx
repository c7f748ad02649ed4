import { Box, Dialog, type DialogProps } from '@mui/material';
import { useFocusAfterDialog } from '../focus/focusPlace';
import { useIsServerStalled } from '../loading/useIsServerStalled';
import { WaitNotice } from '../loading/WaitNotice';
import { DialogNotice } from '../notices/DialogNotice';
import { STILL_SILENT } from '../notices/notice';
import { useOpeningClick } from './useOpeningClick';

interface BaseDialogProps extends Omit<DialogProps, 'onClose'> {
  /** Work is under way that should end first: nothing closes the dialog until the server has kept silent for long. */
  busy?: boolean;
  /** The dialog itself says what is waited for, and whether people may go on without it. */
  tellsOfWait?: boolean;
  onClose: () => void;
  /** Takes the place of `onClose` for those who go on before the server has responded to what was sent. */
  onStopWaiting?: () => void;
}

/** What every dialog of the program owes to those who open it, whatever it holds. */
export function BaseDialog(props: BaseDialogProps) {
  const { open, busy = false, tellsOfWait = false, onClose, onStopWaiting, children, ...dialog } = props;
  const isLocked = open && busy && !tellsOfWait;
  const isStuck = useIsServerStalled(isLocked);
  useFocusAfterDialog(open);
  const openingClick = useOpeningClick(open);
  return (
    <Dialog open={open} {...openingClick} onClose={() => !busy && onClose()} {...dialog}>
      {children}
      {isLocked && (
        <Box sx={{ flex: 'none', px: 3, pt: isStuck ? 1 : 0 }}>
          <WaitNotice isWaiting={isStuck} text={STILL_SILENT} onStop={onStopWaiting ?? onClose} />
        </Box>
      )}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}
