/** When a listed execution is due, by São Paulo's calendar. */
import { saoPauloMoment, todayInSaoPaulo } from '../../text/time/dates';
import type { ListedExecution } from '../records/executionRecords';

type Scheduled = Pick<ListedExecution, 'data_programada_data' | 'data_programada_hora' | 'data_programada'>;

/** Some rows carry only the instant, not the day and time that the planner entered. */
function scheduledMoment(row: Scheduled) {
  if (!row.data_programada_data) return saoPauloMoment(row.data_programada);
  return { day: row.data_programada_data, time: row.data_programada_hora };
}

export function scheduledDay(row: Scheduled): string | null {
  return scheduledMoment(row)?.day ?? null;
}

/** Sorts as text; null without a date. Work without a time is due when its day begins. */
export function scheduledDateTimeKey(row: Scheduled): string | null {
  const moment = scheduledMoment(row);
  return moment && `${moment.day}T${moment.time || '00:00'}`;
}

/** Whether the row was due before the given day. For whole lists, as reading the clock costs more than a row. */
export function isScheduledBefore(row: Scheduled, day: string): boolean {
  const scheduled = scheduledDay(row);
  return scheduled !== null && scheduled < day;
}

/** Work due today is not overdue, whatever its time. */
export function isScheduledDateOverdue(row: Scheduled): boolean {
  return isScheduledBefore(row, todayInSaoPaulo());
}
