import { FormControlLabel, FormHelperText, Switch } from '@mui/material';
import { useId } from 'react';

interface SwitchWithHelpProps {
  label: string;
  value: boolean;
  disabled?: boolean;
  /** Explains what the switch does when it is on. */
  caption?: string;
  /** Error message, in place of the caption. */
  error?: string;
  onChange: (isOn: boolean) => void;
}

export function SwitchWithHelp(props: SwitchWithHelpProps) {
  const { label, value, disabled, error, caption, onChange } = props;
  const help = error || caption;
  const helpId = useId();
  return (
    <div>
      <FormControlLabel
        label={label}
        disabled={disabled}
        // aligns the label with the switch, and separates it from the caption if it has two lines
        slotProps={{ typography: { sx: { py: 0.75 } } }}
        control={
          <Switch
            checked={value}
            onChange={(_event, isOn) => onChange(isOn)}
            slotProps={{ input: { 'aria-describedby': help && helpId } }}
          />
        }
      />
      {help && (
        // aligned with the label
        <FormHelperText id={helpId} error={Boolean(error)} sx={{ mt: -0.5, ml: '47px' }}>
          {help}
        </FormHelperText>
      )}
    </div>
  );
}
