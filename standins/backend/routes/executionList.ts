/** Executions as lists show them. */
import type { ExecutionRecord, ExecutionSummary } from '../../../src/form/executionRecords';
import { holdsAny } from '../access';
import { visibleTo } from '../executions/rights';
import type { Api } from '../http/api';

export function executionListRoutes(api: Api): void {
  const { data } = api.service;

  // so far only what the page of one target asks for; the other filters come with the screens that use them
  api.guarded('GET /execucoes', holdsAny('EXECUCOES_'), (caller, { query }) => ({
    data: [...caller.portal.execucoes.values()]
      .filter(({ record }) => query.alvo_id === undefined || record.alvo_id === query.alvo_id)
      .filter(visibleTo(data, caller))
      .map(({ record }) => executionSummary(record))
      .sort((a, b) => Number(b.numero_execucao) - Number(a.numero_execucao)),
  }));
}

function executionSummary(record: ExecutionRecord): ExecutionSummary {
  const {
    formulario_snapshot,
    respostas: _answers,
    geolocalizacao_inicio: _start,
    geolocalizacao_fim: _end,
    resumo_pontuacao,
    ...shown
  } = record;
  const { geolocalizacao_modo } = formulario_snapshot.formulario;
  return {
    ...shown,
    formulario_snapshot: { formulario: { geolocalizacao_modo } },
    tem_pontuacao: resumo_pontuacao.tem_pontuacao,
  };
}
