/**
 * Each filter of a list is described once. What the drawer draws, what the server is asked, which rows pass here, what
 * stands in the address, what the badge counts and what a report says of it all follow from that description.
 */
import { formatCellValue } from '../../../../text/cells';
import { countText } from '../../../../text/numbers';
import { dateOnlyKey } from '../../../../text/time/dates';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';

export interface FilterOption {
  value: string;
  label: string;
  /** What a search in the menu looks through, when that is more than the label. */
  searchText?: string;
}

interface Described<Row> {
  label: string;
  /** What reports call it, where that differs. */
  reportLabel?: string;
  /** A line below the field. */
  help?: string;
  /** The id of its label, where others look for it. */
  labelId?: string;
  /** The same, of the field itself. */
  testId?: string;
  /** The parameter of the request, when it isn't called like the filter; null where the server isn't asked. */
  param?: string | null;
  /** What a row holds of it: the filter is applied here, to rows that the server has sent. */
  valueIn?: (row: Row) => HeldValue;
  /** The label of that value, for a filter that offers what the rows hold. */
  labelIn?: (row: Row) => string;
  /** It is only offered by what the rows hold; which ones it finds is the server's affair. */
  isLeftToServer?: boolean;
  /** What is said of a choice that has gone from the options. */
  missingText?: string;
  /** Its name in people's stored choice of filters, where that isn't the filter's own. */
  keptAs?: string;
}

/** Several where a row can hold more than one. */
export type HeldValue = string | null | undefined | (string | null | undefined)[];

export interface MenuSearch {
  label: string;
  placeholder: string;
  /** Stands in for the options when none matches. */
  emptyText: string;
}

export interface TextFilter<Row = never> extends Described<Row> {
  type: 'text';
  initial?: string;
}

export interface ChoiceFilter<Row = never> extends Described<Row> {
  type: 'choice';
  /** The one with the empty value stands for no restriction. */
  options: FilterOption[];
  initial?: string;
  /** Typing narrows the options. */
  isSearchable?: boolean;
}

export interface MultipleFilter<Row = never> extends Described<Row> {
  type: 'multiple';
  options: FilterOption[];
  initial?: string[];
  /** The parameter that asks for rows with none of it, when the options hold an entry `WITHOUT`. */
  withoutParam?: string;
  /** A long list gets a field that narrows its menu. */
  search?: MenuSearch;
  /** What the closed field says. */
  closedText?: (chosen: string[]) => string;
}

/** Its value holds both ends, as the browser's date fields write them. */
export interface PeriodFilter<Row = never> extends Described<Row> {
  type: 'period';
  params: [from: string, to: string];
  /** People choose by their own clock; the server is asked for instants. */
  withTime?: boolean;
  /** Names each end by itself, on the screen and in reports. */
  endLabels?: [from: string, to: string];
  /** Which ends the drawer shows: people can keep only one of them there. */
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

/** The option of a filter that stands for rows without any value. */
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

/** Servers refuse longer addresses, and a page's own may stand in that of another one as the way back. */
const LONGEST_CHOICE = 4000;

/**
 * What an address is given of a choice. Hundreds of values don't fit into it; when these are all that there is to
 * choose from they needn't, as they don't narrow the list. Null when it can't hold the choice.
 */
export function fittingChoice(definition: FilterDefinition, value: string | string[]): string[] | null {
  const chosen = [value].flat();
  if (definition.type !== 'multiple' || chosen.join().length <= LONGEST_CHOICE) return chosen;
  const { options } = definition;
  const values = new Set(chosen);
  return options.length > 0 && options.every((option) => values.has(option.value)) ? [] : null;
}

/** The parameters that the filters add to a request; what doesn't narrow the list is not sent. */
export function filterParams(definitions: FilterDefinitions, values: FilterValues): Record<string, string> {
  const params: Record<string, string> = {};
  for (const [name, definition] of Object.entries(definitions)) {
    const { param = name } = definition;
    const value = fittingChoice(definition, values[name] ?? '') ?? [];
    if (definition.type === 'period') {
      definition.params.forEach((end, index) => {
        const moment = value[index] ?? '';
        // people type addresses, too
        if (dateOnlyKey(moment)) params[end] = definition.withTime ? new Date(moment).toISOString() : moment;
      });
      continue;
    }
    if (param === null) continue;
    // the same choice makes the same request, in whatever order it was ticked
    const chosen = [...new Set(chosenOf(value))].sort();
    if (chosen.length > 0) params[param] = chosen.join(',').trim();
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
  return Object.entries(definitions).flatMap(([name, definition]) => {
    const value = values[name] ?? '';
    if (definition.type === 'period' && definition.endLabels) return endTexts(definition.endLabels, value);
    return { label: definition.reportLabel ?? definition.label, value: filterText(definition, value) };
  });
}

const endTexts = (labels: string[], ends: string | string[]): GridPdfFilter[] =>
  labels.map((label, index) => ({
    label,
    value: ends[index] ? formatCellValue(ends[index], 'datetime') : '',
  }));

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

/** Why the server can't be asked for it. */
export function filterMistake(definition: FilterDefinition, value: string | string[]): string {
  if (definition.type === 'period') return periodError(definition, [value].flat());
  if (definition.param === null || fittingChoice(definition, value)) return '';
  return `São opções demais em ${definition.label}. Escolha menos ou marque todas.`;
}

export function filterMistakes(definitions: FilterDefinitions, values: FilterValues): string[] {
  return Object.entries(definitions).flatMap(
    ([name, definition]) => filterMistake(definition, values[name] ?? '') || [],
  );
}

/** The closed text of most filters. */
export function selectedItemsText(chosen: string[]): string {
  if (chosen.length === 0) return 'Todos';
  return countText(chosen.length, 'item selecionado', 'itens selecionados');
}
