/** Filters, sorts and pages targets without the server: those in the phone's copy, or those already selected. */
import type {
  TargetChoiceSortKey,
  TargetFilterOption,
  TargetFilterOptions,
} from '../../../../client/records/target';
import type { TargetChoice } from '../../../../client/records/targetChoice';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import { createTextSearch } from '../../../../text/textSearch';
import { filterRows } from '../../../core/grid/lists/filterRows';
import type { GridSort } from '../../../core/grid/lists/gridList';
import { sortRows } from '../../../core/grid/lists/sortRows';
import { getPageRange } from '../../../core/widgets/lists/pagination';
import { isPrincipal } from '../../../targets/targetResponsibles';
import type { SelectionFilters, SelectionFilterValues } from '../selectionFilters';

/**
 * A search looks at both the code and the name, so 'lj-1' finds the code LJ-10.
 */
const matchTargetText = createTextSearch(({ codigo_externo, nome }: TargetChoice) => [codigo_externo, nome]);

/**
 * Missing text becomes an empty string, so it can be compared like other values. Accents are kept.
 */
const toComparableText = (text: string | null | undefined) => text?.trim().toLocaleLowerCase('pt-BR') ?? '';

/** Same rules as on the server, except that letter case is ignored. */
export function filterTargets(
  targets: TargetChoice[],
  filters: SelectionFilters,
  values: SelectionFilterValues,
  search: string,
): TargetChoice[] {
  // Filled with copies, as the caller's filters and values must not be changed.
  const definitions: SelectionFilters = {};
  const chosen: SelectionFilterValues = {};
  for (const [name, filter] of Object.entries(filters)) {
    definitions[name] = {
      ...filter,
      // A filter may give one value, a list or nothing, and `flat` makes a list of each. A single
      // 'São Paulo ' becomes ['são paulo'], an empty list stays empty, and a missing value becomes
      // [''].
      valueIn: (target) => [filter.valueIn?.(target)].flat().map(toComparableText),
    };
    // The chosen values need the same conversion as the target's, or 'São Paulo' would no longer
    // match itself. A filter without values gets an empty list, which restricts nothing.
    chosen[name] = values[name]?.map(toComparableText) ?? [];
  }
  return filterRows(targets, definitions, chosen, matchTargetText(search)).rows;
}

/**
 * The record type demands an entry for each sort key, so a new key can't be forgotten here.
 * Missing data gives an empty string.
 */
const SORT_TEXTS: Record<TargetChoiceSortKey, (target: TargetChoice) => string> = {
  nome: ({ nome }) => nome,
  codigo_externo: ({ codigo_externo }) => codigo_externo ?? '',
  // The state decides between equal cities. Trimming removes the space left over if either part is
  // missing.
  cidade_estado: ({ cidade, estado }) => `${cidade ?? ''} ${estado ?? ''}`.trim(),
  // Sorts by the first principal person only. Targets without one count as empty, even if others
  // are responsible.
  responsaveis: ({ responsaveis }) => responsaveis.find(isPrincipal)?.nome ?? '',
};

export function sortTargets(targets: TargetChoice[], sort: GridSort): TargetChoice[] {
  // safe assertion: the column headings only use these keys
  return sortRows(targets, sort, SORT_TEXTS[sort.key as TargetChoiceSortKey]);
}

/** If the list has become shorter, returns its last page instead of a missing one. */
export function getTargetPage(targets: TargetChoice[], page: number, pageSize: number) {
  // Pages count from 0. With 4 targets in pages of 3, page 6 is reduced to page 1, which starts at
  // index 3.
  const start = getPageRange(page, pageSize, targets.length).page * pageSize;
  // The total counts the whole list, not the page, as callers use it to correct their page number.
  return { items: targets.slice(start, start + pageSize), total: targets.length };
}

function buildSortedFilterOptions(
  entries: [value: string | null, label: string | null][],
): TargetFilterOption[] {
  // Entries without a value or label are dropped. The map keeps one option for each value, and the
  // last label wins if a value has several.
  const labels = new Map(entries.flatMap(([value, label]) => (value && label ? [[value, label]] : [])));
  // Sorted by label, as a value may be an id that means nothing to the user.
  return [...labels]
    .map(([value, label]) => ({ value, label }))
    .sort((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.label, b.label));
}

/** Builds the filter options from the phone's copy when the server doesn't respond. */
export function collectTargetFilterOptions(targets: TargetChoice[]): TargetFilterOptions {
  // Text of spaces only counts as missing, in line with the trimming done when filtering.
  const isBlank = (text: string | null) => !text?.trim();
  // All responsible people are offered together, and the separate lists for principal and
  // supporting people stay empty. The flags tell whether some target lacks a value, so that a
  // choice for missing values is offered only where it finds something.
  return {
    classificacoes: buildSortedFilterOptions(
      targets.flatMap(({ classificacoes }) => classificacoes.map(({ id, nome }) => [id, nome])),
    ),
    responsaveis: buildSortedFilterOptions(
      targets.flatMap(({ responsaveis }) => responsaveis.map(({ usuario_id, nome }) => [usuario_id, nome])),
    ),
    responsaveis_principais: [],
    responsaveis_apoio: [],
    cidades: buildSortedFilterOptions(targets.map(({ cidade }) => [cidade, cidade])),
    ufs: buildSortedFilterOptions(targets.map(({ estado }) => [estado, estado])),
    can_filter_without_responsibles: true,
    empty_options: {
      sem_classificacao: targets.some(({ classificacoes }) => classificacoes.length === 0),
      sem_responsaveis: targets.some(({ responsaveis }) => responsaveis.length === 0),
      sem_responsavel_principal: false,
      sem_responsavel_apoio: false,
      sem_cidade: targets.some(({ cidade }) => isBlank(cidade)),
      sem_uf: targets.some(({ estado }) => isBlank(estado)),
    },
  };
}
