/** Finishes an execution: checks what is missing, computes the score, and starts the review or the automation. */
import { answerHasContent } from '../../../../src/form/answers';
import { findPhotoCountViolations } from '../../../../src/form/photoRequirements';
import { geolocationRequiredAt } from '../../../../src/form/positions/geolocation';
import { answerValueFieldOf } from '../../../../src/form/questionTypes';
import type { GeolocationCapture } from '../../../../src/form/records/executionRecords';
import { type FormQuestion, parseFormSnapshot } from '../../../../src/form/records/formRecords';
import { evaluateRulesForAnswers } from '../../../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../../../src/form/scores/scoring';
import type { Execution } from '../../data/executions';
import { Failure } from '../../http/failures';
import type { Service } from '../../service';
import { runAutomation } from '../automation/runAutomation';
import { sendToReview } from '../reviews/reviewing';
import { type Actor, addTimelineEvent, toTimelineLocation, userCodeOf } from '../timeline';
import { findAnswer, listQuestions } from './answers';
import { mediaOfQuestion } from './media';
import { saveLocation } from './starting';

/** Why the execution can't be finished yet, or null. The location is checked by `assertLocationProvided`. */
export function findFinishError(execution: Execution): Failure | null {
  const { record } = execution;
  const form = parseFormSnapshot(record.formulario_snapshot);
  const answers = new Map(record.respostas.map((answer) => [answer.pergunta_id, answer]));
  // The rules decide from the present answers which questions apply and which are required. A
  // question that doesn't apply can't block finishing, even if it is otherwise mandatory.
  const { applicableQuestionIds, required } = evaluateRulesForAnswers(form, answers);
  const applicable = listQuestions(record.formulario_snapshot).filter(({ id }) =>
    applicableQuestionIds.has(id),
  );

  // Photo questions are left out here because the count of their photos is checked further down,
  // with a failure of its own.
  const unanswered = applicable.filter(
    (question) =>
      required.has(question.id) &&
      question.tipo_pergunta_codigo !== 'FOTO' &&
      !isAnswered(execution, question),
  );
  // Missing answers are reported before photo counts are looked at, so an execution that lacks
  // both gets the photo failure only after the answers are complete.
  if (unanswered.length > 0) {
    const perguntas = unanswered.map(({ titulo }) => ({ titulo }));
    const message = 'Responda a todas as perguntas obrigatórias antes de finalizar.';
    return new Failure(422, 'REQUIRED_ANSWERS_MISSING', message, { perguntas });
  }
  const asked = { applicable: applicableQuestionIds, required };
  // Signatures and other files attached to the same answer don't count as photos.
  const countPhotos = (id: string) =>
    mediaOfQuestion(execution, { id }).filter(({ tipo }) => tipo === 'FOTO').length;
  const violations = findPhotoCountViolations(applicable, asked, countPhotos);
  if (violations.length > 0) {
    const ids = violations.map(({ pergunta_id }) => pergunta_id);
    // Goes back through the applicable questions to get the titles, which keeps them in the order
    // of the form and names each question once, even if it has several violations.
    const perguntas = applicable.filter(({ id }) => ids.includes(id)).map(({ titulo }) => ({ titulo }));
    const message = 'A quantidade de fotos de uma ou mais perguntas não foi atendida.';
    return new Failure(422, 'PHOTO_REQUIREMENTS_NOT_MET', message, { perguntas });
  }
  return null;
}

/** An observation alone doesn't count as an answer. */
function isAnswered(execution: Execution, question: FormQuestion): boolean {
  const field = answerValueFieldOf(question);
  // Types without a value member are answered by what is attached to them, so one file is enough.
  if (!field) return mediaOfQuestion(execution, question).length > 0;
  const answer = findAnswer(execution.record, question.id);
  // Passes on the value member alone, which keeps an observation from making the answer look
  // filled. Without a stored answer the value is undefined.
  return answerHasContent(question, { pergunta_id: question.id, [field]: answer?.[field] });
}

/**
 * Throws, whereas `findFinishError` returns its failure. Whether a location is required depends on
 * the execution's mode and on whether this is a correction, so call it while the status is still
 * the old one.
 */
export function assertLocationProvided({ record }: Execution, capture: GeolocationCapture | null): void {
  const isCorrection = record.status === 'CORRECAO_SOLICITADA';
  const isRequired = geolocationRequiredAt(record.geolocalizacao_modo_efetivo, 'FINISH', isCorrection);
  // Only these two statuses count as a refusal. A capture with another status passes, even if it
  // has no coordinates.
  const isRefused = ['PERMISSAO_NEGADA', 'NAO_SUPORTADO'].includes(capture?.status_localizacao ?? '');
  if (isRequired && (!capture || isRefused)) {
    throw new Failure(422, 'GEOLOCATION_REQUIRED', 'Autorize a localização para finalizar esta execução.');
  }
}

interface Finish {
  capture: GeolocationCapture | null;
  finishedAt?: string;
}

/** Call this only if `findFinishError` and `assertLocationProvided` found nothing missing. */
export function finishExecution(
  service: Service,
  actor: Actor,
  execution: Execution,
  { capture, finishedAt = service.clock.timestamp() }: Finish,
): void {
  const { record } = execution;
  // Must be read before the status is overwritten below, as the choice of the timeline event
  // depends on it.
  const isCorrection = record.status === 'CORRECAO_SOLICITADA';
  // Computed from the execution's own form snapshot, so later edits of the form don't alter the
  // score.
  const score = computeScoreSummary(parseFormSnapshot(record.formulario_snapshot), record.respostas);
  Object.assign(record, {
    status: 'FINALIZADA',
    finalizado_em: finishedAt,
    executor_real_usuario_id: actor.account.id,
    finalizado_por_codigo: userCodeOf(actor),
    finalizado_por_nome: actor.account.nome,
    resumo_pontuacao: score,
    nota_final: score.pontuacao_obtida,
  });
  // Without a capture the end location is left alone. Passing null on would erase the one saved
  // when the execution was first finished, for example when a correction is sent without a
  // location.
  if (capture) saveLocation(record, 'fim', capture);
  addTimelineEvent(
    service,
    execution,
    actor,
    isCorrection ? 'EXECUCAO_RESSUBMETIDA' : 'EXECUCAO_FINALIZADA',
    {
      ...(!isCorrection && { geolocalizacao: toTimelineLocation(capture) }),
      nota_final: record.nota_final,
    },
  );
  // Needs the finished record with its score, so it comes after the assignment above.
  sendToReview(service, actor, execution);
  // The status was set to FINALIZADA above, so this test fails only if it has been changed since,
  // as when a review takes over. Automation must not start then.
  if (record.status === 'FINALIZADA') runAutomation(service, actor.portal, execution);
}
