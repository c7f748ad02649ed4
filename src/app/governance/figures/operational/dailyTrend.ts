import type { DayFigures } from '../../../../client/records/figures/operational';

/** Compares only the last two days: even one more execution counts as growth. */
export function describeExecutionTrend(days: DayFigures[]): string {
  const [before, last] = days.slice(-2);
  if (!before || !last) return 'Histórico insuficiente para comparar tendência.';
  const difference = last.criadas - before.criadas;
  if (difference === 0) return 'Volume criado estável.';
  return difference > 0 ? 'Volume criado em crescimento.' : 'Volume criado em redução.';
}
