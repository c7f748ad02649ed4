/** When listed executions are due, in São Paulo's time zone. */
import { parseSaoPauloDayAndTime, todayInSaoPaulo } from '../../text/time/dates';
import type { ListedExecution } from '../records/executionRecords';

type Scheduled = Pick<ListedExecution, 'data_programada_data' | 'data_programada_hora' | 'data_programada'>;

/** Some rows have only a timestamp, not the day and time that the planner entered. */
function scheduledDayAndTime(row: Scheduled) {
  if (!row.data_programada_data) return parseSaoPauloDayAndTime(row.data_programada);
  return { day: row.data_programada_data, time: row.data_programada_hora };
}

export function scheduledDay(row: Scheduled): string | null {
  return scheduledDayAndTime(row)?.day ?? null;
}

/** Sort key; null without a date. Without a time, the execution is due at the start of the day. */
export function scheduledDateTimeKey(row: Scheduled): string | null {
  const moment = scheduledDayAndTime(row);
  return moment && `${moment.day}T${moment.time || '00:00'}`;
}

/** Whether the execution was due before `day`. Lists compute `day` once, as reading the clock for each row is slow. */
export function isScheduledBefore(row: Scheduled, day: string): boolean {
  const scheduled = scheduledDay(row);
  return scheduled !== null && scheduled < day;
}

/** Executions due today aren't overdue, whatever their time. */
export function isScheduledDateOverdue(row: Scheduled): boolean {
  return isScheduledBefore(row, todayInSaoPaulo());
}
