import CloseIcon from '@mui/icons-material/Close';
import { Box, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { ActionButton } from './ActionButton';
import { dropSecondClick } from './dropSecondClick';

interface PageHeaderProps {
  title: string;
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
      // it also stands where the screen before had its header, or a panel over this one its way out
      onClickCapture={dropSecondClick}
      sx={{ flexWrap: 'wrap', alignItems: 'center', rowGap: 2, columnGap: { xs: 0.5, sm: 2 }, mb: 2 }}
    >
      <Box
        sx={{ minWidth: 0, flexGrow: 1, flexBasis: onClose ? { xs: 0, sm: actions ? 'auto' : 0 } : 'auto' }}
      >
        <Typography component="h1" variant="h4" sx={{ fontWeight: 800, overflowWrap: 'anywhere' }}>
          {title}
        </Typography>
        {subtitle && <Typography color="textSecondary">{subtitle}</Typography>}
      </Box>
      {actions && (
        <Stack
          direction="row"
          useFlexGap
          spacing={1}
          sx={{ flexWrap: 'wrap', alignItems: 'center', ...(onClose && BELOW_TITLE) }}
        >
          {actions}
        </Stack>
      )}
      {onClose && (
        <ActionButton label={closeLabel} edge="end" onClick={onClose}>
          <CloseIcon />
        </ActionButton>
      )}
    </Stack>
  );
}

/** On a phone: the way out stays beside the title, however much can be done here. */
const BELOW_TITLE = { order: { xs: 1, sm: 0 }, flexBasis: { xs: '100%', sm: 'auto' } };
