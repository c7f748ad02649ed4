/** The answers of an execution: at most one for each question of its frozen form. */
import { randomUUID } from 'node:crypto';
import { canonicalizeAnswerOptions, normalizeFinalObservation } from '../../../../src/form/answerChecks';
import { allIdsOf } from '../../../../src/form/formItems';
import { answerValueFieldOf } from '../../../../src/form/questionTypes';
import type {
  AnswerPayload,
  ExecutionAnswer,
  ExecutionRecord,
} from '../../../../src/form/records/executionRecords';
import {
  type FormQuestion,
  parseFormSnapshot,
  type RawFormSnapshot,
} from '../../../../src/form/records/formRecords';
import { answerScorePoints } from '../../../../src/form/scores/scoring';
import { canonicalJson } from '../../../../src/text/data/canonicalJson';
import { isRecord } from '../../../../src/text/data/records';
import type { Clock } from '../../clock';
import { conflict, refusedValue } from '../../http/failures';
import { checked } from '../checked';

export const listQuestions = (form: RawFormSnapshot | null): FormQuestion[] =>
  parseFormSnapshot(form).secoes.flatMap(({ questions }) => questions);

/**
 * Accepts whichever of the question's ids the caller holds. Stored answers are looked up by one id
 * only, so go on with the `id` of the returned question rather than the one that was passed in. An
 * id of another type than string matches nothing and is refused like an unknown one.
 */
export function findQuestion({ formulario_snapshot }: ExecutionRecord, id: unknown): FormQuestion {
  const question = listQuestions(formulario_snapshot).find((candidate) =>
    allIdsOf(candidate).some((known) => known === id),
  );
  if (!question) throw refusedValue('Esta pergunta não faz parte do formulário.', 'pergunta_id');
  return question;
}

export const findAnswer = ({ respostas }: ExecutionRecord, questionId: string): ExecutionAnswer | undefined =>
  respostas.find(({ pergunta_id }) => pergunta_id === questionId);

export function assertNotAnswered(record: ExecutionRecord, questionId: string): void {
  if (findAnswer(record, questionId)) {
    throw conflict('Esta pergunta já foi respondida em outro aparelho.', 'ANSWER_EXISTS');
  }
}

/** Parses a submitted answer. It may be empty, as photos and signatures are attached to an answer, too. */
export function parseAnswer(question: FormQuestion, body: unknown): AnswerPayload {
  // A body that isn't a record counts as an empty answer instead of failing.
  const members = isRecord(body) ? body : {};
  const field = answerValueFieldOf(question);
  // Takes just the one value member that fits the question's type, so values sent under other
  // members are dropped. A missing value becomes an empty list for `opcao_ids` and null otherwise.
  // Types without a value member carry only the observation.
  const given = {
    pergunta_id: question.id,
    ...(field && { [field]: members[field] ?? (field === 'opcao_ids' ? [] : null) }),
    observacao: members.observacao ?? null,
  };
  const { observacao, ...value } = checked(() => canonicalizeAnswerOptions(question, given as AnswerPayload));
  // The observation was checked together with the value, and is dropped only now if the question
  // doesn't permit one.
  return question.permite_observacao ? { ...value, observacao } : value;
}

export const parseFinalObservation = (text: unknown) => checked(() => normalizeFinalObservation(text));

export type AnswerContent = Omit<ExecutionAnswer, 'id' | 'execucao_id' | 'respondido_em' | 'updated_at'>;

/** The stored answer without its id, execution and dates. */
export function buildAnswerContent(question: FormQuestion, payload: AnswerPayload): AnswerContent {
  const isChosen = (id: string) => id === payload.opcao_id || payload.opcao_ids?.includes(id);
  // Copies id and wording of the chosen options into the answer. An option without a `snapshot_id`
  // uses its own id there, as the question does above.
  return {
    ...payload,
    snapshot_pergunta_id: question.snapshot_id ?? question.id,
    opcoes: question.options
      .filter(({ id }) => isChosen(id))
      .map(({ id, snapshot_id = id, descricao }) => ({ id, id_original: id, snapshot_id, descricao })),
    nota_obtida: answerScorePoints(question, payload),
    deleted_at: null,
  };
}

/**
 * Replaces the earlier answer. If nothing has changed, the date stays, too, as open screens reload answers with a new
 * date.
 */
export function saveAnswer(
  clock: Clock,
  record: ExecutionRecord,
  question: FormQuestion,
  payload: AnswerPayload,
): ExecutionAnswer {
  const held = findAnswer(record, question.id);
  const content = buildAnswerContent(question, payload);
  // Laying the new content over the held answer leaves id, execution and dates equal on both sides
  // of the comparison, so only a change in content counts.
  const changed = { ...held, ...content };
  if (held && canonicalJson(changed) === canonicalJson(held)) return held;
  const now = clock.timestamp();
  // Id and first answer date survive a replacement, and only `updated_at` moves. Media point to
  // the answer by its id, so a new id would detach them.
  const answer: ExecutionAnswer = {
    ...content,
    id: held?.id ?? randomUUID(),
    execucao_id: record.id,
    respondido_em: held?.respondido_em ?? now,
    updated_at: now,
  };
  // Builds a new array in which the replacement keeps the position of the earlier answer. The
  // comparison by identity works because `held` was taken from this same array.
  record.respostas = held
    ? record.respostas.map((other) => (other === held ? answer : other))
    : [...record.respostas, answer];
  return answer;
}
