/*
 * Draws a period as one or two date fields under a shared title. The period is held as a pair of
 * days, in which an empty string means an open end. Each field reports the whole pair, with its
 * own end replaced and the other copied from the current value, and the parent stores it and
 * passes it back. Nothing is kept in state here.
 */
import ClearIcon from '@mui/icons-material/Clear';
import { InputAdornment, Stack, TextField, type TextFieldProps, Typography } from '@mui/material';
import { memo } from 'react';
import { type PeriodFilter, periodError } from '../../../core/grid/filters/filterDefinitions';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { PERIODS } from './executionFilters';

type Period = (typeof PERIODS)[number];

/**
 * `memo` compares these props by identity, so a parent that builds a new `value` array or
 * `onChange` function each time it renders makes this field draw again as well.
 */
interface DateRangeFilterProps {
  name: Period;
  filter: PeriodFilter;
  value: string[];
  onChange: (changed: Partial<Record<Period, string[]>>) => void;
  /** Some people keep only one end of it in their filters. */
  showsFrom: boolean;
  showsTo: boolean;
}

/** As a `FilterField`, drawn again only when something of it has changed. */
export const DateRangeFilter = memo(function DateRangeFilter(props: DateRangeFilterProps) {
  const { name, filter, value, onChange, showsFrom, showsTo } = props;
  const { label } = filter;
  // An empty array stands for a period without limits, and both ends then become empty strings. A
  // hidden end is still read here, so changing the visible one doesn't lose it: with
  // ['2026-01-01', '2026-02-01'], a new start of 2026-01-15 reports ['2026-01-15', '2026-02-01'].
  const [from = '', to = ''] = value;
  const error = periodError(filter, value);
  if (!showsFrom && !showsTo) return null;
  return (
    <div>
      <Typography variant="subtitle2" sx={{ mb: 1.5 }}>
        {label}
      </Typography>
      <Stack direction={{ xs: 'column', sm: 'row' }} spacing={1.5}>
        {showsFrom && (
          <DateFilterField
            label="De"
            name={`${label} — De`}
            value={from}
            error={error !== ''}
            onChange={(day) => onChange({ [name]: [day, to] })}
          />
        )}
        {showsTo && (
          <DateFilterField
            label="Até"
            name={`${label} — Até`}
            value={to}
            error={error !== ''}
            helperText={error}
            onChange={(day) => onChange({ [name]: [from, day] })}
          />
        )}
      </Stack>
    </div>
  );
});

interface DateFilterFieldProps extends Pick<TextFieldProps, 'label' | 'error' | 'helperText'> {
  /** What it is called when it is heard without the title above it. */
  name: string;
  value: string;
  onChange: (day: string) => void;
}

function DateFilterField({ name, value, onChange, ...field }: DateFilterFieldProps) {
  // An empty field gets `false` here, which React draws as nothing, so the button is there only
  // when it has something to clear.
  const clearing = value !== '' && (
    <InputAdornment position="end">
      {/* the focus stays in the field */}
      <ActionButton
        size="small"
        edge="end"
        label={`Limpar ${name}`}
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => onChange('')}
      >
        <ClearIcon fontSize="small" />
      </ActionButton>
    </InputAdornment>
  );
  // The label is kept shrunk because browsers show a date pattern even in an empty date field, and
  // a resting label would lie on top of it.
  return (
    <TextField
      {...field}
      fullWidth
      size="small"
      type="date"
      value={value}
      onChange={({ target }) => onChange(target.value)}
      slotProps={{
        inputLabel: { shrink: true },
        htmlInput: { 'aria-label': name },
        input: { endAdornment: clearing },
      }}
    />
  );
}
