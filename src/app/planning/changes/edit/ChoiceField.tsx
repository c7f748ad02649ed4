import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import type { FieldOption } from '../../../core/widgets/forms/described/formFields';
import { SearchableSelect } from '../../../core/widgets/forms/fields/SearchableSelect';

interface ChoiceFieldProps {
  name: string;
  label: string;
  query: UseQueryResult<FieldOption[]>;
  value: string;
  /** The option that is stored in the execution. */
  current: FieldOption;
  disabled: boolean;
  error?: string;
  /** Shown below the field while its options load. */
  loadingText?: string;
  onChange: (value: string) => void;
}

/**
 * Select field that still shows the chosen option if it is no longer offered, so that the planner sees what to change.
 */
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
      clearsWhenLeft
      {...field}
      options={options}
      onChange={choose}
      loading={query.isLoading}
      helperText={query.isLoading && loadingText}
    />
  );
}
