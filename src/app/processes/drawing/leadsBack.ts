import type { FlowConnection } from '../../../form/records/processRecords';

/** To an earlier stage of the process, wherever people have dragged the two: as somebody wanted it, or by mistake. */
export const leadsBack = ({ origem_id, destino_id, retornar_tarefa_anterior, is_ciclo }: FlowConnection) =>
  (retornar_tarefa_anterior || is_ciclo) && origem_id !== destino_id;
