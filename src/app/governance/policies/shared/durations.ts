/** Formats durations, which policies store in minutes. */
import { countText, formatNumberPtBr } from '../../../../text/numbers';

export const DURATION_UNITS = { minutos: 1, horas: 60, dias: 1440 };
export type DurationUnit = keyof typeof DURATION_UNITS;

/** Returns text such as "1 dia (1.440 min)". */
export function durationText(minutes: number | null): string {
  if (minutes === null) return 'Sem limite';
  if (minutes < 60) return countText(minutes, 'minuto', 'minutos');
  if (minutes < 1440) {
    const hours = Math.floor(minutes / 60);
    const rest = minutes % 60;
    return `${rest === 0 ? countText(hours, 'hora', 'horas') : `${hours}h ${rest}min`} (${minutes} min)`;
  }
  const days = minutes / 1440;
  const inDays = Number.isInteger(days) ? countText(days, 'dia', 'dias') : `${days.toFixed(1)} dias`;
  return `${inDays} (${formatNumberPtBr(minutes)} min)`;
}

/** Returns text such as "1440 min (1 dia)". */
export function formatMinutes(minutes: number): string {
  if (minutes < 60) return `${minutes} min`;
  if (minutes % 1440 === 0) return `${minutes} min (${countText(minutes / 1440, 'dia', 'dias')})`;
  if (minutes % 60 === 0) return `${minutes} min (${countText(minutes / 60, 'hora', 'horas')})`;
  return `${minutes} min (${Math.floor(minutes / 60)}h ${minutes % 60}m)`;
}

const isWholeNumberOfUnits = (minutes: number, unit: DurationUnit) => minutes % DURATION_UNITS[unit] === 0;

/** Returns the largest unit in which the duration is a whole number. */
export function bestDurationUnit(minutes: number, units: readonly DurationUnit[]): DurationUnit {
  const large = (['dias', 'horas'] as const).find(
    (unit) => units.includes(unit) && minutes >= DURATION_UNITS[unit] && isWholeNumberOfUnits(minutes, unit),
  );
  return large ?? (units.includes('minutos') ? 'minutos' : (units[0] ?? 'minutos'));
}

/** Returns the unit that the user chose, unless the duration is a whole number only in another one. */
export function chooseDurationUnit(minutes: number, chosen: DurationUnit, units: readonly DurationUnit[]) {
  const best = bestDurationUnit(minutes, units);
  return !isWholeNumberOfUnits(minutes, chosen) && isWholeNumberOfUnits(minutes, best) ? best : chosen;
}
