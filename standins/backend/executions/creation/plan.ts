import { isIsoDate, isValidHourMinute } from '../../../../src/text/time/dates';
import { refusedValue } from '../../http/failures';

/** For when an execution is planned. */
export interface Plan {
  data_programada_data: string;
  data_programada_hora: string | null;
}

/** A day that has passed is fine: phones send late what was created on that day. */
export function checkedPlan(day: string | null, time: string | null): Plan {
  if (!day || !isIsoDate(day)) throw refusedValue('Informe uma data válida.', 'data_programada_data');
  if (time && !isValidHourMinute(time)) {
    throw refusedValue('Informe uma hora válida.', 'data_programada_hora');
  }
  return { data_programada_data: day, data_programada_hora: time };
}
