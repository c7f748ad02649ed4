import { isScheduledDateOverdue } from '../../../form/executionLists/schedule';
import { formatScheduledDateTime } from '../../../text/time/scheduledDateTime';
import type { RoutineListRow } from '../data/rows/routineRows';

interface ScheduleLine {
  /** Empty without a date. */
  text: string;
  isLate: boolean;
}

/** When an execution is due, as its card says it. */
export function scheduleOf(row: RoutineListRow): ScheduleLine {
  const { data_programada_data: day, data_programada_hora: time, data_programada: instant } = row;
  const text = formatScheduledDateTime(day, time, instant);
  return { text: text === '—' ? '' : text, isLate: isScheduledDateOverdue(row) };
}
