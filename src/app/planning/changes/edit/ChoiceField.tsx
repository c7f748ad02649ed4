import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import type { FieldOption } from '../../../core/widgets/forms/described/formFields';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';

interface ChoiceFieldProps {
  name: string;
  label: string;
  query: UseQueryResult<FieldOption[]>;
  value: string;
  /** What the execution has now. */
  current: FieldOption;
  disabled: boolean;
  error?: string;
  /** What the field says while its options are on their way. */
  loadingText?: string;
  onChange: (value: string) => void;
}

/** What is chosen stays in sight, also when it is no longer offered: people must see what doesn't fit. */
export function ChoiceField(props: ChoiceFieldProps) {
  const { query, current, loadingText, onChange, ...field } = props;
  const [chosen, setChosen] = useState(current);
  const offered = query.data ?? [];
  const isOffered = offered.some((option) => option.value === chosen.value);
  const options = isOffered ? offered : [chosen, ...offered];

  function choose(next: string) {
    setChosen(options.find((option) => option.value === next) ?? chosen);
    onChange(next);
  }

  return (
    <SearchableSelect
      required
      {...field}
      options={options}
      onChange={choose}
      loading={query.isFetching}
      helperText={query.isLoading && loadingText}
    />
  );
}
