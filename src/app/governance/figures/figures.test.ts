/*
 * Tests the texts that the dashboards show: indicators, the trend sentence, and formatted numbers,
 * dates and periods. The recurring rule is that a missing value must stay distinguishable from a
 * real zero.
 */
import { expect, test } from 'vitest';
import type { DayFigures, OperationalSummary } from '../../../client/records/figures/operational';
import { formatDayAndMonth, formatNumber, formatPercentage, formatScore } from './figureTexts';
import { describeExecutionTrend } from './operational/dailyTrend';
import { formatOperationalIndicators, type OperationalData } from './operational/indicators';
import { describePeriod, NO_FILTERS } from './operational/operationalFilters';

/**
 * The cast lets a case give just the cards that matter to it.
 */
const summaryOf = (cards: Partial<OperationalSummary['cards']>) => ({ cards }) as OperationalSummary;
/**
 * Three active targets, the divisor for the coverage below.
 */
const TARGETS = Array(3).fill({ ativo: true });

// In the first case completion is 3 / 8 = 37.5%, open is 2 + 1 = 3 and coverage is 1 / 3 = 33.3%.
// In the second, the divisors are 0, so the ratios become dashes. The last expects 1 user out of
// two, as only active ones count.
test.each<[string, Partial<OperationalData>, object]>([
  [
    'percentages of the known totals',
    {
      summary: summaryOf({
        total_execucoes: 8,
        finalizadas: 3,
        pendentes: 2,
        em_andamento: 1,
        alvos_executados: 1,
      }),
      targets: TARGETS,
    },
    { completion: '37,5%', open: '3', coverage: '33,3%' },
  ],
  [
    'dashes instead of percentages for an empty Portal',
    { summary: summaryOf({ total_execucoes: 0, finalizadas: 0, total_evidencias: 0 }), targets: [] },
    { executions: '0', open: '0', completion: '—', coverage: '—', evidencePerFinished: '—' },
  ],
  [
    'dashes, not zeros, for data that failed to load',
    { summary: null, targets: TARGETS, teams: null },
    { executions: '—', open: '—', coverage: '—', teams: '—', targets: '3' },
  ],
  [
    'each figure as soon as its own data has loaded',
    { summary: summaryOf({ total_execucoes: 8 }), users: [{ ativo: false }, { ativo: true }] },
    { executions: '8', users: '1', targets: undefined, coverage: undefined },
  ],
])('the Portal’s figures show a dash if data is missing, never a wrong zero: %s', (_, readings, expected) => {
  // Undefined means not loaded yet, while a case passes null for data that failed to load. The
  // results differ: undefined for the first, a dash for the second.
  const none = {
    summary: undefined,
    users: undefined,
    teams: undefined,
    targets: undefined,
    forms: undefined,
  };
  // Compares only the indicators that the case names; others may have any value.
  expect(formatOperationalIndicators({ ...none, ...readings })).toMatchObject(expected);
});

// One day cannot show a trend, so at least two are needed for a comparison.
test.each([
  [[5], 'Histórico insuficiente para comparar tendência.'],
  [[9, 5, 4], 'Volume criado em redução.'],
  [[4, 5], 'Volume criado em crescimento.'],
  [[5, 5], 'Volume criado estável.'],
])('describes the trend of %j new executions per day as "%s"', (created, text) => {
  expect(describeExecutionTrend(created.map((criadas) => ({ criadas }) as DayFigures))).toBe(text);
});

test('formats numbers, dates and periods in the Brazilian way, and missing ones as a dash', () => {
  expect([formatNumber(1234.5), formatScore(7), formatPercentage(0.456), formatPercentage(1)]).toEqual([
    '1.234,5',
    '7,00',
    '45,6%',
    '100,0%',
  ]);
  // Null, undefined and NaN all fail the check for a finite number.
  expect([formatNumber(null), formatScore(undefined), formatPercentage(Number.NaN)]).toEqual(['—', '—', '—']);
  expect([formatDayAndMonth('2026-03-05'), formatDayAndMonth('ontem')]).toEqual(['05/03', 'ontem']);
  const [data_inicio, data_fim] = ['2026-03-01', '2026-03-05'];
  // An open start reads as "início", and in the next line an open end as "hoje".
  expect(describePeriod({ ...NO_FILTERS, data_fim })).toBe('início até 05/03/2026');
  expect(describePeriod({ ...NO_FILTERS, data_inicio })).toBe('01/03/2026 até hoje');
});
