/*
 * Lets reviewers list reviews and read one of them with its structure, media, timeline and
 * possible reviewers. The list needs a permission and shows what the review filter lets through.
 * The other routes ask for a signed-in caller and leave the decision to one shared lookup, which
 * takes the id of the review rather than that of the execution. Nothing here changes a review.
 */
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import type { ReviewListRow, ReviewRecord } from '../../../../src/form/records/reviewRecords';
import { type Caller, hasPermissionFor, signedIn } from '../../access';
import type { Execution } from '../../data/executions';
import { findReviewedExecution, listPossibleReviewers } from '../../executions/reviews/access';
import { createReviewFilter } from '../../executions/rights';
import { buildExecutionStructure } from '../../executions/structure';
import { buildTimeline } from '../../executions/timeline';
import type { Api } from '../../http/api';
import { withoutBytes } from './media';

export function addReviewRoutes(api: Api): void {
  const { data } = api.service;
  const mayRead = hasPermissionFor('REVISOES_');
  // Returns the whole execution, not just its review, because the structure, the media and the
  // timeline hang on the execution.
  const find = (caller: Caller, { id }: { id: string }) => findReviewedExecution(data, caller, id);

  api.guarded('GET /execucoes/revisoes', mayRead, (caller, { query }) => {
    // Built once per request and then applied to the executions one by one.
    const mayOpen = createReviewFilter(data, caller);
    // Without numero_execucao in the query this lets everything pass. Otherwise the whole number
    // must match as text: 12 finds 12, but not 120.
    const isAsked = ({ record }: Execution) =>
      query.numero_execucao === undefined || String(record.numero_execucao) === query.numero_execucao;
    // Executions without a review become an empty array and vanish in flatMap, which also tells
    // the type checker that toReviewRow gets a review.
    const rows = [...caller.portal.execucoes.values()]
      .filter((execution) => isAsked(execution) && mayOpen(execution))
      .flatMap(({ record, revisao }) => (revisao ? [toReviewRow(record, revisao)] : []));
    // Newest first. The timestamps are compared as text, which gives the order in time as long as
    // they share one ISO format. The rows are a fresh array, so sorting in place doesn't affect
    // the portal's data.
    return { data: rows.sort((a, b) => (a.created_at < b.created_at ? 1 : -1)) };
  });

  // needs no permission, as the assigned reviewer may always open the review
  api.guarded('GET /execucoes/revisoes/:id', signedIn, (caller, { params }) => ({
    data: find(caller, params).revisao,
  }));

  // Uses the same builder as the route for executions, so modo=relatorio has the same effect here.
  api.guarded('GET /execucoes/revisoes/:id/estrutura', signedIn, (caller, { params, query }) => ({
    data: buildExecutionStructure(find(caller, params).record, query.modo === 'relatorio'),
  }));

  api.guarded('GET /execucoes/revisoes/:id/midias', signedIn, (caller, { params }) => ({
    data: find(caller, params).midias.map(withoutBytes),
  }));

  api.guarded('GET /execucoes/revisoes/:id/timeline', signedIn, (caller, { params }) => ({
    data: buildTimeline(data, caller, find(caller, params)),
  }));

  // The reassignment route looks its new reviewer up in this same list, so what is offered here is
  // what it accepts, unless the data changes in between.
  api.guarded('GET /execucoes/revisoes/:id/revisores-disponiveis', signedIn, (caller, { params }) => ({
    data: listPossibleReviewers(data, caller.portal, find(caller, params)),
  }));
}

/**
 * Joins two sources: the review gives its own state and the names, while the execution's record
 * gives the target's address and contact and the person who finished. The members are copied one
 * by one so that the rest of the review, such as the remarks with their rounds, stays out of the
 * list. A new column has to be added here as well as to the type.
 */
const toReviewRow = (record: ExecutionRecord, review: ReviewRecord): ReviewListRow => ({
  id: review.id,
  numero_execucao: review.numero_execucao,
  status: review.status,
  created_at: review.created_at,
  formulario_nome: review.formulario_nome,
  alvo_nome: review.alvo_nome,
  executor_nome: review.executor_nome,
  revisor_nome: review.revisor_nome,
  execucao_finalizada_em: review.execucao_finalizada_em,
  revisado_em: review.revisado_em,
  comentario: review.comentario,
  alvo_codigo_externo: record.alvo_codigo_externo,
  alvo_cadastro_cpf_cnpj: record.alvo_cadastro_cpf_cnpj,
  alvo_cadastro_endereco: record.alvo_cadastro_endereco,
  alvo_cadastro_numero: record.alvo_cadastro_numero,
  alvo_cadastro_complemento: record.alvo_cadastro_complemento,
  alvo_cadastro_bairro: record.alvo_cadastro_bairro,
  alvo_cadastro_cidade: record.alvo_cadastro_cidade,
  alvo_cadastro_estado: record.alvo_cadastro_estado,
  alvo_cadastro_cep: record.alvo_cadastro_cep,
  alvo_cadastro_contato_nome: record.alvo_cadastro_contato_nome,
  alvo_cadastro_contato_telefone: record.alvo_cadastro_contato_telefone,
  finalizado_por_codigo: record.finalizado_por_codigo,
  finalizado_por_nome: record.finalizado_por_nome,
});
