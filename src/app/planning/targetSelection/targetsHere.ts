/** Finds, sorts and pages targets that are already here: those that the phone keeps, and those that were chosen. */
import type { TargetFilterOption, TargetFilterOptions } from '../../../client/records/target';
import { ROUTINE_TEXT_COLLATOR } from '../../../text/collation';
import { WITHOUT } from '../../core/grid/filters/filterDefinitions';
import type { GridSort } from '../../core/grid/lists/gridList';
import { pageWindow } from '../../core/widgets/pagination';
import { isPrincipal } from '../../targets/targetResponsibles';
import type { SelectionFilterValues } from './selectionFilters';
import type { TargetChoice, TargetPage } from './targetChoice';

/**
 * Makes texts comparable by ignoring case and outer spaces; null becomes an empty text. Accents
 * still count, so `São` and `Sao` differ.
 */
const folded = (text: string | null) => text?.trim().toLocaleLowerCase('pt-BR') ?? '';

/** What each filter compares its choices with. */
const HELD: Record<string, (target: TargetChoice) => (string | null)[]> = {
  classificacao_ids: ({ classificacoes }) => classificacoes.map(({ id }) => id),
  responsavel_ativo_usuario_ids: ({ responsaveis }) => responsaveis.map(({ usuario_id }) => usuario_id),
  responsavel_usuario_ids: ({ responsavel_usuario_id }) => [responsavel_usuario_id],
  responsavel_apoio_usuario_ids: ({ responsavel_apoio_usuario_id }) => [responsavel_apoio_usuario_id],
  cidades: ({ cidade }) => [cidade],
  ufs: ({ estado }) => [estado],
  // The choices of a filter are texts, so the boolean has to become `true` or `false` as text.
  status: ({ ativo }) => [String(ativo)],
};

/** The same rules as the server's: choices of one filter add up, different filters narrow. */
export function targetTest(values: SelectionFilterValues, search: string) {
  const wanted = folded(search);
  // A filter with nothing chosen doesn't restrict the targets.
  const filters = Object.entries(values).filter(([, chosen]) => chosen.length > 0);
  const tests = filters.map(([name, chosen]) => {
    const choices = new Set(chosen.map(folded));
    return (target: TargetChoice) => {
      // Blank and null values are removed, so a target with a city of null holds nothing. A filter
      // name that `HELD` lacks is treated in the same way.
      const held = HELD[name]?.(target).map(folded).filter(Boolean) ?? [];
      // With `Bauru` and the choice for missing values, a target in ` bauru` passes through the
      // set and one without a city through `WITHOUT`, but one in `Santos` fails. With `Bauru`
      // alone, the target without a city fails too.
      return held.length === 0 ? chosen.includes(WITHOUT) : held.some((value) => choices.has(value));
    };
  });
  // Code and name are searched separately, so a search can't span both. An empty search is
  // contained in every text and lets all targets through.
  return (target: TargetChoice) =>
    [target.codigo_externo, target.nome].some((text) => folded(text).includes(wanted)) &&
    tests.every((test) => test(target));
}

const SORT_TEXTS: Record<string, (target: TargetChoice) => string> = {
  codigo_externo: ({ codigo_externo }) => codigo_externo ?? '',
  cidade_estado: ({ cidade, estado }) => `${cidade ?? ''} ${estado ?? ''}`.trim(),
  // Sorts by the main responsible alone; without one, the text is empty.
  responsaveis: ({ responsaveis }) => responsaveis.find(isPrincipal)?.nome ?? '',
};

export function sortTargets(targets: TargetChoice[], { key, direction }: GridSort): TargetChoice[] {
  // Keys without an entry above sort by name.
  const textOf = SORT_TEXTS[key] ?? (({ nome }) => nome);
  const sign = direction === 'desc' ? -1 : 1;
  // Returns a new array and leaves the given one untouched. Targets with equal texts keep their
  // given order in both directions.
  return targets.toSorted((a, b) => sign * ROUTINE_TEXT_COLLATOR.compare(textOf(a), textOf(b)));
}

/** A page that the list no longer has gives way to its last one. */
export function pageOf(targets: TargetChoice[], page: number, pageSize: number): TargetPage {
  // Pages count from zero. With 45 targets and 20 a page, asking for page 5 gives page 2, which
  // starts at 40 and holds five targets; `total` stays 45.
  const start = pageWindow(page, pageSize, targets.length).page * pageSize;
  return { items: targets.slice(start, start + pageSize), total: targets.length };
}

function offered(entries: [value: string | null, label: string | null][]): TargetFilterOption[] {
  // The map leaves one option for each value, with the label met last. Entries lacking a value or
  // label are dropped.
  const labels = new Map(entries.flatMap(([value, label]) => (value && label ? [[value, label]] : [])));
  return [...labels]
    .map(([value, label]) => ({ id: value, value, label, nome: label }))
    .sort((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.label, b.label));
}

/** What the filters have to offer when only the phone's copy can say so. */
export function filterOptionsOf(targets: TargetChoice[]): Partial<TargetFilterOptions> {
  // Treats blank texts as missing, as `targetTest` does, so the choice is offered only if some
  // target would match it. Without targets it is false.
  const someLack = (name: string) =>
    targets.some((target) => !HELD[name]?.(target).some((value) => value?.trim()));
  // Main and support responsibles get no choices here. Only form application filters by them,
  // whereas the phone's copy is used for manual executions.
  return {
    classificacoes: offered(
      targets.flatMap(({ classificacoes }) => classificacoes.map(({ id, nome }) => [id, nome])),
    ),
    responsaveis: offered(
      targets.flatMap(({ responsaveis }) => responsaveis.map(({ usuario_id, nome }) => [usuario_id, nome])),
    ),
    cidades: offered(targets.map(({ cidade }) => [cidade, cidade])),
    ufs: offered(targets.map(({ estado }) => [estado, estado])),
    can_filter_without_responsibles: true,
    empty_options: {
      sem_classificacao: someLack('classificacao_ids'),
      sem_responsaveis: someLack('responsavel_ativo_usuario_ids'),
      sem_responsavel_principal: false,
      sem_responsavel_apoio: false,
      sem_cidade: someLack('cidades'),
      sem_uf: someLack('ufs'),
    },
  };
}
