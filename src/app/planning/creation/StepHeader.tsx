/*
 * Lays out one numbered section of a creation page: a badge and a heading with an optional
 * tooltip, then the fields given as children.
 */
import { Box, Stack, Tooltip, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';

interface StepHeaderProps {
  step: string;
  title: string;
  tooltip?: string;
  /** Highlights the heading when the step can be filled in. It doesn't disable the fields. */
  active: boolean;
  children: ReactNode;
}

/** Numbered section of the pages that create executions. */
export function StepHeader({ step, title, tooltip, active, children }: StepHeaderProps) {
  // Links the section to its heading, so that screen readers name the region by its title. A
  // generated id keeps several steps on one page from clashing. The badge with the number is
  // hidden from screen readers.
  const titleId = useId();
  return (
    <Box
      component="section"
      aria-labelledby={titleId}
      sx={{ py: 2, borderBottom: 1, borderColor: 'divider' }}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', mb: 1.5 }}>
        <Box aria-hidden sx={active ? ACTIVE_BADGE : BADGE}>
          {step}
        </Box>
        <Tooltip title={tooltip} describeChild>
          <Typography
            id={titleId}
            component="h2"
            variant="subtitle1"
            color={active ? 'textPrimary' : 'textSecondary'}
            sx={{ fontWeight: 700 }}
          >
            {title}
          </Typography>
        </Tooltip>
      </Stack>
      {children}
    </Box>
  );
}

const BADGE = {
  width: 24,
  height: 24,
  flexShrink: 0,
  display: 'grid',
  placeItems: 'center',
  borderRadius: '50%',
  fontSize: '0.8rem',
  fontWeight: 700,
  color: 'text.secondary',
  bgcolor: 'grey.300',
};
/**
 * BADGE is spread first, so the two colours override its own while size and shape stay equal and
 * nothing shifts when a step becomes active.
 */
const ACTIVE_BADGE = { ...BADGE, color: 'primary.contrastText', bgcolor: 'primary.main' };
