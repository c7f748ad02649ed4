import { isScheduledDateOverdue } from '../../../form/executionLists/schedule';
import { formatScheduledDateTime } from '../../../text/time/scheduledDateTime';
import type { RoutineListRow } from '../data/rows/routineRows';

interface RowSchedule {
  /** Empty if the execution has no date. */
  text: string;
  isLate: boolean;
}

/** Returns the scheduled date for the execution's card, and whether it is overdue. */
export function formatScheduledDateOfRow(row: RoutineListRow): RowSchedule {
  const { data_programada_data: day, data_programada_hora: time, data_programada: instant } = row;
  const text = formatScheduledDateTime(day, time, instant);
  return { text: text === '—' ? '' : text, isLate: isScheduledDateOverdue(row) };
}
