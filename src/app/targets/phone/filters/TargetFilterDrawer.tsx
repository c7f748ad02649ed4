/*
 * Describes the phone's target filters to the shared filter drawer and supplies the button that
 * opens it. Current values come from the URL state, and `change` and `reset` write back to it, so
 * a new choice returns here as new `filters`. Cities, states, classifications and responsible
 * users are offered from the collected choices, while status and coordinates have fixed options.
 * The checkbox for targets without a responsible user stands outside the definitions and calls
 * `change` itself.
 */
import { Checkbox, FormControlLabel } from '@mui/material';
import { FilterDrawer } from '../../../core/grid/filters/FilterDrawer';
import type {
  ChoiceFilter,
  FilterOption,
  MultipleFilter,
} from '../../../core/grid/filters/filterDefinitions';
import { PhoneFiltersButton } from '../../../core/grid/filters/PhoneFiltersButton';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { TargetsUrlState } from '../useTargetFiltersInUrl';
import type { PhoneFilterOptions } from './collectTargetFilterOptions';
import { countTargetFilters } from './targetFilters';

interface TargetFilterDrawerProps {
  address: TargetsUrlState;
  choices: PhoneFilterOptions;
  words: PortalWords;
}

export function TargetFilterDrawer({ address, choices, words }: TargetFilterDrawerProps) {
  // `reset` returns to the filters of an empty query, so it also clears the search text and the
  // checkbox, but keeps the chosen view.
  const { filters, change, reset } = address;
  // Counted from all filters, not just from those defined below, so the checkbox adds to the
  // number on the button.
  const activeCount = countTargetFilters(filters);
  const { status, cidade, uf, coords, classificacoes, responsaveis } = filters;
  return (
    <FilterDrawer
      title="Filtros"
      hidesIdleReset
      filters={{
        definitions: {
          status: singleChoiceFilter('Situação', 'Todos', [
            { value: 'ATIVOS', label: 'Ativos' },
            { value: 'INATIVOS', label: 'Inativos' },
          ]),
          cidade: singleChoiceFilter('Cidade', 'Todas', choices.cities),
          uf: singleChoiceFilter('UF', 'Todas', choices.states),
          coords: singleChoiceFilter('Localização no mapa', 'Todos', [
            { value: 'COM', label: 'Com coordenadas' },
            { value: 'SEM', label: 'Sem coordenadas' },
          ]),
          classificacoes: {
            ...multipleChoiceFilter(words.Classifications, 'Todas', choices.classifications),
            testId: 'mobile-targets-filter-classifications',
          },
          responsaveis: {
            ...multipleChoiceFilter(words.Responsibles, 'Todos', choices.responsibles),
            testId: 'mobile-targets-filter-responsibles',
          },
        },
        values: { status, cidade, uf, coords, classificacoes, responsaveis },
        change,
        reset,
        activeCount,
      }}
      button={(open) => (
        <PhoneFiltersButton activeCount={activeCount} testId="mobile-targets-filter-button" onClick={open} />
      )}
      after={
        <FormControlLabel
          label={`Somente sem ${words.responsible}`}
          control={
            <Checkbox
              checked={filters.semResponsavel}
              onChange={(_event, semResponsavel) => change({ semResponsavel })}
              data-testid="mobile-targets-filter-no-responsible"
            />
          }
        />
      }
    />
  );
}

/**
 * Puts an option with the value '' first. Filtering treats '' as no restriction, and writing the
 * URL removes a parameter with that value.
 */
function singleChoiceFilter(label: string, all: string, options: FilterOption[]): ChoiceFilter {
  return { type: 'choice', label, options: [{ value: '', label: all }, ...options] };
}

/**
 * Here no option stands for "all": an empty choice means no restriction, and `all` is only the
 * text shown for it.
 */
function multipleChoiceFilter(label: string, all: string, options: FilterOption[]): MultipleFilter {
  return {
    type: 'multiple',
    label,
    param: null,
    options,
    search: { label: `Buscar ${label}`, placeholder: 'Buscar', emptyText: 'Nenhuma opção disponível' },
    // Names up to two chosen options and counts the rest: with Ana, Bia and Caio chosen, `others`
    // is 1 and the text is "Ana, Bia +1". The names follow the order of the options, not of the
    // choice. Chosen ids without an option are skipped, and if no name remains, the empty text
    // gives way to `all`.
    closedText(chosen) {
      const names = options.filter(({ value }) => chosen.includes(value)).map((option) => option.label);
      const others = names.length - 2;
      return (
        names
          .slice(0, 2)
          .join(', ')
          .concat(others > 0 ? ` +${others}` : '') || all
      );
    },
  };
}
