/** How a reviewer ends a review, or sends the work back to be corrected. */
import { canWorkReviewQueue } from '../../../src/form/access/reviewAccess';
import type { Caller } from '../access';
import type { Execution, Review, ReviewReason } from '../data/executions';
import { DECISIONS, decideReview } from '../executions/reviews';
import { isOperator, mayOpenReview } from '../executions/rights';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { conflict, forbidden, notFound, refusedValue } from '../http/failures';

type Decision = keyof typeof DECISIONS;

/**
 * The flag that a reason needs for each decision. Because the type is a full `Record`, a new key
 * in `DECISIONS` doesn't compile until it has a flag here.
 */
const ALLOWED_BY: Record<Decision, keyof ReviewReason> = {
  aprovar: 'permite_aprovacao',
  reprovar: 'permite_reprovacao',
  'solicitar-ajuste': 'permite_solicitar_correcao',
};

export function reviewDecisionRoutes(api: Api): void {
  const { service } = api;
  const mayDecide = (caller: Caller) => isOperator(caller) && canWorkReviewQueue(caller.permissions);

  for (const decision of Object.keys(DECISIONS) as Decision[]) {
    api.guarded(`POST /execucoes/revisoes/:id/${decision}`, mayDecide, (caller, { params, body }) => {
      const execution = findReviewed(caller, params.id);
      const { revisao } = execution;
      // Answers as for an unknown id, so the response doesn't reveal that the review exists. Only
      // callers who may open it get as far as the 403 for deciding on their own submission.
      if (!mayOpenReview(service.data, caller, execution)) throw notFound();
      if (revisao.submetedor_efetivo_usuario_id === caller.account.id) throw forbidden();
      const reasoned = readReason(caller, decision, new Body(body));
      // No `await` stands between this check and the call below, so no other request can decide
      // the review in between.
      if (revisao.status !== 'PENDENTE' && revisao.status !== 'EM_ANALISE') {
        throw conflict('Esta revisão já foi decidida.');
      }
      decideReview(service, caller, execution, DECISIONS[decision], reasoned);
      return { data: revisao };
    });
  }
}

/**
 * Searches all executions of the Portal, since a review is stored on its execution. The cast is
 * needed because checking `found.revisao` doesn't narrow the type of `found` itself.
 */
function findReviewed({ portal }: Caller, reviewId: string): Execution & { revisao: Review } {
  const found = [...portal.execucoes.values()].find(({ revisao }) => revisao?.id === reviewId);
  if (!found?.revisao) throw notFound();
  return found as Execution & { revisao: Review };
}

function readReason({ portal }: Caller, decision: Decision, body: Body) {
  const comentario = body.optionalText('comentario');
  const id = body.optionalText('motivo_id');
  // Only an approval may come without a reason. If it names one, that reason has to be active and
  // permit approval, just as a rejection needs one with `permite_reprovacao`.
  if (id === null && decision === 'aprovar') return { reason: null, comentario };
  const reason = portal.motivos_revisao.get(id ?? '');
  if (!reason?.ativo || !reason[ALLOWED_BY[decision]]) {
    throw refusedValue('Escolha um motivo válido para esta decisão.', 'motivo_id');
  }
  // An empty comment counts as missing, like null.
  if (reason.exige_comentario && !comentario)
    throw refusedValue('Este motivo exige um comentário.', 'comentario');
  return { reason, comentario };
}
