/*
 * Frames a titled section of the dashboard, optionally with a coloured top border, and names the
 * section for screen readers after its visible title.
 */
import { Paper, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';
import type { StatusColor } from '../../../../form/statuses';

interface StatisticsPanelProps {
  title: string;
  subtitle: string;
  /** Colour of the top border. */
  color?: StatusColor;
  children: ReactNode;
}

export function StatisticsPanel({ title, subtitle, color, children }: StatisticsPanelProps) {
  // Generated for each panel, so that several on one page don't share an id.
  const titleId = useId();
  // As a size container, the panel lets container queries inside it follow its own width instead
  // of the screen's.
  return (
    <Paper
      component="section"
      aria-labelledby={titleId}
      variant="outlined"
      sx={{
        display: 'flex',
        flexDirection: 'column',
        containerType: 'inline-size',
        p: { xs: 1.5, sm: 2 },
        ...(color && topBorderStyles(color)),
      }}
    >
      <Typography id={titleId} component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
        {title}
      </Typography>
      <Typography variant="body2" color="textSecondary" sx={{ mb: 1.5 }}>
        {subtitle}
      </Typography>
      {children}
    </Paper>
  );
}

/**
 * "divider" is a palette colour in itself, while "primary" needs its shade: "primary.main".
 */
export const topBorderStyles = (color: StatusColor | 'divider') => ({
  borderTop: 3,
  borderTopColor: color === 'divider' ? color : `${color}.main`,
});
