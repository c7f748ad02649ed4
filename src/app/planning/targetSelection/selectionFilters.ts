/** The filters of a choice of targets, and what becomes of them when all that they find is chosen at once. */
import type { TargetFilterOption, TargetFilterOptions } from '../../../client/records/target';
import { type FilterValues, type MultipleFilter, WITHOUT } from '../../core/grid/filters/filterDefinitions';
import { activeStatusFilter } from '../../targets/activeStatus';
import { lowerFirst } from '../../targets/targetRecord';
import type { TargetSelectionSource } from './selectionSource';
import type { SelectionWords } from './selectionWords';

export type SelectionFilters = Record<string, MultipleFilter>;
export type SelectionFilterValues = FilterValues<SelectionFilters>;

type Flag = keyof TargetFilterOptions['empty_options'];

function chosenText(chosen: string[]): string {
  if (chosen.length === 0) return 'Todos';
  return chosen.length === 1 ? '1 selecionado' : `${chosen.length} selecionados`;
}

/** Without options, as long as the server hasn't said what there is to choose from. */
export function selectionFilters(
  words: SelectionWords,
  type: TargetSelectionSource['type'],
  options?: Partial<TargetFilterOptions>,
): SelectionFilters {
  const { labels } = words;

  function filter(
    name: string,
    label: string,
    entries: TargetFilterOption[] | undefined,
    [flag, withoutText]: [Flag, string],
    isWithoutOffered = options?.empty_options?.[flag],
  ): MultipleFilter {
    const choices = (entries ?? []).map((entry) => ({
      value: entry.id,
      label: entry.identificacao_label || entry.label || '-',
    }));
    return {
      type: 'multiple',
      label,
      labelId: `target-selection-${name}-filter`,
      options: isWithoutOffered ? [{ value: WITHOUT, label: withoutText }, ...choices] : choices,
      withoutParam: flag,
      closedText: chosenText,
    };
  }

  const person = (name: string, label: string, entries: TargetFilterOption[] | undefined, flag: Flag) =>
    filter(name, label, entries, [flag, `Sem ${lowerFirst(label)}`]);

  const people: SelectionFilters =
    type === 'FORM_APPLICATION'
      ? {
          responsavel_usuario_ids: person(
            'main-responsible',
            words.mainResponsible,
            options?.responsaveis_principais,
            'sem_responsavel_principal',
          ),
          responsavel_apoio_usuario_ids: person(
            'support-responsible',
            words.supportResponsible,
            options?.responsaveis_apoio,
            'sem_responsavel_apoio',
          ),
        }
      : {
          responsavel_ativo_usuario_ids: filter(
            'responsibles',
            labels.responsiblePlural,
            options?.responsaveis,
            ['sem_responsaveis', `Sem ${labels.responsiblePluralLower}`],
            options?.can_filter_without_responsibles && options.empty_options?.sem_responsaveis,
          ),
        };

  return {
    classificacao_ids: filter('classification', labels.classificationPlural, options?.classificacoes, [
      'sem_classificacao',
      `Sem ${labels.classificationSingularLower}`,
    ]),
    ...people,
    cidades: filter('city', 'Cidade', options?.cidades, ['sem_cidade', 'Sem cidade']),
    ufs: filter('state', 'UF', options?.ufs, ['sem_uf', 'Sem UF']),
    status: { ...activeStatusFilter(), labelId: 'target-selection-status-filter' },
  };
}

/** Filters as a request takes them, kept to be sent with a batch. */
export type CapturedFilters = Record<string, string | true>;

const isFlag = (name: string) => name.startsWith('sem_');

export function captureFilters(params: Record<string, string>): CapturedFilters {
  return Object.fromEntries(Object.entries(params).map(([name, value]) => [name, isFlag(name) || value]));
}

/** What isn't captured didn't narrow the list, whatever lists begin with by themselves. */
export function restoreFilters(
  definitions: SelectionFilters,
  captured: CapturedFilters,
): SelectionFilterValues {
  return Object.fromEntries(
    Object.entries(definitions).map(([name, { withoutParam = '' }]) => {
      const chosen = String(captured[name] ?? '')
        .split(',')
        .filter(Boolean);
      return [name, captured[withoutParam] === true ? [...chosen, WITHOUT] : chosen];
    }),
  );
}
