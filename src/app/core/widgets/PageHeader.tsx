import CloseIcon from '@mui/icons-material/Close';
import { Box, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { ignoreSecondClick } from '../presses/secondClicks';
import { ActionButton } from './ActionButton';

interface PageHeaderProps {
  title: ReactNode;
  subtitle?: string;
  actions?: ReactNode;
  onClose?: () => void;
  closeLabel?: string;
}

export function PageHeader({ title, subtitle, actions, onClose, closeLabel = 'Fechar' }: PageHeaderProps) {
  return (
    <Stack
      direction="row"
      useFlexGap
      spacing={2}
      // the second click of a double click, on a button of the former screen or of a closed panel, may hit this header
      onClickCapture={ignoreSecondClick}
      // without other actions, the close button stays beside the title, however narrow the window
      sx={{
        flexWrap: actions ? 'wrap' : 'nowrap',
        justifyContent: 'space-between',
        alignItems: 'center',
        mb: 2,
      }}
    >
      <Box sx={{ minWidth: 0 }}>
        <Typography component="h1" variant="h4" sx={{ fontWeight: 800, overflowWrap: 'anywhere' }}>
          {title}
        </Typography>
        {subtitle && <Typography color="textSecondary">{subtitle}</Typography>}
      </Box>
      {(actions || onClose) && (
        <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
          {actions && (
            <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
              {actions}
            </Stack>
          )}
          {onClose && (
            <ActionButton label={closeLabel} onClick={onClose}>
              <CloseIcon />
            </ActionButton>
          )}
        </Stack>
      )}
    </Stack>
  );
}
