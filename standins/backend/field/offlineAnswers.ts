/**
 * Single answers that a phone saved offline, for executions that were opened before. Each names the version of the
 * answer that it is based on. There is a conflict only if somebody else has changed that same answer.
 *
 * In builds with other settings, the first answer also starts the execution. It is based on all answers, so there is a
 * conflict if somebody else has given any.
 */
import type { AnswerPayload } from '../../../src/form/records/executionRecords';
import type { FormQuestion } from '../../../src/form/records/formRecords';
import { isUuid } from '../../../src/text/data/identifiers';
import { isRecord } from '../../../src/text/data/records';
import type { Caller } from '../access';
import type { Execution } from '../data/executions';
import {
  assertNotAnswered,
  findAnswer,
  findQuestion,
  listQuestions,
  saveAnswer,
} from '../executions/filling/answers';
import { startExecution } from '../executions/filling/starting';
import { conflict, refusedValue } from '../http/failures';
import type { GrantPayload } from '../offlineGrants';
import type { Service } from '../service';
import { computeAnswersRevision, toAnswerCell } from './cells';
import { digestOf } from './digest';
import { formDigest } from './frozenFormFacts';
import { RECEIPT_BUDGET } from './workPackage/items';

type Protocol = 1 | 2;

/** The version is a digest of the content: if a change is undone, the answer has its old version again. */
const answerVersionOf = ({ record }: Execution, question: FormQuestion) =>
  digestOf({
    execution_id: record.id,
    snapshot_digest: formDigest(record.formulario_snapshot),
    question_id: question.id,
    cell: toAnswerCell(question, findAnswer(record, question.id)),
  });

/** In protocol 1, all questions share one base revision, which doesn't change with the answers. */
const baseRevisionOf = (protocol: Protocol, execution: Execution, question: FormQuestion) =>
  protocol === 2
    ? answerVersionOf(execution, question)
    : digestOf({
        execution_id: execution.record.id,
        snapshot_digest: formDigest(execution.record.formulario_snapshot),
      });

const knownVersionKey = (phone: GrantPayload, question: FormQuestion) => `${phone.device_id} ${question.id}`;

export function prepareOfflineAnswer(
  execution: Execution,
  phone: GrantPayload,
  questionId: unknown,
  protocol: Protocol,
  mayStart = false,
) {
  assertTakesOfflineAnswers(execution, mayStart);
  const { record, campo } = execution;
  const question = findQuestion(record, questionId);
  campo.versoes_conhecidas.set(knownVersionKey(phone, question), answerVersionOf(execution, question));
  return {
    protocol,
    pending_start: record.status === 'PENDENTE',
    execution_id: record.id,
    question_id: question.id,
    answer_type: question.tipo_pergunta_codigo,
    base_revision: baseRevisionOf(protocol, execution, question),
    answer: findAnswer(record, question.id) ?? null,
    respostas: record.respostas,
    formulario_snapshot: record.formulario_snapshot,
  };
}

/** Prepares a question of an execution that hasn't begun, so that its answer can start it. */
export function prepareOfflineStart({ record }: Execution, phone: GrantPayload, questionId: unknown) {
  const question = findQuestion(record, questionId);
  return {
    protocol: 2,
    pending_start: true,
    start_contract: 1,
    execution_id: record.id,
    question_id: question.id,
    answer_type: question.tipo_pergunta_codigo,
    server_issuer: phone.iss,
    device_id: phone.device_id,
    base_revision: computeAnswersRevision(record),
    snapshot_digest: formDigest(record.formulario_snapshot),
    formulario_snapshot: record.formulario_snapshot,
    respostas: [],
    question,
    answer: null,
    receipt_budget: RECEIPT_BUDGET,
  };
}

function assertTakesOfflineAnswers({ record: { status } }: Execution, mayStart: boolean): void {
  if (status !== 'EM_ANDAMENTO' && !(mayStart && status === 'PENDENTE')) {
    throw conflict('Esta execução não recebe respostas offline.', 'EXECUTION_NOT_OPEN');
  }
}

interface OfflineAnswer {
  phone: GrantPayload;
  payload: AnswerPayload;
  /** The request's `offline` member. */
  operation: unknown;
  isNew: boolean;
}

export function saveOfflineAnswer(
  service: Service,
  caller: Caller,
  execution: Execution,
  { phone, payload, operation, isNew }: OfflineAnswer,
): object {
  const { operation_id, protocol, base_revision, start } = parseOfflineOperation(operation);
  const { record, campo } = execution;
  const earlier = campo.respostas_offline.get(operation_id);
  if (earlier) return earlier;

  assertTakesOfflineAnswers(execution, start !== null);
  const question = findQuestion(record, payload.pergunta_id);
  const present = answerVersionOf(execution, question);
  const knownVersion = campo.versoes_conhecidas.get(knownVersionKey(phone, question));
  const isCurrent = start?.start_contract
    ? isBasedOnUnansweredForm(execution, start)
    : present === (protocol === 2 ? base_revision : knownVersion);
  if (!isCurrent) {
    throw conflict('Esta resposta foi alterada em outro aparelho.', 'OFFLINE_REVISION_CONFLICT');
  }
  if (isNew) assertNotAnswered(record, question.id);
  if (record.status === 'PENDENTE') startExecution(service, caller, execution, { capture: null });
  const answer = saveAnswer(service.clock, record, question, payload);
  campo.versoes_conhecidas.set(knownVersionKey(phone, question), answerVersionOf(execution, question));
  const cell = toAnswerCell(question, answer);
  const confirmed = {
    ...answer,
    // phones compare the stored value of the answer that starts the execution with the one that they sent
    ...(start && cell.state === 'VALUE' && cell.payload),
    offline_receipt: {
      ...(start && { ...start, ...describeStart(execution, question) }),
      state: 'CONFIRMED',
      protocol,
      operation_id,
      base_revision,
      response_id: answer.id,
      result_revision: baseRevisionOf(protocol, execution, question),
      ...(protocol === 2 && { confirmed_at: service.clock.timestamp() }),
    },
  };
  campo.respostas_offline.set(operation_id, confirmed);
  return confirmed;
}

function parseOfflineOperation(value: unknown) {
  const sent = isRecord(value) ? value : {};
  const { operation_id, protocol, base_revision } = sent;
  const isSound =
    isUuid(operation_id) && (protocol === 1 || protocol === 2) && typeof base_revision === 'string';
  if (!isSound) throw refusedValue('A resposta offline não pôde ser lida.');
  /** All members, as the receipt repeats them. Null if the answer doesn't start the execution. */
  const start = sent.pending_start === true ? sent : null;
  return { operation_id, protocol: protocol as Protocol, base_revision, start };
}

const isBasedOnUnansweredForm = (
  { record }: Execution,
  { base_revision, snapshot_digest }: Record<string, unknown>,
) =>
  record.respostas.length === 0 &&
  base_revision === computeAnswersRevision(record) &&
  snapshot_digest === formDigest(record.formulario_snapshot);

/** Includes what the next answers to all other questions are based on. */
const describeStart = (execution: Execution, first: FormQuestion) => ({
  execution_id: execution.record.id,
  execution_status: execution.record.status,
  started_at: execution.record.iniciado_em,
  continuations: listQuestions(execution.record.formulario_snapshot)
    .filter(({ id }) => id !== first.id)
    .map((question) => ({
      question_id: question.id,
      answer_type: question.tipo_pergunta_codigo,
      base_revision: baseRevisionOf(2, execution, question),
      response_id: null,
    })),
});
