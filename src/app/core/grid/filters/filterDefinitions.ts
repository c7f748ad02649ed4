/**
 * Definitions of a list's filters. They determine the fields, request parameters, URL, filtering in the browser, the
 * number of active filters, and the summary in reports.
 *
 * A new filter is hidden from users who have a stored choice of visible filters, unless the screen names it in `later`
 * (`visibleFilters.ts`).
 */
import { formatCellValue } from '../../../../text/cells';
import { countText } from '../../../../text/numbers';
import { dateOnlyKey } from '../../../../text/time/dates';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';

export interface FilterOption {
  value: string;
  label: string;
  /** Text that the menu's search looks through, if it isn't the label. */
  searchText?: string;
}

interface BaseFilter<Row> {
  label: string;
  /** Label in reports, if it differs. */
  reportLabel?: string;
  /** Helper text below the field. */
  help?: string;
  labelId?: string;
  testId?: string;
  /** Name of the request parameter, if it isn't the filter's own; null if the filter isn't sent to the server. */
  param?: string | null;
  /** Returns the row's value, for filters that the browser applies to loaded rows. */
  valueIn?: (row: Row) => RowFilterValue;
  /** Returns the label of the row's value, if the options are taken from the rows. */
  labelIn?: (row: Row) => string;
  /** The options are taken from the loaded rows, but the server applies the filter. */
  isLeftToServer?: boolean;
  /** Label of a chosen option that no longer exists. */
  missingText?: string;
  /** Name in the user's stored choice of visible filters, if it isn't the filter's own. */
  keptAs?: string;
}

/** A row's value for a filter; an array if it has several. */
export type RowFilterValue = string | null | undefined | (string | null | undefined)[];

export interface MenuSearch {
  label: string;
  placeholder: string;
  /** Shown if no option matches. */
  emptyText: string;
}

export interface TextFilter<Row = never> extends BaseFilter<Row> {
  type: 'text';
  initial?: string;
}

export interface ChoiceFilter<Row = never> extends BaseFilter<Row> {
  type: 'choice';
  /** The option with an empty value means no restriction. */
  options: FilterOption[];
  initial?: string;
  /** Typing narrows the options. */
  isSearchable?: boolean;
}

export interface MultipleFilter<Row = never> extends BaseFilter<Row> {
  type: 'multiple';
  options: FilterOption[];
  initial?: string[];
  /** Request parameter for rows without a value, sent if the option `WITHOUT_VALUE` is chosen. */
  withoutParam?: string;
  /** Adds a search field to the menu. Menus with many options always have one. */
  search?: MenuSearch;
  /** Text of the closed field. */
  closedText?: (chosen: string[]) => string;
}

/** Filter by a period. Its value holds start and end, in the format of the browser's date fields. */
export interface PeriodFilter<Row = never> extends BaseFilter<Row> {
  type: 'period';
  params: [from: string, to: string];
  /** Adds the time of day. Users choose local times, which are sent in UTC. */
  withTime?: boolean;
  /** Separate labels for start and end, on the screen and in reports. */
  endLabels?: [from: string, to: string];
  /** Whether the drawer shows the fields for start and end, which users can hide separately. */
  ends?: [from: boolean, to: boolean];
  initial?: string[];
}

export type FilterDefinition<Row = never> =
  TextFilter<Row> | ChoiceFilter<Row> | MultipleFilter<Row> | PeriodFilter<Row>;
export type FilterDefinitions<Row = never> = Record<string, FilterDefinition<Row>>;

export type FilterValues<Definitions extends FilterDefinitions = FilterDefinitions> = {
  [Name in keyof Definitions]: ValueOf<Definitions[Name]>;
};
type ValueOf<Definition extends FilterDefinition> = Definition['type'] extends 'text' | 'choice'
  ? string
  : Definition['type'] extends 'multiple' | 'period'
    ? string[]
    : string | string[];

/** Option of a filter for rows that have no value. */
export const WITHOUT_VALUE = '__sem__';

export function initialFilterValues<Definitions extends FilterDefinitions>(
  definitions: Definitions,
): FilterValues<Definitions> {
  const initialOf = (definition: FilterDefinition) => {
    if (definition.type === 'period') return definition.initial ?? ['', ''];
    return definition.initial ?? (definition.type === 'multiple' ? [] : '');
  };
  return Object.fromEntries(
    Object.entries(definitions).map(([name, definition]) => [name, initialOf(definition)]),
  ) as FilterValues<Definitions>;
}

const listChosenValues = (value: string | string[]) =>
  [value].flat().filter((choice) => choice !== WITHOUT_VALUE && choice.trim() !== '');

/** Returns the same text for the same choices in any order. */
const joinSortedChoices = (value: string | string[]) => listChosenValues(value).sort().join();

/**
 * Maximum length of a filter's choice in a URL. Servers reject longer URLs, and a URL may contain that of another page
 * to return to.
 */
const MAX_CHOICE_LENGTH = 4000;

/**
 * Returns the chosen options, or null if they are too long for a URL. If these are all options, returns an empty list
 * instead, which means the same: no restriction.
 */
