/** Filters for selecting targets. They are stored if all of their results are selected. */
import type { TargetFilterOption, TargetFilterOptions } from '../../../client/records/target';
import type { TargetChoice } from '../../../client/records/targetChoice';
import { lowerFirst } from '../../../text/words/casing';
import {
  type FilterValues,
  type MultipleFilter,
  WITHOUT_VALUE,
} from '../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { activeStatusFilter } from '../../core/widgets/chips/activeStatus';
import type { TargetSelectionSource } from './offered/selectionSource';

/**
 * Keyed by the name of the request parameter. `targetTest` looks up the same names when it filters
 * targets locally, so a renamed key has to change there too.
 */
export type SelectionFilters = Record<string, MultipleFilter<TargetChoice>>;
export type SelectionFilterValues = FilterValues<SelectionFilters>;

/**
 * Names the kinds of missing value. The same name tells whether such targets exist and serves as
 * the request parameter that asks for them.
 */
type Flag = keyof TargetFilterOptions['empty_options'];

function formatSelectedCount(chosen: string[]): string {
  if (chosen.length === 0) return 'Todos';
  return chosen.length === 1 ? '1 selecionado' : `${chosen.length} selecionados`;
}

/** The menus are empty until the server has sent the `options`. */
export function buildTargetFilters(
  words: PortalWords,
  type: TargetSelectionSource['type'],
  options?: TargetFilterOptions | null,
): SelectionFilters {
  /** Builds a filter whose first option finds targets without a value, if there are any. */
  function createOptionFilter(
    name: string,
    flag: Flag,
    withoutText: string,
    entries: TargetFilterOption[] = [],
  ) {
    // Targets without any responsible can be asked for only if the options explicitly allow it;
    // the other flags need no such permission.
    const isReachable = flag !== 'sem_responsaveis' || options?.can_filter_without_responsibles;
    // Falsy while the options are missing or when no target lacks the value, and then the menu
    // starts with the ordinary choices.
    const without = isReachable &&
      options?.empty_options[flag] && { value: WITHOUT_VALUE, label: withoutText };
    // The longer label is preferred; the plain one steps in only where `identificacao_label` is
    // undefined.
    const choices = entries.map(({ value, label, identificacao_label = label }) => ({
      value,
      label: identificacao_label,
    }));
    return {
      type: 'multiple' as const,
      labelId: `target-selection-${name}-filter`,
      options: without ? [without, ...choices] : choices,
      withoutParam: flag,
      closedText: formatSelectedCount,
    };
  }

  // Form application filters the main and the support responsible separately, while both execution
  // modes have one filter that covers all of a target's responsibles.
  const people: SelectionFilters =
    type === 'FORM_APPLICATION'
      ? {
          responsavel_usuario_ids: {
            ...createOptionFilter(
              'main-responsible',
              'sem_responsavel_principal',
              `Sem ${lowerFirst(words.MainResponsible)}`,
              options?.responsaveis_principais,
            ),
            label: words.MainResponsible,
            valueIn: (target) => target.responsavel_usuario_id,
          },
          responsavel_apoio_usuario_ids: {
            ...createOptionFilter(
              'support-responsible',
              'sem_responsavel_apoio',
              `Sem ${lowerFirst(words.SupportResponsible)}`,
              options?.responsaveis_apoio,
            ),
            label: words.SupportResponsible,
            valueIn: (target) => target.responsavel_apoio_usuario_id,
          },
        }
      : {
          responsavel_ativo_usuario_ids: {
            ...createOptionFilter(
              'responsibles',
              'sem_responsaveis',
              `Sem ${words.responsibles}`,
              options?.responsaveis,
            ),
            label: words.Responsibles,
            // A list, since a target can have several responsibles; the two filters above yield a
            // single id or null.
            valueIn: (target) => target.responsaveis.map(({ usuario_id }) => usuario_id),
          },
        };

  return {
    classificacao_ids: {
      ...createOptionFilter(
        'classification',
        'sem_classificacao',
        `Sem ${words.classification}`,
        options?.classificacoes,
      ),
      label: words.Classifications,
      valueIn: (target) => target.classificacoes.map(({ id }) => id),
    },
    ...people,
    cidades: {
      ...createOptionFilter('city', 'sem_cidade', 'Sem cidade', options?.cidades),
      label: 'Cidade',
      valueIn: (target) => target.cidade,
    },
    ufs: {
      ...createOptionFilter('state', 'sem_uf', 'Sem UF', options?.ufs),
      label: 'UF',
      valueIn: (target) => target.estado,
    },
    status: { ...activeStatusFilter(), labelId: 'target-selection-status-filter' },
  };
}

/** Stored filters, in the form of the server's request parameters. */
export type StoredFilters = Record<string, string | true>;

/**
 * Relies on all flags used above starting with `sem_`. A flag with another prefix would be stored
 * as text, and restoring it would fail because that expects exactly `true`.
 */
const isFilterForMissingValues = (name: string) => name.startsWith('sem_');

export function toStoredFilters(params: Record<string, string>): StoredFilters {
  // Flags become `true` whatever their text was, and other parameters keep theirs. So
  // `sem_classificacao` is stored as `true`, but `classificacao_ids` as `k1,k2`.
  return Object.fromEntries(
    Object.entries(params).map(([name, value]) => [name, isFilterForMissingValues(name) || value]),
  );
}

/** Filters that weren't stored stay empty, even if they have a default value. */
export function restoreStoredFilters(
  definitions: SelectionFilters,
  captured: StoredFilters,
): SelectionFilterValues {
  // Goes through the definitions, not the stored names. Every defined filter thus gets a list, and
  // stored names that this kind of selection doesn't define are dropped.
  return Object.fromEntries(
    Object.entries(definitions).map(([name, { withoutParam = '' }]) => {
      // Splitting an empty text gives one empty entry, which the last step removes, so a filter
      // that wasn't stored ends up as an empty list. `k1,k2` gives two ids. A value that itself
      // contained a comma would be split as well.
      const chosen = String(captured[name] ?? '')
        .split(',')
        .filter(Boolean);
      // Puts the choice of missing values back from its separate flag. With `k1,k2` stored and
      // `sem_classificacao` true, the result is `k1`, `k2` and `WITHOUT_VALUE`.
      return [name, captured[withoutParam] === true ? [...chosen, WITHOUT_VALUE] : chosen];
    }),
  );
}
