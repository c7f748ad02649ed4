import type { FlowConnection } from '../../../form/records/processRecords';

/** True for intended returns and for loops by mistake, wherever the cards are. */
export const leadsToEarlierStage = ({
  origem_id,
  destino_id,
  retornar_tarefa_anterior,
  is_ciclo,
}: FlowConnection) => (retornar_tarefa_anterior || is_ciclo) && origem_id !== destino_id;
