import { FormControlLabel, FormHelperText, Switch } from '@mui/material';
import { useId } from 'react';

interface SwitchWithHelpProps {
  label: string;
  value: boolean;
  disabled?: boolean;
  /** What turning it on does. */
  caption?: string;
  onChange: (isOn: boolean) => void;
}

export function SwitchWithHelp({ label, value, disabled, caption, onChange }: SwitchWithHelpProps) {
  const captionId = useId();
  return (
    <div>
      <FormControlLabel
        label={label}
        disabled={disabled}
        // as high as the switch, and further from the caption when it takes two lines
        slotProps={{ typography: { sx: { py: 0.75 } } }}
        control={
          <Switch
            checked={value}
            onChange={(_event, isOn) => onChange(isOn)}
            slotProps={{ input: { 'aria-describedby': caption && captionId } }}
          />
        }
      />
      {caption && (
        // in line with the label
        <FormHelperText id={captionId} sx={{ mt: -0.5, ml: '47px' }}>
          {caption}
        </FormHelperText>
      )}
    </div>
  );
}
