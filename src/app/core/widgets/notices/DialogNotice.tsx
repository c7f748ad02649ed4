import { Alert, Collapse } from '@mui/material';
import { useCurrentNotice } from './useCurrentNotice';

/**
 * Shows messages inside an open dialog, between its content and its buttons. In this place they cover nothing, and so
 * stay until the next attempt.
 */
export function DialogNotice({ isActive }: { isActive: boolean }) {
  const { notice, isOpen, count } = useCurrentNotice(isActive);
  return (
    <Collapse
      in={isOpen}
      unmountOnExit
      // sticky, as a low window scrolls the whole dialog, and the message could be out of view
      sx={{ flex: 'none', position: 'sticky', bottom: 0, zIndex: 1, '&:last-child': { pb: 2 } }}
    >
      <Alert key={count} severity={notice?.severity} sx={{ mx: 3, mt: 2 }}>
        {notice?.text}
      </Alert>
    </Collapse>
  );
}
