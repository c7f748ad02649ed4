import CloseIcon from '@mui/icons-material/Close';
import { Box, Drawer, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import { APP_BAR_HEIGHT } from '../../layout/frameSizes';
import { ignorePressesOnOpening } from '../../presses/unseenContent';
import { ActionButton } from '../ActionButton';
import { useRestoreFocusAfterDialog } from '../focus/restoreFocus';

interface SideDrawerProps {
  title: string;
  subtitle?: string;
  open: boolean;
  onClose: () => void;
  closeLabel: string;
  /** Makes the drawer wide enough for records. Filters need less space. */
  isWide?: boolean;
  /** Buttons before the one that closes the drawer. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A panel that slides in from the right, below the top bar. Part of the list behind it stays visible. */
export function SideDrawer(props: SideDrawerProps) {
  const { title, subtitle, open, onClose, closeLabel, isWide = false, actions, children } = props;
  const titleId = useId();
  useRestoreFocusAfterDialog(open);
  return (
    <Drawer
      ref={ignorePressesOnOpening}
      anchor="right"
      open={open}
      onClose={onClose}
      // in front of dialogs, as the drawer may belong to a list in a dialog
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
  // keeps the last field clear of the phone's own buttons
  pb: 'calc(16px + env(safe-area-inset-bottom))',
};
