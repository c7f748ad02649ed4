/** Filters that are applied here, to rows that the server has sent, and what is left for their menus to offer. */
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import {
  type FilterDefinition,
  type FilterDefinitions,
  type FilterOption,
  type FilterValues,
  type HeldValue,
  WITHOUT,
} from '../filters/filterDefinitions';

export interface NarrowedRows<Row> {
  /** Those that pass, in their order. */
  rows: Row[];
  /** Whether the other filters leave rows with this value: only then is it worth a place in the menu. */
  isStillOffered: (name: string, value: string) => boolean;
}

interface AppliedFilter<Row> {
  name: string;
  valueIn: (row: Row) => HeldValue;
  /** None is the same as all. */
  chosen: Set<string>;
  /** The values of all rows that the other filters let through. */
  offered: Set<string>;
}

/** The choices of one filter add up, different filters narrow. Filters that don't say what a row holds are left out. */
export function narrowRows<Row>(
  rows: Row[],
  definitions: FilterDefinitions<Row>,
  values: FilterValues,
  isFound: (row: Row) => boolean = () => true,
): NarrowedRows<Row> {
  const filters = Object.entries(definitions).flatMap(
    ([name, { valueIn, isLeftToServer }]): AppliedFilter<Row>[] => {
      const chosen = isLeftToServer ? [] : [values[name] ?? []].flat().filter(Boolean);
      return valueIn ? [{ name, valueIn, chosen: new Set(chosen), offered: new Set() }] : [];
    },
  );
  const found: Row[] = [];
  for (const row of rows) {
    if (!isFound(row)) continue;
    const refusing = filters.filter((filter) => !passes(filter, row));
    if (refusing.length > 1) continue;
    if (refusing.length === 0) found.push(row);
    for (const { valueIn, offered } of refusing.length === 0 ? filters : refusing)
      offer(offered, valueIn(row));
  }
  const offeredBy = new Map(filters.map(({ name, offered }) => [name, offered]));
  return { rows: found, isStillOffered: (name, value) => offeredBy.get(name)?.has(value) ?? true };
}

// Thousands of rows go through these two at each tap: only rows that hold several values cost a list.

function passes<Row>({ chosen, valueIn }: AppliedFilter<Row>, row: Row): boolean {
  if (chosen.size === 0) return true;
  const held = valueIn(row);
  return Array.isArray(held) ? filled(held).some((value) => chosen.has(value)) : chosen.has(held || WITHOUT);
}

function offer(offered: Set<string>, held: HeldValue): void {
  if (Array.isArray(held)) for (const value of filled(held)) offered.add(value);
  else offered.add(held || WITHOUT);
}

function filled(held: (string | null | undefined)[]): string[] {
  const values = held.flatMap((value) => value || []);
  return values.length > 0 ? values : [WITHOUT];
}

/** The filters as a drawer shows them: those that bring no options of their own offer what the rows hold. */
export function offeredIn<Definitions extends FilterDefinitions<Row>, Row>(
  definitions: Definitions,
  rows: Row[],
): Definitions {
  const offered = Object.entries(definitions).map(([name, filter]) => {
    const isOpen = filter.type === 'multiple' && filter.options.length === 0;
    return [name, isOpen ? { ...filter, options: optionsIn(rows, filter) } : filter];
  });
  return Object.fromEntries(offered) as Definitions;
}

/** All that the rows have to choose from. */
export function optionsIn<Row>(rows: Row[], { valueIn, labelIn }: FilterDefinition<Row>): FilterOption[] {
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
