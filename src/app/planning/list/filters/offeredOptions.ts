/** Options in the filter menus: only values that still find executions with the other filters. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { FilterDefinitions } from '../../../core/grid/filters/filterDefinitions';
import { type FilteredRows, listFilterOptionsFromRows } from '../../../core/grid/lists/filterRows';
import type { ExecutionFilters, ExecutionFilterValues, OfferedOptions } from './executionFilters';

/** Collects all options from a response. Memoised by the caller, as sorting thousands of names is slow. */
export function collectFilterOptions(
  definitions: ExecutionFilters,
  rows: ExecutionSummary[],
): OfferedOptions {
  const filters: FilterDefinitions<ExecutionSummary> = definitions;
  return Object.fromEntries(
    Object.entries(filters).flatMap(([name, filter]) =>
      filter.labelIn ? [[name, listFilterOptionsFromRows(rows, filter)]] : [],
    ),
  );
}

/**
 * Returns the options to show. Chosen ones stay, so that they can be deselected. If a chosen person is missing in the
 * current rows, `earlierRows` may provide the name.
 */
export function getVisibleFilterOptions(
  definitions: ExecutionFilters,
  present: OfferedOptions,
  isStillOffered: FilteredRows<ExecutionSummary>['isStillOffered'],
  values: ExecutionFilterValues,
  earlierRows: () => ExecutionSummary[],
): OfferedOptions {
  const filters: FilterDefinitions<ExecutionSummary> = definitions;
  const all: OfferedOptions = { status: definitions.status.options, ...present };
  const chosenOf = (name: string) => [(values as Record<string, string | string[]>)[name] ?? []].flat();
  return Object.fromEntries(
    Object.entries(all).map(([name, options = []]) => {
      const chosen = chosenOf(name);
      // executors are always offered, whatever the other filters are
      const isOffered = (value: string) => name === 'executor' || isStillOffered(name, value);
      const visible = options.filter(({ value }) => isOffered(value) || chosen.includes(value));
      const { type, valueIn, labelIn, missingText = '' } = filters[name] ?? {};
      const [person = ''] = chosen;
      if (type !== 'choice' || !person || visible.some(({ value }) => value === person))
        return [name, visible];
      const known = earlierRows().find((row) => valueIn?.(row) === person);
      return [name, [...visible, { value: person, label: (known && labelIn?.(known)) ?? missingText }]];
    }),
  );
}