export function getChoiceIfFitsInUrl(
  definition: FilterDefinition,
  value: string | string[],
): string[] | null {
  const chosen = [value].flat();
  if (definition.type !== 'multiple' || chosen.join().length <= MAX_CHOICE_LENGTH) return chosen;
  const { options } = definition;
  const values = new Set(chosen);
  return options.length > 0 && options.every((option) => values.has(option.value)) ? [] : null;
}

/** Returns the request parameters of the filters. Filters that don't narrow the list are left out. */
export function buildFilterRequestParams(
  definitions: FilterDefinitions,
  values: FilterValues,
): Record<string, string> {
  const params: Record<string, string> = {};
  for (const [name, definition] of Object.entries(definitions)) {
    const { param = name } = definition;
    const value = getChoiceIfFitsInUrl(definition, values[name] ?? '') ?? [];
    if (definition.type === 'period') {
      definition.params.forEach((end, index) => {
        const moment = value[index] ?? '';
        // ignores invalid dates, as users edit URLs by hand
        if (!dateOnlyKey(moment)) return;
        // a period until 20:59 includes that minute
        const time = Date.parse(moment) + (index === 1 ? 59_999 : 0);
        params[end] = definition.withTime ? new Date(time).toISOString() : moment;
      });
      continue;
    }
    if (param === null) continue;
    // sorted, so that the same choice in any order is the same cached request
    const chosen = [...new Set(listChosenValues(value))].sort();
    if (chosen.length > 0) params[param] = chosen.join(',').trim();
    if (definition.type === 'multiple' && definition.withoutParam && value.includes(WITHOUT_VALUE)) {
      params[definition.withoutParam] = 'true';
    }
  }
  return params;
}

/** Counts the filters that differ from their initial value. */
export function countActiveFilters(definitions: FilterDefinitions, values: FilterValues): number {
  const initial = initialFilterValues(definitions);
  let count = 0;
  for (const name of Object.keys(definitions)) {
    const value = values[name] ?? '';
    if (definitions[name]?.type === 'period') {
      count += listChosenValues(value).length;
      continue;
    }
    count +=
      Number(joinSortedChoices(value) !== joinSortedChoices(initial[name] ?? '')) +
      Number(value.includes(WITHOUT_VALUE));
  }
  return count;
}

/** Returns labels and values of the filters for a report. An empty value means that the filter isn't set. */
export function listFiltersForReport(definitions: FilterDefinitions, values: FilterValues): GridPdfFilter[] {
  return Object.entries(definitions).flatMap(([name, definition]) => {
    const value = values[name] ?? '';
    if (definition.type === 'period' && definition.endLabels)
      return listPeriodFiltersForReport(definition.endLabels, value);
    return { label: definition.reportLabel ?? definition.label, value: formatFilterValue(definition, value) };
  });
}

const listPeriodFiltersForReport = (labels: string[], ends: string | string[]): GridPdfFilter[] =>
  labels.map((label, index) => ({
    label,
    value: ends[index] ? formatCellValue(ends[index], 'datetime') : '',
  }));

function formatFilterValue(definition: FilterDefinition, value: string | string[]): string {
  if (definition.type === 'text') return String(value).trim();
  if (definition.type === 'period') return formatPeriod(value);
  const labelOf = (choice: string) => definition.options.find((option) => option.value === choice)?.label;
  if (definition.type === 'choice') return value ? (labelOf(String(value)) ?? String(value)) : '';
  const chosen = value.includes(WITHOUT_VALUE)
    ? [...listChosenValues(value), WITHOUT_VALUE]
    : listChosenValues(value);
  return chosen.map((choice) => labelOf(choice) ?? definition.missingText ?? choice).join(', ');
}

function formatPeriod([from, to]: string | string[]): string {
  if (from && to) return `de ${from} até ${to}`;
  return from ? `a partir de ${from}` : to ? `até ${to}` : '';
}

/** Returns an error if the period ends before it begins. */
export function getPeriodError({ label }: PeriodFilter, [from, to]: string[]): string {
  return from && to && from > to ? `A data inicial de ${label} não pode ser posterior à data final.` : '';
}

/** Returns why the filter can't be sent to the server, or an empty text. */
export function getFilterError(definition: FilterDefinition, value: string | string[]): string {
  if (definition.type === 'period') return getPeriodError(definition, [value].flat());
  if (definition.param === null || getChoiceIfFitsInUrl(definition, value)) return '';
  return `São opções demais em ${definition.label}. Escolha menos ou marque todas.`;
}

export function listFilterErrors(definitions: FilterDefinitions, values: FilterValues): string[] {
  return Object.entries(definitions).flatMap(
    ([name, definition]) => getFilterError(definition, values[name] ?? '') || [],
  );
}

/** Default text of a closed multi-select field. */
export function formatSelectedCount(chosen: string[]): string {
  if (chosen.length === 0) return 'Todos';
  return countText(chosen.length, 'item selecionado', 'itens selecionados');
}
