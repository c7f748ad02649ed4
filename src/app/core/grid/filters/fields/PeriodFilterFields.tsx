/*
 * Renders a period filter as up to two date fields and reports each edit as a complete pair of
 * start and end. It keeps no state of its own: the dates come from the caller, the error is worked
 * out again on each render, and each field's handler joins its new date with the other end as it
 * stands. The button that empties a field goes through that same handler.
 */
import ClearIcon from '@mui/icons-material/Clear';
import { InputAdornment, Stack, type TextFieldProps, Typography } from '@mui/material';
import { ActionButton } from '../../../widgets/ActionButton';
import { DateField } from '../../../widgets/forms/fields/DateField';
import { getPeriodError, type PeriodFilter } from '../filterDefinitions';

interface PeriodFilterFieldsProps {
  filter: PeriodFilter;
  value: string[];
  onChange: (value: string[]) => void;
}

export function PeriodFilterFields({ filter, value, onChange }: PeriodFilterFieldsProps) {
  // Without `ends`, both fields show. A hidden end keeps its date, which is still passed on when
  // the other one changes.
  const { label, withTime, endLabels, ends: [showsFrom, showsTo] = [true, true] } = filter;
  // Missing entries become empty texts, so editing the start of an empty list to 2025-02-01
  // reports that date and an empty end.
  const [from = '', to = ''] = value;
  const error = getPeriodError(filter, value);
  // Both fields are marked, as either date may be the one to correct; the message itself goes to
  // the end field.
  const common = { withTime, error: error !== '' };
  return (
    <div>
      {!endLabels && (
        <Typography variant="subtitle2" sx={{ mb: 1.5 }}>
          {label}
        </Typography>
      )}
      <Stack direction={{ xs: 'column', sm: withTime ? 'column' : 'row' }} spacing={endLabels ? 2 : 1.5}>
        {showsFrom && (
          <ClearableDateField
            {...common}
            label={endLabels?.[0] ?? 'De'}
            name={endLabels?.[0] ?? `${label} — De`}
            value={from}
            onChange={(changed) => onChange([changed, to])}
          />
        )}
        {showsTo && (
          <ClearableDateField
            {...common}
            label={endLabels?.[1] ?? 'Até'}
            name={endLabels?.[1] ?? `${label} — Até`}
            value={to}
            helperText={error}
            onChange={(changed) => onChange([from, changed])}
          />
        )}
      </Stack>
    </div>
  );
}

interface ClearableDateFieldProps extends Pick<TextFieldProps, 'label' | 'error' | 'helperText'> {
  withTime?: boolean;
  /** Accessible name, as screen readers don't connect the field with the title above. */
  name: string;
  value: string;
  onChange: (value: string) => void;
}

function ClearableDateField({ name, ...field }: ClearableDateFieldProps) {
  // Read from `field` rather than taken out of it, because `DateField` needs both as well.
  const { value, onChange } = field;
  const clearing = value !== '' && (
    <InputAdornment position="end">
      {/* `preventDefault` on mouse down keeps the focus in the field */}
      <ActionButton
        size="small"
        edge="end"
        // the Tab key leads from one date to the next; on the keyboard, Delete empties the field
        tabIndex={-1}
        label={`Limpar ${name}`}
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => onChange('')}
      >
        <ClearIcon fontSize="small" />
      </ActionButton>
    </InputAdornment>
  );
  return (
    <DateField {...field} fullWidth size="small" htmlInput={{ 'aria-label': name }} endButton={clearing} />
  );
}
