/*
 * Shows rows with checkboxes in a scrolling box, through a virtual list. The selection belongs to
 * the parent: each tick passes a complete new array to `onChange`.
 */
import { Box, Checkbox, FormControlLabel, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { VirtualList } from '../../../core/widgets/lists/VirtualList';

interface ChecklistProps<Row> {
  label: string;
  rows: Row[];
  /**
   * Must be unique and stable, as `chosen` stores these keys.
   */
  rowKey: (row: Row) => string;
  /** Depth of a row in the tree, for its indentation. */
  level?: (row: Row) => number;
  children: (row: Row) => ReactNode;
  chosen: string[];
  onChange: (chosen: string[]) => void;
  emptyText: string;
}

/** List with a checkbox in each row. Rows that a search hides stay selected. */
export function Checklist<Row>(props: ChecklistProps<Row>) {
  const { label, rows, rowKey, level, children, chosen, onChange, emptyText } = props;
  return (
    <Box sx={{ maxHeight: 280, overflowY: 'auto', border: 1, borderColor: 'divider', borderRadius: 1, p: 1 }}>
      {rows.length === 0 && <Typography color="textSecondary">{emptyText}</Typography>}
      <VirtualList label={label} rows={rows} rowKey={rowKey} rowHeight={42}>
        {(row) => {
          // Ticking appends the key, so `chosen` follows the order of ticks and not of rows.
          // Unticking removes just this key, which keeps those of hidden rows. The indentation at
          // level 2 is 2 * 3 - 1 = 5 spacing units.
          const id = rowKey(row);
          return (
            <FormControlLabel
              label={children(row)}
              sx={{ ml: (level?.(row) ?? 0) * 3 - 1, mr: 0, overflowWrap: 'anywhere' }}
              control={
                <Checkbox
                  checked={chosen.includes(id)}
                  onChange={(_event, isChosen) =>
                    onChange(isChosen ? [...chosen, id] : chosen.filter((other) => other !== id))
                  }
                />
              }
            />
          );
        }}
      </VirtualList>
    </Box>
  );
}
