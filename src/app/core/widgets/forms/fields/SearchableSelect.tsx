import {
  Autocomplete,
  CircularProgress,
  createFilterOptions,
  TextField,
  type TextFieldProps,
} from '@mui/material';
import type { FieldOption } from '../described/formFields';

interface SearchableSelectProps
  extends Pick<TextFieldProps, 'size' | 'required' | 'helperText' | 'autoFocus'> {
  /** Within a form that leads people to what must be corrected. */
  name?: string;
  label: string;
  options: FieldOption[];
  /** Empty when nothing is chosen. */
  value: string | undefined;
  onChange: (value: string) => void;
  /** What must be corrected, in place of the help; or only that it must. */
  error?: string | boolean;
  /** What the field says while nothing is chosen. */
  placeholder?: string;
  /** What the list says when it has nothing to offer. */
  emptyText?: string;
  disabled?: boolean;
  /** The options are on their way. */
  loading?: boolean;
}

/** Thousands would take a second to draw; whoever looks for one of more types its name. */
const findOptions = createFilterOptions<FieldOption>({ limit: 200, trim: true });

/** One choice out of a list that is too long to look through: typing narrows it. */
export function SearchableSelect(props: SearchableSelectProps) {
  const { name, options, value, onChange, emptyText = 'Nenhuma opção encontrada', ...rest } = props;
  const { disabled, loading, error, helperText, ...field } = rest;
  return (
    <Autocomplete
      fullWidth
      data-form-field={name}
      disabled={disabled}
      loading={loading}
      loadingText="Carregando..."
      popupIcon={loading ? <CircularProgress size={20} /> : undefined}
      options={options}
      filterOptions={findOptions}
      value={options.find((option) => option.value === value) ?? null}
      isOptionEqualToValue={(option, chosen) => option.value === chosen.value}
      // names may repeat, ids don't
      getOptionKey={(option) => option.value}
      onChange={(_event, chosen) => onChange(chosen?.value ?? '')}
      noOptionsText={emptyText}
      renderInput={({ slotProps, ...input }) => (
        <TextField
          {...input}
          {...field}
          error={Boolean(error)}
          helperText={typeof error === 'string' && error ? error : helperText}
          // the label makes room for what the field says
          slotProps={
            field.placeholder
              ? { ...slotProps, inputLabel: { ...slotProps.inputLabel, shrink: true } }
              : slotProps
          }
        />
      )}
    />
  );
}
