import { Box, Dialog, type DialogProps } from '@mui/material';
import { useFocusAfterDialog } from '../focus/focusPlace';
import { useTakesLong } from '../loading/usePatience';
import { WaitNotice } from '../loading/WaitNotice';
import { DialogNotice } from '../notices/DialogNotice';
import { useOpeningClick } from './useOpeningClick';

/**
 * In milliseconds, and a little longer than any one save waits: several requests follow each other then, or the server
 * has a great deal to do.
 */
const LONGEST_LOCK = 29_000;

interface BaseDialogProps extends Omit<DialogProps, 'onClose'> {
  /** Work is under way that should end first: nothing closes the dialog until the server has kept silent for long. */
  busy?: boolean;
  /** The dialog itself says what is waited for, and whether people may go on without it. */
  tellsOfWait?: boolean;
  onClose: () => void;
  /** Takes the place of `onClose` for those who go on before the server has answered what was sent. */
  onStopWaiting?: () => void;
}

/** What every dialog of the program owes to those who open it, whatever it holds. */
export function BaseDialog(props: BaseDialogProps) {
  const { open, busy = false, tellsOfWait = false, onClose, onStopWaiting, children, ...dialog } = props;
  const isLocked = open && busy && !tellsOfWait;
  const isStuck = useTakesLong(isLocked, LONGEST_LOCK);
  useFocusAfterDialog(open);
  const openingClick = useOpeningClick(open);
  return (
    <Dialog open={open} {...openingClick} onClose={() => !busy && onClose()} {...dialog}>
      {children}
      {isLocked && (
        <Box sx={{ flex: 'none', px: 3, pt: isStuck ? 1 : 0 }}>
          <WaitNotice
            isWaiting={isStuck}
            text="O servidor ainda não respondeu. O que foi enviado ainda pode chegar: confira depois."
            onStop={onStopWaiting ?? onClose}
          />
        </Box>
      )}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}
