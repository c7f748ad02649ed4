/*
 * Shows a grid of controlled checkboxes: it keeps no state, so a click changes a box only once the
 * parent passes new entries.
 */
import { Box, Checkbox, FormControlLabel } from '@mui/material';

interface CheckboxGridProps {
  /**
   * `isFixed` disables a checkbox, which still shows whether it is chosen.
   */
  entries: { key: string; label: string; isChosen: boolean; isFixed?: boolean }[];
  onChange: (key: string, isChosen: boolean) => void;
}

/** Checkboxes in as many columns as fit. */
export function CheckboxGrid({ entries, onChange }: CheckboxGridProps) {
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fill, minmax(240px, 1fr))' }}>
      {entries.map(({ key, label, isChosen, isFixed }) => (
        <FormControlLabel
          key={key}
          label={label}
          disabled={isFixed}
          control={<Checkbox checked={isChosen} onChange={(_event, isOn) => onChange(key, isOn)} />}
        />
      ))}
    </Box>
  );
}
