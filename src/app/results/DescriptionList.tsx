/*
 * Lays out pairs of name and value as a description list in a grid whose columns depend on the
 * window width.
 */
import { Box } from '@mui/material';
import type { ReactNode } from 'react';

interface DescriptionListProps {
  /**
   * The names also serve as React keys, so they must be unique within one list.
   */
  facts: readonly (readonly [name: string, value: ReactNode])[];
  /** CSS grid columns by breakpoint. */
  columns: Partial<Record<'xs' | 'sm' | 'md', string>>;
}

/** Shows each value below its name. */
export function DescriptionList({ facts, columns }: DescriptionListProps) {
  return (
    <Box
      component="dl"
      sx={{
        display: 'grid',
        gridTemplateColumns: columns,
        gap: 2,
        m: 0,
        '& dt': { typography: 'caption', color: 'text.secondary' },
        '& dd': { m: 0, overflowWrap: 'anywhere' },
      }}
    >
      {facts.map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </Box>
  );
}
