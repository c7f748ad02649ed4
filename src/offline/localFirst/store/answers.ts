/** What the worker enters: each answer by itself, the final observation, and where they began. */
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { answerHasContent } from '../../../form/answers';
import { normalizeGeolocationCapture } from '../../../form/positions/geolocation';
import { isMediaQuestion } from '../../../form/questionTypes';
import type { AnswerPayload, GeolocationCapture } from '../../../form/records/executionRecords';
import type { AnswerIntent } from '../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import type { AnswerRecord } from '../records/answer';
import type { HeadRecord } from '../records/head';
import { isQuestionAnswered, normalizeAnswerPayload } from '../storedAnswers';
import { answerPayloadToIntent } from '../values/intents';
import type { StoreTransaction } from './transaction';

interface SaveOptions {
  /** The worker emptied the answer by hand, though nothing was stored of it. */
  explicitClear?: boolean;
  /** The worker's lists show the execution from its first answer on. */
  trackActive?: boolean;
}

/** Reads and writes two records and no more, however many questions the form has. */
export async function save(tx: StoreTransaction, given: AnswerPayload, options: SaveOptions = {}) {
  const head = await tx.editableHead();
  const record = await tx.answer(head, given.pergunta_id);
  const { question, reconciliation } = record;
  // a photo, signature or file comes as media; only what is remarked on it is an answer
  if (isMediaQuestion(question) && !('observacao' in given)) throwCoded('OFFLINE_MEDIA_USE_MEDIA_API');
  const payload = normalizeAnswerPayload(question, given);
  const intent = intentOf(record, payload, options.explicitClear === true);
  const mustClear =
    intent?.operation === 'CLEAR' && reconciliation && reconciliation.intent.operation !== 'CLEAR';
  if (sameJsonContent(payload, record.payload) && !mustClear) return savedAnswer(head, record, payload);

  const answered = isMediaQuestion(question) ? record.answered : isQuestionAnswered(question, payload);
  const next: HeadRecord = {
    ...head,
    answered: head.answered + Number(answered) - Number(record.answered),
    started: head.started || intent !== null,
  };
  tx.put(tx.keys.answer(question.id), {
    ...record,
    payload,
    answered,
    ...(intent && { dbFirstIntent: intent }),
    ...(intent && reconciliation && { reconciliation: { ...reconciliation, intent } }),
  } satisfies AnswerRecord);
  tx.put(tx.keys.head, next);
  if (options.trackActive && next.started && !head.started) await tx.activate();
  return savedAnswer(next, record, payload);
}

/** Null for an empty answer in place of an empty one: nothing was done to it. */
function intentOf(
  { question, payload: before, reconciliation }: AnswerRecord,
  payload: AnswerPayload,
  explicitClear: boolean,
): AnswerIntent | null {
  if (answerHasContent(question, payload)) return answerPayloadToIntent(question, payload);
  const isClearing =
    explicitClear || answerHasContent(question, before) || reconciliation?.base_cell.state === 'VALUE';
  return isClearing ? { operation: 'CLEAR' } : null;
}

function savedAnswer(
  { answered, started, question_ids }: HeadRecord,
  { question }: AnswerRecord,
  payload: AnswerPayload,
) {
  return { answered, total: question_ids.length, started, payload, question };
}

/** Null is a word, too: once it was saved, the server is told that there is none. */
export async function saveFinalObservation(
  tx: StoreTransaction,
  text: string | null,
): Promise<string | null> {
  const observation = normalizeFinalObservation(text);
  const head = await tx.editableHead();
  if (head.observacao_final === observation) return observation;
  const started = head.started || observation !== null;
  tx.put(tx.keys.head, { ...head, observacao_final: observation, started } satisfies HeadRecord);
  if (started) await tx.activate();
  return observation;
}

/** The first position that was recorded stays. */
export async function recordStartGeolocation(
  tx: StoreTransaction,
  given: GeolocationCapture,
): Promise<GeolocationCapture | null> {
  const capture = normalizeGeolocationCapture(given);
  const head = await tx.editableHead();
  if (head.geolocalizacao_inicio || !capture) return head.geolocalizacao_inicio ?? null;
  tx.put(tx.keys.head, { ...head, geolocalizacao_inicio: capture } satisfies HeadRecord);
  return capture;
}
