/*
 * Joins the lines with line breaks, which `pre-line` shows as new rows instead of collapsing them
 * into spaces.
 */
import { Tooltip } from '@mui/material';
import type { ReactElement } from 'react';

export function MultilineTooltip({ lines, children }: { lines: readonly string[]; children: ReactElement }) {
  return (
    <Tooltip
      describeChild
      title={lines.join('\n')}
      slotProps={{ tooltip: { sx: { whiteSpace: 'pre-line' } } }}
    >
      {children}
    </Tooltip>
  );
}
