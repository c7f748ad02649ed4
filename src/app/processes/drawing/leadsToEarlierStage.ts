import type { FlowConnection } from '../../../form/records/processRecords';

/** Either an intended return or a loop by mistake. The positions of the cards don't matter. */
export const leadsToEarlierStage = ({
  origem_id,
  destino_id,
  retornar_tarefa_anterior,
  is_ciclo,
}: FlowConnection) => (retornar_tarefa_anterior || is_ciclo) && origem_id !== destino_id;
