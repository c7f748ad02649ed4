/** Decides whether a finished execution is reviewed and by whom, and applies the reviewer's decision. */
import { randomUUID } from 'node:crypto';
import { canWorkReviewQueue } from '../../../../src/form/access/reviewAccess';
import type { ReviewStatus } from '../../../../src/form/records/executionRecords';
import type { ReviewReason, ReviewRecord } from '../../../../src/form/records/reviewRecords';
import { mayEnterPortal, permissionsIn } from '../../access';
import type { Execution } from '../../data/executions';
import type { Account } from '../../data/people';
import type { Service } from '../../service';
import { completeWaitingActions } from '../automation/convergence';
import { runAutomation } from '../automation/runAutomation';
import { listSuperiors } from '../hierarchy';
import { type Actor, addTimelineEvent } from '../timeline';

/**
 * Spread into a new review and assigned over an old one, so that nothing of the last decision
 * remains on the review itself. A field that `decideReview` sets for a decision must be reset
 * here, too.
 */
const UNDECIDED = {
  status: 'PENDENTE' as const,
  revisado_em: null,
  motivo_codigo_snapshot: null,
  motivo_nome_snapshot: null,
  comentario: null,
};

/**
 * Names and the execution's number are copied, so the review keeps them as they were when it was
 * created.
 */
export function buildReview(
  id: string,
  { record }: Execution,
  submitter: Account,
  reviewer: Account,
): ReviewRecord {
  // Also serves as the review's creation date. The creation date of the execution stands in if it
  // has no finishing date.
  const finishedAt = record.finalizado_em ?? record.created_at;
  return {
    id,
    execucao_id: record.id,
    numero_execucao: record.numero_execucao,
    rodada: 1,
    revisor_usuario_id: reviewer.id,
    revisor_nome: reviewer.nome,
    submetedor_efetivo_usuario_id: submitter.id,
    formulario_nome: record.formulario_nome,
    alvo_nome: record.alvo_nome,
    executor_nome: record.designado_nome,
    execucao_finalizada_em: finishedAt,
    created_at: finishedAt,
    ...UNDECIDED,
    observacoes: [],
    rodadas: [],
  };
}

/**
 * Starts the first review, or another round of it after a correction. Users never review what they have finished
 * themselves.
 */
export function sendToReview(service: Service, actor: Actor, execution: Execution): void {
  const { record, revisao: earlier } = execution;
  // The form's settings and the hierarchy aren't consulted again: once there is a review, each
  // correction leads to another round, with the reviewer that the review already names.
  if (earlier) {
    const finishedAt = record.finalizado_em ?? earlier.execucao_finalizada_em;
    // Changes the review in place, so its id, its remarks and the finished rounds in `rodadas`
    // survive. After a correction in round 1, `rodada` becomes 2 and the status is PENDENTE again.
    Object.assign(earlier, UNDECIDED, {
      rodada: earlier.rodada + 1,
      submetedor_efetivo_usuario_id: actor.account.id,
      execucao_finalizada_em: finishedAt,
    });
    record.status = 'AGUARDANDO_REVISAO';
    return;
  }

  const form = actor.portal.formularios.get(record.formulario_id);
  if (!form?.exige_revisao_superior) return;
  const found = findReviewer(service, actor, execution, form.dispensar_revisao_quando_executor_revisor);
  // A string is the reason for the waiver, an account is the reviewer. A waiver only leaves an
  // event; the execution's status stays as the caller has set it.
  if (typeof found === 'string') {
    addTimelineEvent(service, execution, actor, 'REVISAO_DISPENSADA', { motivo_dispensa: found });
    return;
  }
  execution.revisao = buildReview(randomUUID(), execution, actor.account, found);
  record.status = 'AGUARDANDO_REVISAO';
  addTimelineEvent(service, execution, actor, 'REVISAO_CRIADA');
}

