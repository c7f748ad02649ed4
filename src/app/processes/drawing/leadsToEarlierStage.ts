import type { FlowConnection } from '../../../form/records/processRecords';

/** Whether a connection returns to an earlier stage, on purpose or by mistake. The cards' positions don't matter. */
export const leadsToEarlierStage = ({
  origem_id,
  destino_id,
  retornar_tarefa_anterior,
  is_ciclo,
}: FlowConnection) => (retornar_tarefa_anterior || is_ciclo) && origem_id !== destino_id;
