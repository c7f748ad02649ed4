/*
 * Reduces an execution record to its list form, dropping answers and location captures and keeping
 * only the location mode of the form and whether there is a score.
 */
import type { ExecutionRecord, ExecutionSummary } from '../../../../src/form/records/executionRecords';

/** Leaves out what lists of executions don't show. */
export function toExecutionSummary(record: ExecutionRecord): ExecutionSummary {
  const {
    formulario_snapshot,
    respostas: _answers,
    geolocalizacao_inicio: _start,
    geolocalizacao_fim: _end,
    resumo_pontuacao,
    ...shown
  } = record;
  return {
    ...shown,
    formulario_snapshot: { formulario: { geolocalizacao_modo: shown.geolocalizacao_modo_efetivo } },
    tem_pontuacao: resumo_pontuacao.tem_pontuacao,
  };
}
