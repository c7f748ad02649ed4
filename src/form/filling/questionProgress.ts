/** Whether the answer to a question is only entered, stored on this phone, being sent, or confirmed by the server. */
import type { StoredAnswer } from '../answers';
import { isMediaQuestion, isMediaType } from '../questionTypes';
import type { AnswerPayload } from '../records/executionRecords';
import type { FormQuestion } from '../records/formRecords';
import type { MediaType } from '../records/uploadRecords';
import { isDraftAnswered, type StoredMedia } from './draftContent';
import { draftFromAnswer } from './draftValues';
import { isLocalAnswerId } from './localAnswerIds';

export interface QuestionProgress {
  /** An answer is stored, on this phone or on the server. */
  stored: boolean;
  confirmed: boolean;
  /** The answer still has to reach the server. */
  pending: boolean;
  conflict: boolean;
  /** The user has entered more than is stored. */
  unsaved: boolean;
}

export interface ProgressAnswer extends StoredAnswer {
  id: string;
  /** State in the outbox; missing if the answer wasn't sent through the outbox. */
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
  /** A newer answer, entered after this one was queued. */
  next_draft?: AnswerPayload;
  offline_receipt?: Delivery;
}

interface KnownState {
  answer: ProgressAnswer | undefined;
  operation: ProgressOperation | undefined;
  media: StoredMedia;
  isUnsaved: boolean;
  isQueued: boolean;
  isVerified: boolean;
}

export function computeQuestionProgress(question: FormQuestion, known: KnownState): QuestionProgress {
  const { answer, operation, media, isUnsaved, isQueued, isVerified } = known;
  const isUnconfirmed = operation !== undefined && operation.state !== 'CONFIRMED';
  const isReceived = operation !== undefined && isOperationConfirmedByReceipt(operation);
  const queueState = answer?._outbox_state;
  const isWaiting = queueState !== undefined && queueState !== 'CONFIRMED' && !isReceived;
  const pending = isUnconfirmed || isQueued || isWaiting;

  const isMediaStored = hasStoredMedia(question, media);
  const latest = applyQueuedAnswer(answer, operation);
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

/** Whether the server confirmed exactly this operation, not an earlier answer to the question. */
function isOperationConfirmedByReceipt({
  offline_receipt: receipt,
  ...operation
}: ProgressOperation): boolean {
  return (
    receipt?.state === 'CONFIRMED' &&
    operation.state === 'CONFIRMED' &&
    receipt.operation_id === operation.operation_id &&
    receipt.protocol === operation.protocol &&
    receipt.response_id === operation.response_id &&
    receipt.base_revision === operation.base_revision
  );
}

/** Shows the queued answer in place of the server's, until the server returns the new one. */
function applyQueuedAnswer(
  answer: ProgressAnswer | undefined,
  operation: ProgressOperation | undefined,
): StoredAnswer | undefined {
  if (!operation) return answer;
  if (operation.state !== 'CONFIRMED') return { ...answer, ...operation.payload, ...operation.next_draft };
  const isOutdated = isOperationConfirmedByReceipt(operation) && (!answer || answer._outbox_state);
  return isOutdated ? { ...answer, ...operation.payload } : answer;
}

const IS_STORED: Record<MediaType, (media: StoredMedia) => boolean> = {
  FOTO: ({ photos }) => photos.length > 0,
  ASSINATURA: ({ signature }) => Boolean(signature),
  ARQUIVO: ({ files }) => files.length > 0,
};

function hasStoredMedia(question: FormQuestion, media: StoredMedia): boolean {
  const type = question.tipo_pergunta_codigo;
  return isMediaType(type) && IS_STORED[type](media);
}
