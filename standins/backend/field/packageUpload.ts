/**
 * The former upload, which phones still use in builds with other settings: a finished execution without files, taken as
 * a whole or not at all. Unlike the present upload, it is refused if the answers have changed since the preparation.
 */
import type { LocalPackage } from '../../../src/form/records/uploadRecords';
import type { Caller } from '../access';
import type { AcceptedPackage, Execution } from '../data/executions';
import {
  findAnswer,
  findQuestion,
  listQuestions,
  parseAnswer,
  parseFinalObservation,
  saveAnswer,
} from '../executions/filling/answers';
import { findFinishError, finishExecution } from '../executions/filling/finishing';
import { startExecution, validateLocation } from '../executions/filling/starting';
import { conflict, notFound, unreadableRequest } from '../http/failures';
import type { GrantPayload } from '../offlineGrants';
import type { Service } from '../service';
import { computeAnswersRevision } from './cells';
import { digestOf } from './digest';
import { findExecutionOnPhone } from './findExecutionOnPhone';
import { assertOpenAsPrepared } from './upload/acceptance';
import { assertPackageBelongsToPhone } from './upload/request';

/**
 * The stored receipt is looked up before the state and revision checks, and this order matters: an
 * accepted package has finished the execution, so a phone that lost the response and sends the
 * package again would otherwise be refused instead of getting its receipt.
 */
export function processPackage(
  service: Service,
  caller: Caller,
  phone: GrantPayload,
  executionId: string,
  packet: LocalPackage,
): object {
  // version 2 has files, which this upload would lose
  if (packet.version !== 1) throw unreadableRequest();
  assertPackageBelongsToPhone(service, phone, executionId, packet);
  const execution = findExecutionOnPhone(caller, executionId);
  const { pacotes } = execution.campo;
  // The digest tells a repeated package from a changed one under the same package_id: equal
  // content gets the stored receipt back, other content is a conflict.
  const request_hash = digestOf(packet);
  const known = pacotes.get(packet.package_id);
  if (known?.request_hash === request_hash) return known.receipt;
  if (known) throw conflict('Este envio já foi feito com outro conteúdo.', 'LOCALFIRST_PACKAGE_REUSED');

  assertOpenAsPrepared(caller.portal, execution, packet);
  if (packet.base_revision !== computeAnswersRevision(execution.record)) {
    throw conflict('As respostas desta execução mudaram no servidor.', 'LOCALFIRST_REVISION_CONFLICT');
  }
  // Without questionIds, all questions of the form are taken from the phone.
  return acceptPackage(service, caller, execution, packet).receipt;
}

/** Finishes the execution with the phone's answers to these questions, or to all, and stores the receipt. */
export function acceptPackage(
  service: Service,
  caller: Caller,
  execution: Execution,
  packet: LocalPackage,
  questionIds?: string[],
): AcceptedPackage {
  // Must come first, since the receipt reads the status, the score and the response ids that
  // finishing leaves in the record.
  finishWithAnswers(service, caller, execution, packet, questionIds);
  const { record, campo } = execution;
  // Lists each answer of the package, even one that questionIds left out. Its response_id is then
  // that of the answer which the server has kept.
  const receipt = {
    kind: 'tovalin.localfirst.receipt',
    version: 1,
    state: 'CONFIRMED',
    package_id: packet.package_id,
    execution_id: record.id,
    snapshot_digest: packet.binding.snapshotDigest,
    request_hash: digestOf(packet),
    execution_status: record.status,
    answers: packet.answers.map(({ pergunta_id }) => ({
      question_id: pergunta_id,
      response_id: findAnswer(record, pergunta_id)?.id,
    })),
    resumo_pontuacao: record.resumo_pontuacao,
  };
  const accepted = { request_hash: receipt.request_hash, receipt };
  campo.pacotes.set(packet.package_id, accepted);
  return accepted;
}

/** Replaces these answers, or all, by the phone's. If a required one is missing, nothing changes. */
function finishWithAnswers(
  service: Service,
  caller: Caller,
  execution: Execution,
  packet: LocalPackage,
  questionIds?: string[],
): void {
  const { record } = execution;
  const { answers, observacao_final, geolocalizacao_inicio, geolocalizacao_fim, finalized_at } = packet;
  // Locations, observation, question ids and answers are all parsed before the first saveAnswer,
  // so that a refusal of any of them leaves the record as it was.
  const [start, end] = [validateLocation(geolocalizacao_inicio), validateLocation(geolocalizacao_fim)];
  parseFinalObservation(observacao_final);
  // Called only for its check. The list below starts from the form's questions, so an answer to a
  // question that the form doesn't have would be dropped there without notice.
  for (const { pergunta_id } of answers) findQuestion(record, pergunta_id);
  const parsed = listQuestions(record.formulario_snapshot).flatMap((question) => {
    // Without questionIds the expression is undefined, not false, so every question stays. With
    // ['a'], question 'b' gives false and is skipped; an empty list skips all, and the execution
    // is finished with the server's answers.
    if (questionIds?.includes(question.id) === false) return [];
    const given = answers.find(({ pergunta_id }) => pergunta_id === question.id);
    // A question counts if either side has an answer. If only the server has one, it is parsed
    // from undefined and saved as well, so that the phone's lack of an answer replaces it.
    const isChanged = given ?? findAnswer(record, question.id);
    return isChanged ? [{ question, payload: parseAnswer(question, given) }] : [];
  });

  // Keeps the array itself, not a copy. Putting it back undoes the saves only as long as
  // saveAnswer assigns a new array and doesn't change this one.
  const before = record.respostas;
  for (const { question, payload } of parsed) saveAnswer(service.clock, record, question, payload);
  // findFinishError gets only the execution, so the phone's answers must already be in the record
  // to count.
  const obstacle = findFinishError(execution);
  if (obstacle) {
    record.respostas = before;
    throw obstacle;
  }
  // Brings the phone's time into UTC form: 2024-05-01T09:00:00-03:00 becomes
  // 2024-05-01T12:00:00.000Z.
  const finishedAt = new Date(finalized_at).toISOString();
  // An execution done wholly offline was never started on the server, so the start is made up for
  // here, before the finish. Without any time in the start location, it starts and ends at the
  // same moment. One that is already started keeps its start, and the phone's start location is
  // not used.
  if (record.status === 'PENDENTE') {
    const startedAt = start?.tentativa_em ?? start?.capturado_em ?? finishedAt;
    startExecution(service, caller, execution, { capture: start, startedAt });
  }
  // An observation that the phone didn't send leaves the server's in place.
  if (observacao_final !== undefined) record.observacao_final = observacao_final;
  finishExecution(service, caller, execution, { capture: end, finishedAt });
}

/**
 * Lets a phone ask for the result of an upload without sending the package again. Packages
 * accepted through reconciliation are found too, as both ways store their receipt in
 * acceptPackage.
 */
export function findPackageReceipt(caller: Caller, executionId: string, packageId: string | undefined) {
  const known = findExecutionOnPhone(caller, executionId).campo.pacotes.get(packageId ?? '');
  if (!known) throw notFound();
  return { kind: 'tovalin.localfirst.receipt-result', version: 1, receipt: known.receipt };
}
