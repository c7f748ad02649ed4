import { Box, Dialog, type DialogProps } from '@mui/material';
import { ignorePressesOnOpening } from '../../presses/unseenContent';
import { useRestoreFocusAfterDialog } from '../focus/restoreFocus';
import { useIsServerStalled } from '../loading/useIsServerStalled';
import { WaitNotice } from '../loading/WaitNotice';
import { DialogNotice } from '../notices/DialogNotice';
import { SERVER_STALLED_TEXT } from '../notices/notice';

interface BaseDialogProps extends Omit<DialogProps, 'onClose'> {
  /**
   * Whether work is running: the dialog can't be closed before it ends, unless the server hasn't responded for long.
   */
  busy?: boolean;
  /** Whether the dialog itself shows what the user waits for, and how to continue without it. */
  tellsOfWait?: boolean;
  onClose: () => void;
  /** Called instead of `onClose` if the user no longer waits for the server's response. */
  onStopWaiting?: () => void;
}

/** Basis of all dialogs: handles the focus, early presses, messages and long waits. */
export function BaseDialog(props: BaseDialogProps) {
  const { open, busy = false, tellsOfWait = false, onClose, onStopWaiting, children, ...dialog } = props;
  const isLocked = open && busy && !tellsOfWait;
  const isStuck = useIsServerStalled(isLocked);
  useRestoreFocusAfterDialog(open);
  return (
    <Dialog ref={ignorePressesOnOpening} open={open} onClose={() => !busy && onClose()} {...dialog}>
      {children}
      {isLocked && (
        <Box sx={{ flex: 'none', px: 3, pt: isStuck ? 1 : 0 }}>
          <WaitNotice isWaiting={isStuck} text={SERVER_STALLED_TEXT} onStop={onStopWaiting ?? onClose} />
        </Box>
      )}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}
