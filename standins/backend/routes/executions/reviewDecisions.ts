/** What reviewers do: comment on single answers, decide a review, or reassign it to a colleague. */
import { randomUUID } from 'node:crypto';
import { canWorkReviewQueue } from '../../../../src/form/access/reviewAccess';
import type { ReviewReason } from '../../../../src/form/records/reviewRecords';
import type { Caller } from '../../access';
import { findQuestion } from '../../executions/filling/answers';
import {
  assertReviewUndecided,
  findReviewToDecide,
  listPossibleReviewers,
} from '../../executions/reviews/access';
import { DECISIONS, decideReview } from '../../executions/reviews/reviewing';
import { isPortalUser, isPortalUserWith } from '../../executions/rights';
import { addTimelineEvent } from '../../executions/timeline';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, refusedValue } from '../../http/failures';

/**
 * Taken from the keys of DECISIONS, which are also the last part of the route paths. A new key
 * there adds a route, and the type checker then demands an entry in ALLOWED_BY.
 */
type Decision = keyof typeof DECISIONS;

/**
 * Names the flag that a review reason must carry to be used for the decision.
 */
const ALLOWED_BY: Record<Decision, keyof ReviewReason> = {
  aprovar: 'permite_aprovacao',
  reprovar: 'permite_reprovacao',
  'solicitar-ajuste': 'permite_solicitar_correcao',
};

export function addReviewDecisionRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;
  // Both conditions are needed: the permission to work on the queue doesn't suffice for a caller
  // who isn't a user of the portal.
  const mayDecide = (caller: Caller) => isPortalUser(caller) && canWorkReviewQueue(caller.permissions);

  for (const decision of Object.keys(DECISIONS) as Decision[]) {
    api.guarded(`POST /execucoes/revisoes/:id/${decision}`, mayDecide, (caller, { params, body }) => {
      // The lookup, the reason and the undecided check can each throw, and all three come before
      // decideReview. A refused request therefore leaves the review as it was.
      const execution = findReviewToDecide(data, caller, params.id);
      const reasoned = readDecisionReason(caller, decision, new Body(body));
      assertReviewUndecided(execution);
      decideReview(service, caller, execution, DECISIONS[decision], reasoned);
      return { data: execution.revisao };
    });
  }

  api.guarded(
    'PATCH /execucoes/revisoes/:id/reatribuir',
    isPortalUserWith('REVISOES_REATRIBUIR'),
    (caller, { params, body }) => {
      const execution = findReviewToDecide(data, caller, params.id);
      const { revisao } = execution;
      const members = new Body(body);
      // The new reviewer must come from the same list that the client is offered. An id outside it
      // finds nothing and is refused below, as is a missing one.
      const next = listPossibleReviewers(data, caller.portal, execution).find(
        ({ id }) => id === members.value('revisor_usuario_id'),
      );
      if (!next) throw refusedValue('Esta pessoa não pode revisar.', 'revisor_usuario_id');
      assertReviewUndecided(execution);
      // The client sends the reviewer it saw on opening the review. If A has meanwhile been
      // replaced by B, a request that still names A ends in a conflict instead of overwriting the
      // newer choice. This also stops a repeated request, since the first one has already changed
      // the reviewer.
      if (members.optionalText('revisor_atual_id') !== revisao.revisor_usuario_id) {
        throw conflict('O revisor mudou desde que você abriu esta revisão.');
      }
      const event = next.tipo_movimentacao === 'ESCALONAMENTO' ? 'REVISAO_ESCALADA' : 'REVISAO_REATRIBUIDA';
      // Must come before the assignment below, which overwrites revisor_nome. Otherwise the event
      // would give the new name as the previous one too.
      addTimelineEvent(service, execution, caller, event, {
        revisor_anterior_nome: revisao.revisor_nome,
        revisor_novo_nome: next.nome,
      });
      Object.assign(revisao, { revisor_usuario_id: next.id, revisor_nome: next.nome });
    },
  );

  api.guarded(
    'PUT /execucoes/revisoes/:id/observacoes/:perguntaId',
    mayDecide,
    (caller, { params, body }) => {
      const execution = findReviewToDecide(data, caller, params.id);
      const { revisao, record } = execution;
      const { id: pergunta_id } = findQuestion(record, params.perguntaId);
      const observacao = new Body(body).text('observacao');
      assertReviewUndecided(execution);
      const { rodada } = revisao;
      // There is one remark per question and round. Writing again in round 1 replaces the text and
      // keeps the id, while a remark in round 2 is added and leaves that of round 1 in place.
      const held = revisao.observacoes.find(
        (made) => made.rodada === rodada && made.pergunta_id === pergunta_id,
      );
      if (held) held.observacao = observacao;
      else revisao.observacoes.push({ id: randomUUID(), pergunta_id, rodada, observacao });
      // The first remark moves a pending review to EM_ANALISE and records the event. Later remarks
      // return here, so the start of the analysis appears once in the timeline per pending phase.
      if (revisao.status !== 'PENDENTE') return;
      revisao.status = 'EM_ANALISE';
      addTimelineEvent(service, execution, caller, 'REVISAO_ANALISE_INICIADA');
    },
  );

  api.guarded('DELETE /execucoes/revisoes/:id/observacoes/:perguntaId', mayDecide, (caller, { params }) => {
    const execution = findReviewToDecide(data, caller, params.id);
    const { revisao } = execution;
    assertReviewUndecided(execution);
    // Removes the remark of the current round only, so those of earlier rounds stay as history. If
    // there is none, the list stays the same and the request still succeeds. The status isn't set
    // back to PENDENTE.
    revisao.observacoes = revisao.observacoes.filter(
      ({ rodada, pergunta_id }) => rodada !== revisao.rodada || pergunta_id !== params.perguntaId,
    );
  });
}

function readDecisionReason({ portal }: Caller, decision: Decision, body: Body) {
  const comentario = body.optionalText('comentario');
  const id = body.optionalText('motivo_id');
  // Only an approval can do without a reason. If it names one, that reason has to pass the same
  // checks as for the other decisions.
  if (id === null && decision === 'aprovar') return { reason: null, comentario };
  const reason = portal.motivos_revisao.get(id ?? '');
  // An unknown reason, an inactive one and one meant for another decision get the same refusal. A
  // reason with permite_reprovacao alone, for instance, can't be used for solicitar-ajuste.
  if (!reason?.ativo || !reason[ALLOWED_BY[decision]]) {
    throw refusedValue('Escolha um motivo válido para esta decisão.', 'motivo_id');
  }
  // Some reasons don't explain enough by themselves, so they demand a comment, even for an
  // approval.
  if (reason.exige_comentario && !comentario)
    throw refusedValue('Este motivo exige um comentário.', 'comentario');
  return { reason, comentario };
}
