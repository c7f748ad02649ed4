/** Applies filters in the browser to loaded rows, and finds the options that would still match rows. */
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import {
  type FilterDefinition,
  type FilterDefinitions,
  type FilterOption,
  type FilterValues,
  type RowFilterValue,
  WITHOUT_VALUE,
} from '../filters/filterDefinitions';

export interface FilteredRows<Row> {
  /** Rows that match all filters, in their original order. */
  rows: Row[];
  /** Whether any row that matches the other filters has this value. If not, the option is hidden. */
  isStillOffered: (name: string, value: string) => boolean;
}

interface AppliedFilter<Row> {
  name: string;
  valueIn: (row: Row) => RowFilterValue;
  /** Chosen values. If empty, the filter doesn't restrict. */
  chosen: Set<string>;
  /** Values of all rows that match the other filters. */
  offered: Set<string>;
}

/** Returns rows that match at least one chosen value of every filter. Filters without `valueIn` are ignored. */
export function filterRows<Row>(
  rows: Row[],
  definitions: FilterDefinitions<Row>,
  values: FilterValues,
  isFound: (row: Row) => boolean = () => true,
): FilteredRows<Row> {
  const filters = Object.entries(definitions).flatMap(
    ([name, { valueIn, isLeftToServer }]): AppliedFilter<Row>[] => {
      const chosen = isLeftToServer ? [] : [values[name] ?? []].flat().filter(Boolean);
      return valueIn ? [{ name, valueIn, chosen: new Set(chosen), offered: new Set() }] : [];
    },
  );
  const found: Row[] = [];
  for (const row of rows) {
    if (!isFound(row)) continue;
    const refusing = filters.filter((filter) => !passesFilter(filter, row));
    if (refusing.length > 1) continue;
    if (refusing.length === 0) found.push(row);
    for (const { valueIn, offered } of refusing.length === 0 ? filters : refusing)
      addFilterValuesOfRow(offered, valueIn(row));
  }
  const offeredBy = new Map(filters.map(({ name, offered }) => [name, offered]));
  return { rows: found, isStillOffered: (name, value) => offeredBy.get(name)?.has(value) ?? true };
}

// Performance: the functions below run for thousands of rows on every change, so they only create an array for rows
// with several values.

function passesFilter<Row>({ chosen, valueIn }: AppliedFilter<Row>, row: Row): boolean {
  if (chosen.size === 0) return true;
  const held = valueIn(row);
  return Array.isArray(held)
    ? listNonEmptyValues(held).some((value) => chosen.has(value))
    : chosen.has(held || WITHOUT_VALUE);
}

function addFilterValuesOfRow(offered: Set<string>, held: RowFilterValue): void {
  if (Array.isArray(held)) for (const value of listNonEmptyValues(held)) offered.add(value);
  else offered.add(held || WITHOUT_VALUE);
}

function listNonEmptyValues(held: (string | null | undefined)[]): string[] {
  const values = held.flatMap((value) => value || []);
  return values.length > 0 ? values : [WITHOUT_VALUE];
}

/** Adds options to multi-select filters that have none: all values found in the rows. */
export function withFilterOptionsFromRows<Definitions extends FilterDefinitions<Row>, Row>(
  definitions: Definitions,
  rows: Row[],
): Definitions {
  const offered = Object.entries(definitions).map(([name, filter]) => {
    const isOpen = filter.type === 'multiple' && filter.options.length === 0;
    return [name, isOpen ? { ...filter, options: listFilterOptionsFromRows(rows, filter) } : filter];
  });
  return Object.fromEntries(offered) as Definitions;
}

/** Returns all values found in the rows as options, sorted by label. */
export function listFilterOptionsFromRows<Row>(
  rows: Row[],
  { valueIn, labelIn }: FilterDefinition<Row>,
): FilterOption[] {
  const labels = new Map<string, string>();
  for (const row of rows) {
    for (const value of [valueIn?.(row)].flat()) {
      if (value && !labels.has(value)) labels.set(value, labelIn?.(row) ?? value);
    }
  }
  return Array.from(labels, ([value, label]) => ({ value, label })).sort((a, b) =>
    ROUTINE_TEXT_COLLATOR.compare(a.label, b.label),
  );
}
