/*
 * Gives the target form its layout: titled sections, and rows of fields within them that become a
 * single column on narrow screens.
 */
import { Box, Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';

interface TargetFormSectionProps {
  title: string;
  /** Button beside the title. */
  action?: ReactNode;
  children: ReactNode;
}

export function TargetFormSection({ title, action, children }: TargetFormSectionProps) {
  // Several sections are mounted in one form, so each needs its own id for `aria-labelledby` to
  // point to the right heading.
  const headingId = useId();
  return (
    <Stack component="section" aria-labelledby={headingId} spacing={2} useFlexGap>
      <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: 1 }}>
        <Typography id={headingId} component="h3" variant="subtitle1" sx={{ fontWeight: 600 }}>
          {title}
        </Typography>
        {action}
      </Box>
      {children}
    </Stack>
  );
}

/** Places fields side by side, except on phones. */
export function FieldRow({ columns, children }: { columns: number; children: ReactNode }) {
  // With `columns` 3, the grid has three equal columns from the `sm` breakpoint up. Further
  // children wrap onto the next row.
  return (
    <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: { xs: '1fr', sm: `repeat(${columns}, 1fr)` } }}>
      {children}
    </Box>
  );
}