/** Returns the reviewer, or a code that says why there is no review. */
function findReviewer(
  { data }: Service,
  { account, portal }: Actor,
  { record }: Execution,
  isWaivedForReviewers: boolean,
): Account | string {
  // The chain starts at the person to whom the execution is assigned, not at the one who finished
  // it. These can differ, and the checks below depend on that.
  const designated = data.accounts.get(record.usuario_id) ?? account;
  const reviewers = listSuperiors(data, portal, designated).filter(
    (superior) => mayEnterPortal(superior, portal) && canWorkReviewQueue(permissionsIn(superior, portal)),
  );
  // Superiors who can't enter the Portal or work the queue are already gone, so `natural` may
  // stand higher than the direct superior. Example with the eligible chain A, B, C: if the worker
  // finishes, A reviews. If B finishes, the review is waived. If A finishes, it is waived or goes
  // to B, depending on the form.
  const [natural, ...above] = reviewers;
  if (!natural) return 'SEM_REVISOR_HIERARQUICO_ELEGIVEL';
  // Compares objects, not ids, so the actor's account must be the same object as the one in
  // `data.accounts`.
  if (above.includes(account)) return 'EXECUTOR_ACIMA_REVISOR_NATURAL';
  if (natural !== account) return natural;
  if (isWaivedForReviewers) return 'REVISOR_NATURAL_SUBMETEU_EXECUCAO';
  return above[0] ?? 'SEM_REVISOR_HIERARQUICO_ELEGIVEL';
}

/**
 * The status goes to the review, the event to the execution's timeline.
 */
interface DecisionKind {
  status: ReviewStatus;
  event: string;
}

/** By the last segment of the request's path. */
export const DECISIONS = {
  aprovar: { status: 'APROVADA', event: 'REVISAO_APROVADA' },
  reprovar: { status: 'REPROVADA', event: 'REVISAO_REPROVADA' },
  'solicitar-ajuste': { status: 'AJUSTE_SOLICITADO', event: 'REVISAO_AJUSTE_SOLICITADO' },
} as const satisfies Record<string, DecisionKind>;

/**
 * Doesn't test whether the review is still open or whether the actor may decide, so callers must
 * do that first, for example with `findReviewToDecide` and `assertReviewUndecided`.
 */
export function decideReview(
  service: Service,
  actor: Actor,
  execution: Execution & { revisao: ReviewRecord },
  { status, event }: DecisionKind,
  { reason, comentario }: { reason: ReviewReason | null; comentario: string | null },
): void {
  const { record, revisao } = execution;
  // Built once, so that the review and its entry in `rodadas` carry the same time and texts.
  const decision = {
    status,
    revisor_nome: actor.account.nome,
    revisado_em: service.clock.timestamp(),
    motivo_codigo_snapshot: reason?.codigo ?? null,
    motivo_nome_snapshot: reason?.nome ?? null,
    comentario,
  };
  // Whoever decides replaces the reviewer chosen by `findReviewer`.
  Object.assign(revisao, decision, { revisor_usuario_id: actor.account.id });
  // Must happen before the next `sendToReview`, which clears the decision and raises the round
  // number.
  revisao.rodadas.push({ id: randomUUID(), rodada: revisao.rodada, ...decision });
  // rejected executions are finished, too: nobody can change them any more
  record.status = status === 'AJUSTE_SOLICITADO' ? 'CORRECAO_SOLICITADA' : 'FINALIZADA';
  addTimelineEvent(service, execution, actor, event, {
    motivo_codigo: reason?.codigo ?? null,
    motivo_nome: reason?.nome ?? null,
  });
  // Runs last, when the review, the status and the timeline already show the decision. A request
  // for adjustment triggers neither step, as the execution comes back for another round.
  if (status === 'APROVADA') runAutomation(service, actor.portal, execution);
  if (status === 'REPROVADA') completeWaitingActions(service, actor.portal, execution);
}
