/**
 * Single answers that a phone saved offline, for executions that were opened before. Each names the version of the
 * answer that it is based on. There is a conflict only if somebody else has changed that same answer.
 */
import type { AnswerPayload, ExecutionAnswer } from '../../../src/form/records/executionRecords';
import type { FormQuestion } from '../../../src/form/records/formRecords';
import { isUuid } from '../../../src/text/data/identifiers';
import { isRecord } from '../../../src/text/data/records';
import type { Clock } from '../clock';
import type { Execution } from '../data/executions';
import { assertNotAnswered, findAnswer, findQuestion, saveAnswer } from '../executions/filling/answers';
import { conflict, refusedValue } from '../http/failures';
import type { GrantPayload } from '../offlineGrants';
import { toAnswerCell } from './cells';
import { digestOf } from './digest';
import { formDigest } from './frozenFormFacts';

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
) {
  assertExecutionStarted(execution);
  const { record, campo } = execution;
  const question = findQuestion(record, questionId);
  campo.versoes_conhecidas.set(knownVersionKey(phone, question), answerVersionOf(execution, question));
  return {
    protocol,
    pending_start: false,
    execution_id: record.id,
    question_id: question.id,
    answer_type: question.tipo_pergunta_codigo,
    base_revision: baseRevisionOf(protocol, execution, question),
    answer: findAnswer(record, question.id) ?? null,
    respostas: record.respostas,
    formulario_snapshot: record.formulario_snapshot,
  };
}

function assertExecutionStarted({ record }: Execution): void {
  if (record.status !== 'EM_ANDAMENTO') {
    throw conflict('Esta execução não recebe respostas offline.', 'EXECUTION_NOT_OPEN');
  }
}

export function saveOfflineAnswer(
  clock: Clock,
  execution: Execution,
  phone: GrantPayload,
  payload: AnswerPayload,
  operation: unknown,
  isNew: boolean,
): ExecutionAnswer {
  const { operation_id, protocol, base_revision } = parseOfflineOperation(operation);
  const { record, campo } = execution;
  const earlier = campo.respostas_offline.get(operation_id);
  if (earlier) return earlier;

  assertExecutionStarted(execution);
  const question = findQuestion(record, payload.pergunta_id);
  const present = answerVersionOf(execution, question);
  const knownVersion = campo.versoes_conhecidas.get(knownVersionKey(phone, question));
  const based = protocol === 2 ? base_revision : knownVersion;
  if (based !== present) {
    throw conflict('Esta resposta foi alterada em outro aparelho.', 'OFFLINE_REVISION_CONFLICT');
  }
  if (isNew) assertNotAnswered(record, question.id);
  const answer = saveAnswer(clock, record, question, payload);
  campo.versoes_conhecidas.set(knownVersionKey(phone, question), answerVersionOf(execution, question));
  const confirmed = {
    ...answer,
    offline_receipt: {
      state: 'CONFIRMED',
      protocol,
      operation_id,
      base_revision,
      response_id: answer.id,
      result_revision: baseRevisionOf(protocol, execution, question),
    },
  };
  campo.respostas_offline.set(operation_id, confirmed);
  return confirmed;
}

function parseOfflineOperation(value: unknown) {
  const { operation_id, protocol, base_revision } = isRecord(value) ? value : {};
  const isSound =
    isUuid(operation_id) && (protocol === 1 || protocol === 2) && typeof base_revision === 'string';
  if (!isSound) throw refusedValue('A resposta offline não pôde ser lida.');
  return { operation_id, protocol: protocol as Protocol, base_revision };
}
