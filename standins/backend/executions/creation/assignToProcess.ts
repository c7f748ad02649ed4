import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import type { Portal } from '../../data/backendData';

/** Assigns executions that a process creates automatically to that process. They can't be filled offline. */
export function assignToProcess({ processos }: Portal, record: ExecutionRecord): void {
  for (const process of processos.values()) {
    const revision = process.revisoes.find(({ grafo }) => grafo.revisao.vigente);
    const stage = revision?.grafo.nos.find(
      ({ formulario_id, entrada }) => formulario_id === record.formulario_id && !entrada,
    );
    if (!revision || !stage) continue;
    record.processo_id = process.id;
    record.processo_revisao_id = revision.id;
    record.processo_etapa_id = stage.id;
  }
}
