import CloseIcon from '@mui/icons-material/Close';
import { Box, Drawer, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import { APP_BAR_HEIGHT } from '../../layout/frameSizes';
import { ActionButton } from '../ActionButton';
import { useFocusAfterDialog } from '../focus/focusPlace';
import { useOpeningClick } from './useOpeningClick';

interface SideDrawerProps {
  title: string;
  subtitle?: string;
  open: boolean;
  onClose: () => void;
  closeLabel: string;
  /** Room for records; filters need less. */
  isWide?: boolean;
  /** Before the button that closes it. */
  actions?: ReactNode;
  children: ReactNode;
}

/** Comes in from the right, below the top bar, and leaves some of the list behind it in view. */
export function SideDrawer(props: SideDrawerProps) {
  const { title, subtitle, open, onClose, closeLabel, isWide = false, actions, children } = props;
  const titleId = useId();
  useFocusAfterDialog(open);
  const openingClick = useOpeningClick(open);
  return (
    <Drawer
      anchor="right"
      open={open}
      {...openingClick}
      onClose={onClose}
      // the list may stand in a dialog
      sx={{ zIndex: 'modal' }}
      slotProps={{
        paper: {
          role: 'dialog',
          'aria-labelledby': titleId,
          sx: { ...PAPER, width: isWide ? WIDE : NARROW },
        },
      }}
    >
      <Stack direction="row" sx={{ alignItems: 'flex-start', mb: 2 }}>
        <Box sx={{ flex: 1 }}>
          <Typography id={titleId} component="h2" variant="h6">
            {title}
          </Typography>
          <Typography variant="body2" color="textSecondary">
            {subtitle}
          </Typography>
        </Box>
        {actions}
        <ActionButton label={closeLabel} tooltip="Fechar" onClick={onClose}>
          <CloseIcon />
        </ActionButton>
      </Stack>
      <Stack spacing={2}>{children}</Stack>
    </Drawer>
  );
}

const NARROW = { xs: '92%', sm: 420 };
const WIDE = { xs: 1, sm: 520 };
const PAPER = {
  top: APP_BAR_HEIGHT,
  bottom: 0,
  height: 'auto',
  p: 2,
  // the last field can be scrolled out from under the phone's own buttons
  pb: 'calc(16px + env(safe-area-inset-bottom))',
};
