/*
 * Fills a portal with review reasons and gives finished sample executions a review that matches
 * their status. The reasons have to be added before the reviews, because a decision looks up its
 * reason by code in the portal to copy the name. `addReview` attaches the review, chooses an
 * outcome from the status and then lets two inner functions change that same review: one adds an
 * observation, the other records the decision. All times count from the creation of the review,
 * with the analysis one hour later and the decision after two.
 */
import type { ExecutionStatus, ReviewStatus } from '../../../../src/form/records/executionRecords';
import type { ReviewReason } from '../../../../src/form/records/reviewRecords';
import { HOUR } from '../../clock';
import type { Portal } from '../../data/backendData';
import type { Account } from '../../data/people';
import { buildReview } from '../../executions/reviews/reviewing';
import { SampleRandom } from '../random';
import { toIsoTime } from '../time';
import type { ExecutionSimulator } from './executionSimulator';

/**
 * The values match no stored field; they only say which of the three permission flags of a reason
 * are set.
 */
type Decision = 'aprovacao' | 'reprovacao' | 'solicitar_correcao';

/**
 * The position in this list becomes `ordem`, starting at 1. The outcomes below refer to the codes,
 * so a code has to change in both places.
 */
const REASONS: [codigo: string, nome: string, decisions: Decision[], exige_comentario?: boolean][] = [
  ['CONFORME', 'Tudo conforme', ['aprovacao']],
  ['CONFORME-RESSALVA', 'Conforme, com ressalva', ['aprovacao'], true],
  ['FOTO-ILEGIVEL', 'Foto ilegível ou ausente', ['solicitar_correcao', 'reprovacao']],
  ['RESPOSTA-INCOMPLETA', 'Resposta incompleta', ['solicitar_correcao']],
  ['ASSINATURA', 'Assinatura não confere', ['solicitar_correcao', 'reprovacao'], true],
];

export function addReviewReasons(portal: Portal): void {
  const random = new SampleRandom(`review reasons of ${portal.nome}`);
  for (const [index, [codigo, nome, decisions, exige_comentario = false]] of REASONS.entries()) {
    const reason: ReviewReason = {
      id: random.id(),
      codigo,
      nome,
      descricao: null,
      permite_aprovacao: decisions.includes('aprovacao'),
      permite_reprovacao: decisions.includes('reprovacao'),
      permite_solicitar_correcao: decisions.includes('solicitar_correcao'),
      exige_comentario,
      ativo: true,
      ordem: index + 1,
    };
    portal.motivos_revisao.set(reason.id, reason);
  }
}

/**
 * What the reviewer decides: the new status of the review, the event that reports it, and the code
 * of the reason.
 */
interface Outcome {
  status: ReviewStatus;
  event: string;
  reason: string;
  comment: string | null;
}

/**
 * `addReview` compares with this very object, so an approval must use it and not a copy.
 */
const APPROVED: Outcome = {
  status: 'APROVADA',
  event: 'REVISAO_APROVADA',
  reason: 'CONFORME',
  comment: null,
};
/**
 * The reason `ASSINATURA` permits a rejection and demands a comment, so one is given.
 */
const REJECTED: Outcome = {
  status: 'REPROVADA',
  event: 'REVISAO_REPROVADA',
  reason: 'ASSINATURA',
  comment: 'Quem assinou não responde pelo local.',
};
const SENT_BACK: Outcome = {
  status: 'AJUSTE_SOLICITADO',
  event: 'REVISAO_AJUSTE_SOLICITADO',
  reason: 'FOTO-ILEGIVEL',
  comment: 'A foto saiu tremida. Tire outra, por favor.',
};

/** Adds the review of a finished execution, which leaves the execution in the given status. */
export function addReview(
  simulator: ExecutionSimulator,
  status: ExecutionStatus,
  submitter: Account,
  reviewer: Account,
): void {
  const { execution, portal, random } = simulator;
  const { record } = execution;
  const review = buildReview(random.id(), execution, submitter, reviewer);
  const sentAt = Date.parse(review.created_at);
  execution.revisao = review;
  // Replaces the status that finishing the execution left behind.
  record.status = status;
  simulator.addEvent('REVISAO_CRIADA', sentAt, submitter);

  const outcome = chooseOutcome(status, random);
  // An approval never has an observation, the other two decisions ask for one, and half of the
  // undecided reviews get one.
  const hasObservation = outcome ? outcome !== APPROVED : random.chance(0.5);
  // Has to come before `decide`, which replaces the status that an observation sets.
  if (hasObservation) observe();
  if (outcome) decide(outcome);

  /** With the first observation, the status of the review changes to "in progress". */
  function observe() {
    const photo = execution.midias.find(({ tipo }) => tipo === 'FOTO');
    const answer = record.respostas.find(({ id }) => id === photo?.resposta_id);
    // An execution without a photo that belongs to an answer gets no observation, and the review
    // keeps its status.
    if (!answer) return;
    review.status = 'EM_ANALISE';
    review.observacoes.push({
      id: random.id(),
      pergunta_id: answer.pergunta_id,
      rodada: 1,
      observacao: 'A foto não mostra o que foi pedido.',
    });
    simulator.addEvent('REVISAO_ANALISE_INICIADA', sentAt + HOUR, reviewer);
  }

  function decide(made: Outcome) {
    // If the portal lacks the reason, the decision is still made, with null as the name.
    const reason = [...portal.motivos_revisao.values()].find(({ codigo }) => codigo === made.reason);
    const decision = {
      status: made.status,
      revisado_em: toIsoTime(sentAt + 2 * HOUR),
      motivo_codigo_snapshot: made.reason,
      motivo_nome_snapshot: reason?.nome ?? null,
      comentario: made.comment,
    };
    // The review and its first round take their values from one object, so they agree on status,
    // time and reason.
    Object.assign(review, decision);
    review.rodadas.push({ id: random.id(), rodada: 1, revisor_nome: reviewer.nome, ...decision });
    simulator.addEvent(made.event, sentAt + 2 * HOUR, reviewer, {
      motivo_codigo: made.reason,
      motivo_nome: reason?.nome ?? null,
    });
  }
}

/** Approved and rejected executions are both finished; only old ones have the status "rejected". */
function chooseOutcome(status: ExecutionStatus, random: SampleRandom): Outcome | null {
  if (status === 'AGUARDANDO_REVISAO') return null;
  if (status === 'CORRECAO_SOLICITADA') return SENT_BACK;
  // An old rejected execution always gets the rejection. A finished one gets it in about 8 of 100
  // cases and keeps its finished status.
  return status === 'REPROVADA' || random.chance(0.08) ? REJECTED : APPROVED;
}
