import { Alert, Collapse } from '@mui/material';
import { useNoticePlace } from './useNoticePlace';

/**
 * Where messages appear while a dialog is open: within it, between its content and its buttons. There they
 * cover nothing, and so stay until the next attempt.
 */
export function DialogNotice({ isActive }: { isActive: boolean }) {
  const { notice, isOpen, turn } = useNoticePlace(isActive);
  return (
    <Collapse
      in={isOpen}
      unmountOnExit
      // in a low window the dialog is scrolled as a whole, and this place may be out of view
      sx={{ flex: 'none', position: 'sticky', bottom: 0, zIndex: 1, '&:last-child': { pb: 2 } }}
    >
      <Alert key={turn} severity={notice?.severity} sx={{ mx: 3, mt: 2 }}>
        {notice?.text}
      </Alert>
    </Collapse>
  );
}
