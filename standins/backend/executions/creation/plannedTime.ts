import { isIsoDate, isValidHourMinute } from '../../../../src/text/time/dates';
import { refusedValue } from '../../http/failures';

/** Date and time for which an execution is planned. */
export interface PlannedTime {
  data_programada_data: string;
  data_programada_hora: string | null;
}

/** Past dates are allowed: phones may upload a new execution days after it was created. */
export function parsePlannedTime(day: string | null, time: string | null): PlannedTime {
  if (!day || !isIsoDate(day)) throw refusedValue('Informe uma data válida.', 'data_programada_data');
  if (time && !isValidHourMinute(time)) {
    throw refusedValue('Informe uma hora válida.', 'data_programada_hora');
  }
  return { data_programada_data: day, data_programada_hora: time };
}
