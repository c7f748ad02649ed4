/*
 * Checks that the same filter values lead to matching request parameters, active count and report
 * text. The table lays each case's changes over the initial values, so the initial status stays in
 * the expected request unless a case replaces it. Separate tests cover selections too long for a
 * URL and the order of a period's dates.
 */
import { describe, expect, it } from 'vitest';
import {
  buildFilterRequestParams,
  countActiveFilters,
  type FilterDefinitions,
  type FilterValues,
  getPeriodError,
  initialFilterValues,
  listFilterErrors,
  listFiltersForReport,
  WITHOUT_VALUE,
} from './filterDefinitions';

/**
 * The cast keeps `params` a mutable pair, as `PeriodFilter` declares it; `as const` alone would
 * make it readonly.
 */
const period = {
  type: 'period',
  label: 'Criação',
  params: ['criacao_de', 'criacao_ate'] as [string, string],
} as const;
/**
 * `ativo` is sent under its `param`, while `equipes` has none and is sent under its own name.
 */
const definitions: FilterDefinitions = {
  ativo: {
    type: 'multiple',
    label: 'Status',
    param: 'status',
    initial: ['true'],
    options: [
      { value: 'true', label: 'Ativo' },
      { value: 'false', label: 'Inativo' },
    ],
  },
  equipes: {
    type: 'multiple',
    label: 'Equipes',
    withoutParam: 'sem_equipe',
    missingText: 'Equipe não encontrada',
    options: [
      { value: WITHOUT_VALUE, label: 'Sem equipe' },
      { value: 'e1', label: 'Norte' },
    ],
  },
  bairro: { type: 'text', label: 'Bairro' },
  posicao: { type: 'choice', label: 'Posição', options: [{ value: 'com', label: 'Com posição' }] },
  criacao: period,
  evento: {
    type: 'period',
    label: 'Evento',
    params: ['inicio', 'fim'],
    withTime: true,
    endLabels: ['Data inicial', 'Data final'],
  },
};

// Each row holds a title, the changed values, the expected parameters, the count and a text that
// the report contains. A count can exceed the number of changed filters: a team plus
// `WITHOUT_VALUE` gives 2, and so does a period with both ends filled. Invalid dates are left out
// of the request but still counted. An end of 20:59 gains 59,999 ms, hence 20:59:59.999. The
// expected times are built from local parts, with month 1 for February, so they hold in any time
// zone.
it.each<[string, FilterValues, object, number, string]>([
  ['nothing', {}, { status: 'true' }, 0, 'Status: Ativo'],
  ['both options', { ativo: ['true', 'false'] }, { status: 'false,true' }, 1, 'Status: Ativo, Inativo'],
  ['no option at all', { ativo: [] }, {}, 1, ''],
  [
    'a team, and users without a team',
    { equipes: [WITHOUT_VALUE, 'e1'] },
    { status: 'true', equipes: 'e1', sem_equipe: 'true' },
    2,
    'Equipes: Norte, Sem equipe',
  ],
  [
    'a team that no longer exists',
    { equipes: ['e9'] },
    { status: 'true', equipes: 'e9' },
    1,
    'Equipe não encontrada',
  ],
  ['only spaces', { bairro: '  ' }, { status: 'true' }, 0, ''],
  ['a text', { bairro: ' Centro ' }, { status: 'true', bairro: 'Centro' }, 1, 'Bairro: Centro'],
  ['a single option', { posicao: 'com' }, { status: 'true', posicao: 'com' }, 1, 'Posição: Com posição'],
  [
    'a period without a start',
    { criacao: ['', '2025-02-01'] },
    { status: 'true', criacao_ate: '2025-02-01' },
    1,
    'Criação: até 2025-02-01',
  ],
  [
    'an invalid date, which is not sent',
    { criacao: ['202620-12-25', ''], evento: ['', '202620-12-25T00:30'] },
    { status: 'true' },
    2,
    'Criação: a partir de 202620-12-25',
  ],
  [
    'a period with times of day',
    { evento: ['2025-02-01T10:30', '2025-02-01T20:59'] },
    {
      status: 'true',
      inicio: new Date(2025, 1, 1, 10, 30).toISOString(),
      fim: new Date(2025, 1, 1, 20, 59, 59, 999).toISOString(),
    },
    2,
    'Data inicial: 01/02/2025, 10:30\nData final: 01/02/2025, 20:59',
  ],
])('request, filter count and report match the user’s filters: %s', (_what, changed, params, count, line) => {
  // A changed filter replaces its whole initial value: an empty `ativo` drops the initial choice
  // instead of adding to it.
  const values = { ...initialFilterValues(definitions), ...changed };
  expect(buildFilterRequestParams(definitions, values)).toEqual(params);
  expect(countActiveFilters(definitions, values)).toBe(count);
  const report = listFiltersForReport(definitions, values).map(({ label, value }) => `${label}: ${value}`);
  // Filters that aren't set are in the report too, with an empty value, so the text is searched
  // for, not compared whole.
  expect(report.join('\n')).toContain(line);
});

it('shows an error if 599 of a filter’s 600 options are selected, but not if all of them are', () => {
  // The 600 values joined by commas have 6,489 characters, and 6,480 without the first, both above
  // the limit of 4,000. Only the full selection can be shortened to an empty list, meaning no
  // restriction.
  const options = Array.from({ length: 600 }, (_, index) => ({ value: `pessoa-${index}`, label: '' }));
  const people: FilterDefinitions = { pessoas: { type: 'multiple', label: 'Pessoas', options } };
  const everybody = options.map(({ value }) => value);
  expect(buildFilterRequestParams(people, { pessoas: everybody })).toEqual({});
  expect(listFilterErrors(people, { pessoas: everybody })).toEqual([]);
  expect(listFilterErrors(people, { pessoas: everybody.slice(1) })).toHaveLength(1);
});

describe('getPeriodError', () => {
  it('returns an error only if the start of a period is after its end', () => {
    // The dates are compared as text, which works because year, month and day come in that order
    // with fixed widths.
    expect(getPeriodError(period, ['2025-02-01', '2025-01-01'])).toContain('A data inicial de Criação');
    expect(getPeriodError(period, ['2025-02-01', ''])).toBe('');
    expect(getPeriodError(period, ['2025-02-01', '2025-02-01'])).toBe('');
  });
});
