/** What the menus of the filters offer: the values that the other filters leave. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { FilterDefinitions } from '../../../core/grid/filters/filterDefinitions';
import { type FilteredRows, listOptionsInRows } from '../../../core/grid/lists/filterRows';
import type { ExecutionFilters, ExecutionFilterValues, OfferedOptions } from './plannerFilters';

/** All that a response offers to choose from. Sorting thousands of names takes time, so it is done once for each. */
export function presentOptions(definitions: ExecutionFilters, rows: ExecutionSummary[]): OfferedOptions {
  const filters: FilterDefinitions<ExecutionSummary> = definitions;
  return Object.fromEntries(
    Object.entries(filters).flatMap(([name, filter]) =>
      filter.labelIn ? [[name, listOptionsInRows(rows, filter)]] : [],
    ),
  );
}

/**
 * What the menus show now. A choice stays in its menu, or nobody could take it back; `earlierRows` may still know the
 * name of a person whom the present ones don't hold.
 */
export function leftOptions(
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
      // whoever has carried something out can be looked for whatever else is chosen
      const isOffered = (value: string) => name === 'executor' || isStillOffered(name, value);
      const left = options.filter(({ value }) => isOffered(value) || chosen.includes(value));
      const { type, valueIn, labelIn, missingText = '' } = filters[name] ?? {};
      const [person = ''] = chosen;
      if (type !== 'choice' || !person || left.some(({ value }) => value === person)) return [name, left];
      const known = earlierRows().find((row) => valueIn?.(row) === person);
      return [name, [...left, { value: person, label: (known && labelIn?.(known)) ?? missingText }]];
    }),
  );
}
