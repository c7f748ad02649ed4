import { useDeferredValue } from 'react';
import { FilterDrawer } from '../../../core/grid/filters/FilterDrawer';
import type { FilterDefinitions } from '../../../core/grid/filters/filterDefinitions';
import type { PlanningRights } from '../../planningRights';
import type { PlanningWords } from '../../planningWords';
import { DateRangeFilter } from './DateRangeFilter';
import { type ExecutionFilters, PERIODS } from './executionFilters';
import { NumberField } from './NumberField';
import { menuFilters, useFilterFields } from './shownFilters';
import type { ExecutionFiltering } from './useExecutionFilters';

interface ExecutionFilterDrawerProps {
  filters: ExecutionFiltering;
  /** With all that there is to choose from. */
  definitions: ExecutionFilters;
  words: PlanningWords;
  rights: PlanningRights;
}

export function ExecutionFilterDrawer(props: ExecutionFilterDrawerProps) {
  const { filters, words, rights } = props;
  // what is left to choose from may follow the rows
  const definitions = useDeferredValue(props.definitions);
  const { values, change, reset, activeCount } = filters;
  const fields = useFilterFields();
  const shown: FilterDefinitions = menuFilters(definitions, fields, values, rights);
  return (
    <FilterDrawer
      filters={{ definitions: shown, values, change, reset, activeCount }}
      description={`Refine por ID, status, escopo, ${words.Target}, ${words.Form} e períodos.`}
      after={PERIODS.map((name) => (
        <DateRangeFilter
          key={name}
          name={name}
          filter={definitions[name]}
          value={values[name]}
          onChange={change}
          showsFrom={fields.includes(`${name}_de`)}
          showsTo={fields.includes(`${name}_ate`)}
        />
      ))}
    >
      {fields.includes('numero_execucao') && <NumberField filters={filters} />}
    </FilterDrawer>
  );
}
