import { ListItemText, MenuItem, TextField } from '@mui/material';
import type { KeyboardEvent } from 'react';
import { ChoiceMark } from '../ChoiceMark';
import { SelectAllSubheader } from './SelectAllSubheader';

export interface FilterOption {
  value: string;
  label: string;
}

interface MultiSelectFilterProps {
  label: string;
  options: FilterOption[];
  value: string[];
  /** The closed field's text; it also speaks when nothing is chosen. */
  summary: string;
  onChange: (value: string[]) => void;
}

/** Any number of choices; none is the same as all. */
export function MultiSelectFilter({ label, options, value, summary, onChange }: MultiSelectFilterProps) {
  return (
    <TextField
      select
      fullWidth
      size="small"
      label={label}
      value={value}
      onChange={(event) => onChange(event.target.value as unknown as string[])}
      slotProps={{
        inputLabel: { shrink: true },
        select: {
          multiple: true,
          displayEmpty: true,
          renderValue: () => summary,
          MenuProps: { onKeyDownCapture: keepTabInMenu },
        },
      }}
    >
      <SelectAllSubheader
        canSelectAll={value.length < options.length}
        canClear={value.length > 0}
        onSelectAll={() => onChange(options.map((option) => option.value))}
        onClear={() => onChange([])}
      />
      {options.map((option) => (
        <MenuItem key={option.value} value={option.value} dense>
          <ChoiceMark isChosen={value.includes(option.value)} />
          <ListItemText primary={option.label} />
        </MenuItem>
      ))}
    </TextField>
  );
}

/** The menu would close on Tab, and nobody could reach the buttons above the options from the keyboard. */
function keepTabInMenu(event: KeyboardEvent) {
  if (event.key === 'Tab') event.stopPropagation();
}
