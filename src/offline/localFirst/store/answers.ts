/** Stores what the worker enters: answers, the final observation and the position at the start. */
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
  /** Whether the worker has cleared the answer, even if none was stored. */
  explicitClear?: boolean;
  /** With the first answer, makes the worker's lists show the execution as begun. */
  trackActive?: boolean;
}

/** Fast for forms of any size, as it reads and writes only this answer and the execution's main record. */
export async function save(tx: StoreTransaction, given: AnswerPayload, options: SaveOptions = {}) {
  const head = await tx.readEditableExecutionHead();
  const record = await tx.readAnswer(head, given.pergunta_id);
  const { question, reconciliation } = record;
  // photos, signatures and files are stored as media: their payload can only hold a remark
  if (isMediaQuestion(question) && !('observacao' in given)) throwCoded('OFFLINE_MEDIA_USE_MEDIA_API');
  const payload = normalizeAnswerPayload(question, given);
  const intent = detectAnswerChange(record, payload, options.explicitClear === true);
  const mustClear =
    intent?.operation === 'CLEAR' && reconciliation && reconciliation.intent.operation !== 'CLEAR';
  if (sameJsonContent(payload, record.payload) && !mustClear)
    return buildAnswerSaveResult(head, record, payload);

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
  if (options.trackActive && next.started && !head.started) await tx.addExecutionToActiveIndex();
  return buildAnswerSaveResult(next, record, payload);
}

/** Null if the answer was empty and still is. */
function detectAnswerChange(
  { question, payload: before, reconciliation }: AnswerRecord,
  payload: AnswerPayload,
  explicitClear: boolean,
): AnswerIntent | null {
  if (answerHasContent(question, payload)) return answerPayloadToIntent(question, payload);
  const isClearing =
    explicitClear || answerHasContent(question, before) || reconciliation?.base_cell.state === 'VALUE';
  return isClearing ? { operation: 'CLEAR' } : null;
}

function buildAnswerSaveResult(
  { answered, started, question_ids }: HeadRecord,
  { question }: AnswerRecord,
  payload: AnswerPayload,
) {
  return { answered, total: question_ids.length, started, payload, question };
}

/** Null is stored and sent, to tell the server that there is no observation. */
export async function saveFinalObservation(
  tx: StoreTransaction,
  text: string | null,
): Promise<string | null> {
  const observation = normalizeFinalObservation(text);
  const head = await tx.readEditableExecutionHead();
  if (head.observacao_final === observation) return observation;
  const started = head.started || observation !== null;
  tx.put(tx.keys.head, { ...head, observacao_final: observation, started } satisfies HeadRecord);
  if (started) await tx.addExecutionToActiveIndex();
  return observation;
}

/** Keeps the first recorded position and ignores later ones. */
export async function recordStartGeolocation(
  tx: StoreTransaction,
  given: GeolocationCapture,
): Promise<GeolocationCapture | null> {
  const capture = normalizeGeolocationCapture(given);
  const head = await tx.readEditableExecutionHead();
  if (head.geolocalizacao_inicio || !capture) return head.geolocalizacao_inicio ?? null;
  tx.put(tx.keys.head, { ...head, geolocalizacao_inicio: capture } satisfies HeadRecord);
  return capture;
}
