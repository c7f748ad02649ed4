/*
 * Renders a small dropdown from a map of values to labels, typed so that value, labels and
 * callback agree on the same choices. It also supplies the labels for the scope dropdown, which
 * both header layouts use.
 */
import { MenuItem, TextField, type TextFieldProps } from '@mui/material';
import type { RoutineScope } from '../../../../form/executionLists/routineParameters';

interface SelectFieldProps<Choice extends string> extends Pick<TextFieldProps, 'sx'> {
  label: string;
  /**
   * The entries are the options, in the order of the object's keys. A choice without an entry
   * isn't offered, so `value` should have one.
   */
  labels: Partial<Record<Choice, string>>;
  value: Choice;
  onChange: (choice: Choice) => void;
  testId: string;
}

/**
 * The cast of the chosen value holds because the menu items are made from the keys of `labels`.
 */
export function SelectField<Choice extends string>(props: SelectFieldProps<Choice>) {
  const { label, labels, value, onChange, testId, sx } = props;
  return (
    <TextField
      select
      size="small"
      label={label}
      value={value}
      data-testid={testId}
      onChange={({ target }) => onChange(target.value as Choice)}
      sx={sx}
    >
      {Object.entries(labels).map(([choice, text]) => (
        <MenuItem key={choice} value={choice}>
          {String(text)}
        </MenuItem>
      ))}
    </TextField>
  );
}

/** Labels for the scopes that the user may see: their own executions and perhaps the team's. */
export const getScopeLabels = (allowed: RoutineScope[]): Partial<Record<RoutineScope, string>> => ({
  PROPRIAS: 'Minhas atividades',
  ...(allowed.includes('EQUIPE') && { EQUIPE: 'Minha equipe' }),
});
