/*
 * Renders two radio buttons under a legend, for a mode that the caller stores and receives back
 * through onChange.
 */
import { FormControl, FormControlLabel, FormLabel, Radio, RadioGroup } from '@mui/material';
import type { TargetImportMode } from '../../../client/records/targetImport';

interface ImportModeChoiceProps {
  legend: string;
  labels: Record<TargetImportMode, string>;
  value: TargetImportMode;
  onChange: (mode: TargetImportMode) => void;
}

/** Selects whether the import adds to a target's values or replaces them. */
export function ImportModeChoice({ legend, labels, value, onChange }: ImportModeChoiceProps) {
  // The cast to TargetImportMode holds because the radios' values are exactly ADICIONAR and
  // REDEFINIR. A radio with another value would pass the compiler unnoticed.
  return (
    <FormControl component="fieldset" sx={{ flex: 1 }}>
      <FormLabel component="legend">{legend}</FormLabel>
      <RadioGroup value={value} onChange={(_event, mode) => onChange(mode as TargetImportMode)}>
        <FormControlLabel value="ADICIONAR" control={<Radio size="small" />} label={labels.ADICIONAR} />
        <FormControlLabel value="REDEFINIR" control={<Radio size="small" />} label={labels.REDEFINIR} />
      </RadioGroup>
    </FormControl>
  );
}
