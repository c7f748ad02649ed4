/** Where the answer to one question is: in the fields, on this phone, on its way, or with the server. */
import type { StoredAnswer } from '../answers';
import { isMediaQuestion, isMediaType } from '../questionTypes';
import type { AnswerPayload } from '../records/executionRecords';
import type { FormQuestion } from '../records/formRecords';
import type { MediaType } from '../records/uploadRecords';
import { isDraftAnswered, type StoredMedia } from './draftContent';
import { draftFromAnswer } from './draftValues';
import { isLocalAnswerId } from './localAnswerIds';

export interface QuestionProgress {
  /** There is an answer, here or on the server. */
  stored: boolean;
  confirmed: boolean;
  /** On its way to the server. */
  pending: boolean;
  conflict: boolean;
  /** More was entered than is stored. */
  unsaved: boolean;
}

export interface ProgressAnswer extends StoredAnswer {
  id: string;
  /** Present where the answer came through the outbox. */
  _outbox_state?: string;
}

interface Delivery {
  operation_id: string;
  protocol: number;
  response_id: string | null;
  base_revision: string;
  state: string;
}

export interface ProgressOperation extends Delivery {
  question_id: string;
  payload: AnswerPayload;
  /** What was answered since. */
  next_draft?: AnswerPayload;
  offline_receipt?: Delivery;
}

interface Known {
  answer: ProgressAnswer | undefined;
  operation: ProgressOperation | undefined;
  media: StoredMedia;
  isUnsaved: boolean;
  isQueued: boolean;
  isVerified: boolean;
}

export function questionProgress(question: FormQuestion, known: Known): QuestionProgress {
  const { answer, operation, media, isUnsaved, isQueued, isVerified } = known;
  const isOnItsWay = operation !== undefined && operation.state !== 'CONFIRMED';
  const isReceived = operation !== undefined && hasReceipt(operation);
  const queueState = answer?._outbox_state;
  const isWaiting = queueState !== undefined && queueState !== 'CONFIRMED' && !isReceived;
  const pending = isOnItsWay || isQueued || isWaiting;

  const isMediaStored = hasOwnMedia(question, media);
  const latest = latestAnswer(answer, operation);
  const isAnswered = latest !== undefined && isDraftAnswered(question, draftFromAnswer(latest), media);
  const stored = isMediaStored || (isQueued && isMediaQuestion(question)) || isAnswered;

  const isFromServer = answer !== undefined && !isLocalAnswerId(answer.id) && !queueState;
  const isKnownToServer = isMediaStored || isReceived || isFromServer;
  return {
    stored,
    confirmed: isVerified && stored && !pending && !isUnsaved && isKnownToServer,
    pending,
    conflict: operation?.state === 'CONFLICT',
    unsaved: isUnsaved,
  };
}

/** The server confirmed exactly this operation, not an earlier answer to the question. */
function hasReceipt({ offline_receipt: receipt, ...operation }: ProgressOperation): boolean {
  return (
    receipt?.state === 'CONFIRMED' &&
    operation.state === 'CONFIRMED' &&
    receipt.operation_id === operation.operation_id &&
    receipt.protocol === operation.protocol &&
    receipt.response_id === operation.response_id &&
    receipt.base_revision === operation.base_revision
  );
}

/** What the outbox knows of an answer is newer than the answer, until the server has sent it anew. */
function latestAnswer(
  answer: ProgressAnswer | undefined,
  operation: ProgressOperation | undefined,
): StoredAnswer | undefined {
  if (!operation) return answer;
  if (operation.state !== 'CONFIRMED') return { ...answer, ...operation.payload, ...operation.next_draft };
  const isOutdated = hasReceipt(operation) && (!answer || answer._outbox_state);
  return isOutdated ? { ...answer, ...operation.payload } : answer;
}

const IS_STORED: Record<MediaType, (media: StoredMedia) => boolean> = {
  FOTO: ({ photos }) => photos.length > 0,
  ASSINATURA: ({ signature }) => Boolean(signature),
  ARQUIVO: ({ files }) => files.length > 0,
};

function hasOwnMedia(question: FormQuestion, media: StoredMedia): boolean {
  const type = question.tipo_pergunta_codigo;
  return isMediaType(type) && IS_STORED[type](media);
}
