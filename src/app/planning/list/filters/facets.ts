/**
 * The filters that are applied here, to the rows that the server has sent, and what each menu offers: the values that
 * the other filters leave.
 */
import type { ExecutionSummary } from '../../../../form/executionRecords';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import { oncePerObject } from '../../../../text/data/oncePerObject';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import type { FilterOption } from '../../../core/grid/filters/filterDefinitions';
import { textOrDash } from '../../../targets/targetRecord';
import { EXECUTION_STATUSES, executorText, responsibleText, targetText } from '../executionTexts';
import type { ExecutionFilterValues } from './executionFilters';

type ValueOf = (row: ExecutionSummary) => string | null;

const FACETS = {
  status: (row) => row.status,
  alvos: (row) => row.alvo_id,
  formularios: (row) => row.formulario_id,
  responsavel_alvo: (row) => row.responsavel_alvo_usuario_id,
} satisfies Record<string, ValueOf>;

type Facet = keyof typeof FACETS;
const FACET_NAMES = Object.keys(FACETS) as Facet[];

/** All that a search looks through, put together once for each row: people type fast. */
const searchedText = oncePerObject((row: ExecutionSummary) =>
  [
    row.numero_execucao,
    formatExecutionNumber(row.numero_execucao),
    row.formulario_nome,
    row.alvo_nome,
    row.local_nome,
    row.alvo_codigo_externo,
    row.local_codigo_externo,
    row.equipe_nome,
    row.usuario_nome,
    executorText(row),
    row.status,
  ]
    .join('\n')
    .toLocaleLowerCase('pt-BR'),
);

export interface Narrowed {
  /** The rows that pass all filters, in their order. */
  rows: ExecutionSummary[];
  /** For each filter, the values that the others leave. */
  left: Record<Facet, Set<string | null>>;
}

export function narrowExecutions(
  rows: ExecutionSummary[],
  values: ExecutionFilterValues,
  search: string,
): Narrowed {
  const wantedText = search.trim().toLocaleLowerCase('pt-BR');
  const wanted = FACET_NAMES.flatMap((facet) => {
    const chosen = new Set<string | null>([values[facet]].flat().filter(Boolean));
    return chosen.size > 0 ? [{ facet, chosen }] : [];
  });
  const found: ExecutionSummary[] = [];
  const left: Narrowed['left'] = {
    status: new Set(),
    alvos: new Set(),
    formularios: new Set(),
    responsavel_alvo: new Set(),
  };
  for (const row of rows) {
    if (wantedText && !searchedText(row).includes(wantedText)) continue;
    let failed: Facet | undefined;
    let failures = 0;
    for (const { facet, chosen } of wanted) {
      if (chosen.has(FACETS[facet](row))) continue;
      failed = facet;
      failures += 1;
    }
    if (failures > 1) continue;
    if (failed) {
      left[failed].add(FACETS[failed](row));
      continue;
    }
    found.push(row);
    for (const facet of FACET_NAMES) left[facet].add(FACETS[facet](row));
  }
  return { rows: found, left };
}

export type FacetOptions = Record<Facet | 'designado' | 'executor', FilterOption[]>;

function optionsBy(rows: ExecutionSummary[], valueIn: ValueOf, labelOf: (row: ExecutionSummary) => string) {
  const labels = new Map<string, string>();
  for (const row of rows) {
    const value = valueIn(row);
    if (value) labels.set(value, labelOf(row));
  }
  return Array.from(labels, ([value, label]) => ({ value, label })).sort((a, b) =>
    ROUTINE_TEXT_COLLATOR.compare(a.label, b.label),
  );
}

/** The filters that choose one person. The answer to such a choice may hold nobody at all. */
const PEOPLE = {
  designado: {
    idIn: (row) => row.usuario_id,
    nameIn: (row) => textOrDash(row.usuario_nome),
    missingText: 'Designado não encontrado',
  },
  executor: {
    idIn: (row) => row.executor_real_usuario_id,
    nameIn: executorText,
    missingText: 'Executor não encontrado',
  },
  responsavel_alvo: {
    idIn: FACETS.responsavel_alvo,
    nameIn: responsibleText,
    missingText: 'Responsável histórico não encontrado',
  },
} satisfies Record<string, { idIn: ValueOf; nameIn: (row: ExecutionSummary) => string; missingText: string }>;

type Person = keyof typeof PEOPLE;

/** All that an answer offers to choose from. Sorting thousands of names takes time, so it is done once for each. */
export function answeredOptions(rows: ExecutionSummary[]): FacetOptions {
  const people = (name: Person) => optionsBy(rows, PEOPLE[name].idIn, PEOPLE[name].nameIn);
  return {
    status: EXECUTION_STATUSES,
    designado: people('designado'),
    executor: people('executor'),
    responsavel_alvo: people('responsavel_alvo'),
    alvos: optionsBy(rows, FACETS.alvos, targetText),
    formularios: optionsBy(rows, FACETS.formularios, (row) => textOrDash(row.formulario_nome)),
  };
}

/**
 * What the menus show now. A choice stays in its menu, or nobody could take it back; `earlierRows` may still know the
 * name of a person whom the present ones don't hold.
 */
export function leftOptions(
  answered: FacetOptions,
  { rows, left }: Narrowed,
  values: ExecutionFilterValues,
  earlierRows: () => ExecutionSummary[],
): FacetOptions {
  const among = (name: keyof FacetOptions, present: Set<string | null>) =>
    answered[name].filter(({ value }) => present.has(value) || values[name].includes(value));

  function withChosen(name: Person, options: FilterOption[]): FilterOption[] {
    const chosen = values[name];
    if (!chosen || options.some(({ value }) => value === chosen)) return options;
    const { idIn, nameIn, missingText } = PEOPLE[name];
    const known = earlierRows().find((row) => idIn(row) === chosen);
    return [...options, { value: chosen, label: known ? nameIn(known) : missingText }];
  }

  const designated = new Set<string | null>(rows.map((row) => row.usuario_id));
  return {
    status: among('status', left.status),
    designado: withChosen('designado', among('designado', designated)),
    executor: withChosen('executor', answered.executor),
    responsavel_alvo: withChosen('responsavel_alvo', among('responsavel_alvo', left.responsavel_alvo)),
    alvos: among('alvos', left.alvos),
    formularios: among('formularios', left.formularios),
  };
}
