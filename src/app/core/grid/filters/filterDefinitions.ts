/**
 * Each filter of a list is described once. What the drawer draws, what the server is asked, what the badge
 * counts and what a report says of it all follow from that description.
 */
import type { GridPdfFilter } from '../pdf/gridPdfLayout';

export interface FilterOption {
  value: string;
  label: string;
  /** What a search in the menu looks through, when that is more than the label. */
  searchText?: string;
}

interface Described {
  label: string;
  /** What reports call it, where that differs. */
  reportLabel?: string;
  /** A line below the field. */
  help?: string;
  /** The id of its label, where others look for it. */
  labelId?: string;
  /** The parameter of the request, when it isn't called like the filter. */
  param?: string;
}

export interface MenuSearch {
  label: string;
  placeholder: string;
  /** Stands in for the options when none matches. */
  emptyText: string;
}

export interface TextFilter extends Described {
  type: 'text';
  initial?: string;
}

export interface ChoiceFilter extends Described {
  type: 'choice';
  /** The one with the empty value stands for no restriction. */
  options: FilterOption[];
  initial?: string;
  /** Typing narrows the options. */
  isSearchable?: boolean;
}

export interface MultipleFilter extends Described {
  type: 'multiple';
  options: FilterOption[];
  initial?: string[];
  /** The parameter that asks for rows with none of it, when the options hold an entry `WITHOUT`. */
  withoutParam?: string;
  /** A long list gets a field that narrows its menu. */
  search?: MenuSearch;
  /** What the closed field says. */
  closedText?: (chosen: string[]) => string;
  /** What a report says of a choice that has gone from the options. */
  missingText?: string;
}

/** Its value holds both ends, as the browser's date fields write them. */
export interface PeriodFilter extends Described {
  type: 'period';
  params: [from: string, to: string];
  withTime?: boolean;
  initial?: string[];
}

export type FilterDefinition = TextFilter | ChoiceFilter | MultipleFilter | PeriodFilter;
export type FilterDefinitions = Record<string, FilterDefinition>;

export type FilterValues<Definitions extends FilterDefinitions = FilterDefinitions> = {
  [Name in keyof Definitions]: ValueOf<Definitions[Name]>;
};
type ValueOf<Definition extends FilterDefinition> = Definition['type'] extends 'text' | 'choice'
  ? string
  : Definition['type'] extends 'multiple' | 'period'
    ? string[]
    : string | string[];

/** Among the options of a filter, the one for the rows that have none of it. */
export const WITHOUT = '__sem__';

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

const chosenOf = (value: string | string[]) =>
  [value].flat().filter((choice) => choice !== WITHOUT && choice.trim() !== '');

/** The same for the same choices in any order. */
const choiceKey = (value: string | string[]) => chosenOf(value).sort().join();

/** The parameters that the filters add to a request; what doesn't narrow the list is not sent. */
export function filterParams(definitions: FilterDefinitions, values: FilterValues): Record<string, string> {
  const params: Record<string, string> = {};
  for (const [name, definition] of Object.entries(definitions)) {
    const value = values[name] ?? '';
    if (definition.type === 'period') {
      definition.params.forEach((param, end) => {
        if (value[end]) params[param] = value[end];
      });
      continue;
    }
    const chosen = chosenOf(value);
    if (chosen.length > 0) params[definition.param ?? name] = chosen.join(',').trim();
    if (definition.type === 'multiple' && definition.withoutParam && value.includes(WITHOUT)) {
      params[definition.withoutParam] = 'true';
    }
  }
  return params;
}

/** How many filters differ from what the list opens with. */
export function activeFilterCount(definitions: FilterDefinitions, values: FilterValues): number {
  const initial = initialFilterValues(definitions);
  let count = 0;
  for (const name of Object.keys(definitions)) {
    const value = values[name] ?? '';
    if (definitions[name]?.type === 'period') {
      count += chosenOf(value).length;
      continue;
    }
    count += Number(choiceKey(value) !== choiceKey(initial[name] ?? '')) + Number(value.includes(WITHOUT));
  }
  return count;
}

/** What a report tells of the filters; an empty value is one that doesn't narrow the list. */
export function filterSummary(definitions: FilterDefinitions, values: FilterValues): GridPdfFilter[] {
  return Object.entries(definitions).map(([name, definition]) => ({
    label: definition.reportLabel ?? definition.label,
    value: filterText(definition, values[name] ?? ''),
  }));
}

function filterText(definition: FilterDefinition, value: string | string[]): string {
  if (definition.type === 'text') return String(value).trim();
  if (definition.type === 'period') return periodText(value);
  const labelOf = (choice: string) => definition.options.find((option) => option.value === choice)?.label;
  if (definition.type === 'choice') return value ? (labelOf(String(value)) ?? String(value)) : '';
  const chosen = value.includes(WITHOUT) ? [...chosenOf(value), WITHOUT] : chosenOf(value);
  return chosen.map((choice) => labelOf(choice) ?? definition.missingText ?? choice).join(', ');
}

function periodText([from, to]: string | string[]): string {
  if (from && to) return `de ${from} até ${to}`;
  return from ? `a partir de ${from}` : to ? `até ${to}` : '';
}

/** Says so when the period ends before it begins. */
export function periodError({ label }: PeriodFilter, [from, to]: string[]): string {
  return from && to && from > to ? `A data inicial de ${label} não pode ser posterior à data final.` : '';
}

/** The closed text of most filters. */
export function selectedItemsText(chosen: string[]): string {
  if (chosen.length === 0) return 'Todos';
  return chosen.length === 1 ? '1 item selecionado' : `${chosen.length} itens selecionados`;
}
