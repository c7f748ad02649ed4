import { Box, Button, type ButtonProps, Paper } from '@mui/material';
import type { ReactNode } from 'react';

interface OptionCardProps {
  icon: ReactNode;
  /** Describes the option. */
  children: ReactNode;
  /** Props of the button that chooses the option. */
  button: ButtonProps;
}

/** Card for an option that the user can choose. On a narrow screen, its button has a line of its own. */
export function OptionCard({ icon, children, button }: OptionCardProps) {
  return (
    <Paper
      component="li"
      variant="outlined"
      sx={{
        display: 'flex',
        flexWrap: { xs: 'wrap', sm: 'nowrap' },
        alignItems: 'center',
        gap: 2,
        p: 2,
        listStyle: 'none',
      }}
    >
      {icon}
      <Box sx={{ flex: 1, minWidth: 180 }}>{children}</Box>
      <Button variant="contained" sx={{ width: { xs: '100%', sm: 'auto' }, flexShrink: 0 }} {...button} />
    </Paper>
  );
}
