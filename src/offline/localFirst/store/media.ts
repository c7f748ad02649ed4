/**
 * Records which photos, signatures and files belong to which question. Their bytes are in the phone's media store. A
 * camera photo is recorded before it is copied there, so that it can be recovered if the app is killed.
 */
import { sanitizeFileName, validateAttachmentFile } from '../../../form/fileChecks';
import { isAcceptedByServer } from '../../../form/localFirstState';
import { isMediaQuestion } from '../../../form/questionTypes';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { MediaType, PackageMediaItem } from '../../../form/records/uploadRecords';
import { CodedError, throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid, randomUuid } from '../../../text/data/identifiers';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../vault/nativeMediaBridge';
import type { HeadRecord } from '../records/head';
import { type MediaIndexItem, type PendingCapture, toPackageMediaItem } from '../records/media';
import { isDiscardedByServer } from '../upload/dispositions';
import { loadDraftCheckpoint } from './sending/drafts';
import type { StoreTransaction } from './transaction';

/**
 * Counts the media of all questions in the execution. Items about to be replaced are left out, so
 * a signature can still be replaced when the index holds 250 items.
 */
const MAX_MEDIA_ITEMS = 250;

export interface CameraCapture {
  id?: string;
  questionId: string;
  /**
   * Identifies the photo across repeated calls: a later call with this name must have the same
   * question, size and hash.
   */
  captureName: string;
  mime?: string;
  size: number;
  sha256: string;
  capturedAt?: string | null;
  latitude?: number | null;
  longitude?: number | null;
  /**
   * Makes the check of the limits ignore the photos that the question already has. The wish is
   * also kept in the pending record.
   */
  replaceExistingForQuestion?: boolean;
  /**
   * If undefined, an error recorded earlier stays.
   */
  lastError?: string;
}

/**
 * Records a camera photo that isn't stored yet. If the execution already has the photo, returns that as
 * `committedItem`.
 */
export async function registerPendingMedia(tx: StoreTransaction, capture: CameraCapture) {
  const head = await tx.readEditableExecutionHead();
  const { questionId, captureName, size, sha256 } = capture;
  const { question } = await tx.readAnswer(head, questionId);
  const isValid =
    CAMERA_CAPTURE_NAME_PATTERN.test(captureName) &&
    isSha256Hex(sha256) &&
    Number.isSafeInteger(size) &&
    size > 0;
  if (!isValid) throwCoded('OFFLINE_MEDIA_DESCRIPTOR_INVALID');
  if (!acceptsMediaOfType(question, 'FOTO')) throwCoded('OFFLINE_MEDIA_UNSUPPORTED_QUESTION');

  // The index lists stored media, the pending record photos that may still have to be copied. The
  // index is searched first, so a photo that is in both counts as stored.
  const [index, pending] = await Promise.all([tx.readMediaIndex(head), tx.readPendingCaptures(head)]);
  const { mediaPending: pendingKey } = tx.keys;
  // A capture name that comes back with another question, size or hash belongs to another photo,
  // and is refused instead of overwriting the first.
  const isSame = (held: { question_id: string; size: number; sha256: string }) =>
    held.question_id === questionId && held.size === size && held.sha256 === sha256;
  const committedItem = index.items.find(({ name }) => name === captureName) ?? null;
  if (committedItem) {
    if (committedItem.tipo !== 'FOTO' || !isSame(committedItem)) throwCoded('MEDIA_CAPTURE_REUSED');
    // A stored photo needs no recovery, so a pending entry left under its name is dropped. If
    // there is none, nothing is written.
    const items = pending.items.filter(({ capture_name }) => capture_name !== captureName);
    if (items.length < pending.items.length) tx.put(pendingKey, { ...pending, items });
    return { alreadyCommitted: true, committedItem, pendingKey, item: null, items };
  }

  const known = pending.items.find(({ capture_name }) => capture_name === captureName);
  if (known && !isSame(known)) throwCoded('MEDIA_CAPTURE_REUSED');
  // The limits are checked only when a photo is first recorded. A repeated call, for example to
  // add an error, must not fail because the question has become full since then.
  if (!known) {
    const held = index.items.filter(isSameQuestionAndType({ question_id: questionId, tipo: 'FOTO' }));
    const file = { name: captureName, type: capture.mime ?? '', size };
    validateAttachmentFile(question, 'FOTO', file, capture.replaceExistingForQuestion ? 0 : held.length);
  }
  const item = known ? withLastCaptureError(known, capture.lastError) : createPendingCapture(capture);
  const items = known
    ? pending.items.map((other) => (other === known ? item : other))
    : [...pending.items, item];
  // True for a new capture, as `known` is undefined then, but for a known one only if its error
  // changed.
  if (item !== known) tx.put(pendingKey, { ...pending, items });
  return { alreadyCommitted: false, committedItem: null, pendingKey, item, items };
}

/**
 * Returns the same object if there is nothing new to record; `registerPendingMedia` relies on this
 * identity to skip the write.
 */
const withLastCaptureError = (capture: PendingCapture, lastError?: string) =>
  lastError === undefined || lastError === capture.last_error
    ? capture
    : { ...capture, last_error: lastError };

function createPendingCapture(capture: CameraCapture): PendingCapture {
  const { latitude, longitude, lastError } = capture;
  // A missing or empty type becomes `image/jpeg`. Coordinates are compared with null, so that a
  // latitude of 0 is kept; a missing one leaves no field in the record.
  return {
    id: capture.id ?? randomUuid(),
    question_id: capture.questionId,
    tipo: 'FOTO',
    capture_name: capture.captureName,
    mime: capture.mime || 'image/jpeg',
    size: capture.size,
    sha256: capture.sha256,
    captured_at: capture.capturedAt ?? null,
    ...(latitude != null && { latitude }),
    ...(longitude != null && { longitude }),
    ...(capture.replaceExistingForQuestion && { replace_existing_for_question: true }),
    created_at: new Date().toISOString(),
    ...(lastError !== undefined && { last_error: lastError }),
  };
}

export async function removePendingMedia(
  tx: StoreTransaction,
  { id, captureName, questionId }: { id?: string; captureName?: string; questionId?: string },
) {
  const pending = await tx.readPendingCaptures(await tx.readEditableExecutionHead());
  // The question decides only if neither an id nor a name is given, and then all its pending
  // photos go. With an id and a question, only the photo with that id goes.
  const isWanted = (item: PendingCapture) =>
    (id !== undefined && item.id === id) ||
    (captureName !== undefined && item.capture_name === captureName) ||
    (id === undefined && captureName === undefined && item.question_id === questionId);
  const items = pending.items.filter((item) => !isWanted(item));
  const { mediaPending: pendingKey } = tx.keys;
  if (items.length < pending.items.length) tx.put(pendingKey, { ...pending, items });
  return { pendingKey, items };
}

/** To be called when the phone's media store has the bytes. */
export async function saveMediaAttachment(
  tx: StoreTransaction,
  { questionId, item, hasPreview }: { questionId: string; item: PackageMediaItem; hasPreview: boolean },
  {
    replaceExistingForQuestion = false,
    trackActive = false,
  }: { replaceExistingForQuestion?: boolean; trackActive?: boolean } = {},
) {
  const head = await tx.readEditableExecutionHead();
  const record = await tx.readAnswer(head, questionId);
  const { question } = record;
  if (!acceptsMediaOfType(question, item.tipo)) throwCoded('OFFLINE_MEDIA_UNSUPPORTED_QUESTION');
  // The item carries its own question id, which must agree with the question that was checked
  // above; otherwise the media would be counted for one question and listed under another.
  const isValid =
    item.question_id === questionId &&
    [item.media_id, item.client_upload_id].every(isUuid) &&
    isSha256Hex(item.sha256);
  if (!isValid) throwCoded('OFFLINE_MEDIA_DESCRIPTOR_INVALID');

  const index = await tx.readMediaIndex(head);
  const { answered, question_ids } = head;
  // this file was stored before, but the app was killed or the shell's response was lost: the new bytes are a duplicate
  // to delete
  if (index.items.some(({ client_upload_id }) => client_upload_id === item.client_upload_id)) {
    // Nothing is written, as the earlier save has already updated the answer and the head. The id
    // returned for deletion is that of the new item, not of the stored one.
    return { items: index.items, replacedMediaIds: [item.media_id], answered, total: question_ids.length };
  }
  // a question has only one signature: a new one replaces it
  const replaces = replaceExistingForQuestion || item.tipo === 'ASSINATURA';
  // Replacement is limited to the same question and type: a new signature leaves the photos that
  // accompany it. The replaced items don't count against the limits either, so with one signature
  // held the count passed is 0, not 1.
  const own = index.items.filter(isSameQuestionAndType(item));
  const file = { name: item.name, type: item.mime, size: item.size };
  validateAttachmentFile(question, item.tipo, file, replaces ? 0 : own.length);
  const replacedMediaIds = replaces ? own.map(({ media_id }) => media_id) : [];
  await assertMediaNotInUnconfirmedDraft(tx, head, replacedMediaIds);
  // `own` holds the very objects of the index, so comparing by identity is enough.
  const kept = replaces ? index.items.filter((held) => !own.includes(held)) : index.items;
  if (kept.length >= MAX_MEDIA_ITEMS) {
    const reason = `O limite de ${MAX_MEDIA_ITEMS} fotos e arquivos foi atingido.`;
    throw new CodedError('OFFLINE_MEDIA_PACKAGE_LIMIT', reason);
  }

  // Nothing is uploaded yet; `updateMediaUploadState` fills in the last three fields while the
  // execution is sent.
  const saved: MediaIndexItem = {
    ...toPackageMediaItem(item),
    name: sanitizeFileName(item.name),
    has_preview: hasPreview,
    uploaded_bytes: 0,
    staged: false,
    session_id: null,
  };
  const items = [...kept, saved];
  // Counts a question once. The first file for a file question raises the count by 1; a second
  // file, or a photo that only accompanies it, adds 0.
  const becomesAnswered = isAnsweredByMediaType(question, item.tipo) && !record.answered;
  if (becomesAnswered) tx.put(tx.keys.answer(questionId), { ...record, answered: true });
  // Saved media start the execution even if they don't answer the question.
  const next: HeadRecord = { ...head, answered: answered + Number(becomesAnswered), started: true };
  tx.put(tx.keys.mediaIndex, { ...index, items });
  tx.put(tx.keys.head, next);
  // Uses the sanitized name, because that is the one in the index, where `registerPendingMedia`
  // will look for the photo.
  await removePendingCapture(tx, head, saved.name);
  // `head` is still the record as it was read, so this holds only for the entry that starts the
  // execution. In `next`, `started` is already true.
  if (trackActive && !head.started) await tx.addExecutionToActiveIndex();
  return {
    items,
    replacedMediaIds,
    answered: next.answered,
    total: question_ids.length,
  };
}

/** To be called when the media index contains the photo. */
async function removePendingCapture(tx: StoreTransaction, head: HeadRecord, name: string): Promise<void> {
  const pending = await tx.readPendingCaptures(head);
  const items = pending.items.filter(({ capture_name }) => capture_name !== name);
  if (items.length < pending.items.length) tx.put(tx.keys.mediaPending, { ...pending, items });
}

export async function removeMediaAttachment(
  tx: StoreTransaction,
  { questionId, mediaId }: { questionId: string; mediaId: string },
) {
  const head = await tx.readEditableExecutionHead();
  const record = await tx.readAnswer(head, questionId);
  const index = await tx.readMediaIndex(head);
  // An id that belongs to another question counts as not found, and then nothing is written.
  const item = index.items.find((held) => held.media_id === mediaId && held.question_id === questionId);
  if (!item) return { removed: false, mediaId: null, items: index.items, answered: head.answered };
  await assertMediaNotInUnconfirmedDraft(tx, head, [mediaId]);
  // Once `updateMediaUploadState` has marked an item as staged, it can't be removed here.
  if (item.staged) throwCoded('LOCALFIRST_MEDIA_ALREADY_SYNCED');

  const items = index.items.filter((held) => held !== item);
  // A media question is answered by what remains, so removing one of two files leaves it answered.
  // Other questions keep their state: without this distinction, removing the photo beside a text
  // answer would mark the text as unanswered.
  const answered = isMediaQuestion(record.question)
    ? items.some(
        (held) => held.question_id === questionId && isAnsweredByMediaType(record.question, held.tipo),
      )
    : record.answered;
  if (answered !== record.answered) tx.put(tx.keys.answer(questionId), { ...record, answered });
  // The count changes by the difference between the new and the old state: if the only file of the
  // only answered question goes, 1 + 0 − 1 = 0. The execution still counts as started.
  const next = {
    ...head,
    answered: head.answered + Number(answered) - Number(record.answered),
    started: true,
  };
  tx.put(tx.keys.mediaIndex, { ...index, items });
  tx.put(tx.keys.head, next satisfies HeadRecord);
  return { removed: true, mediaId, items, answered: next.answered };
}

/**
 * Takes the item first and returns the test, so that it can be passed to `filter`.
 */
const isSameQuestionAndType =
  ({ question_id, tipo }: Pick<MediaIndexItem, 'question_id' | 'tipo'>) =>
  (held: MediaIndexItem) =>
    held.question_id === question_id && held.tipo === tipo;

/** Whether media of this type answer the question, instead of only accompanying the answer. */
const isAnsweredByMediaType = (question: FormQuestion, type: MediaType) =>
  question.tipo_pergunta_codigo === type;

/** Questions of any type may ask for photos besides the answer. */
const acceptsMediaOfType = (question: FormQuestion, type: MediaType) =>
  isAnsweredByMediaType(question, type) || (question.exige_foto === true && type === 'FOTO');

/** Media of an unconfirmed draft can't be removed: the draft is sent again unchanged, and refers to them. */
async function assertMediaNotInUnconfirmedDraft(
  tx: StoreTransaction,
  head: HeadRecord,
  mediaIds: string[],
): Promise<void> {
  // A save that replaces nothing ends here, without reading the draft.
  if (mediaIds.length === 0) return;
  const draft = await loadDraftCheckpoint(tx, head);
  // A receipt confirms the draft, so its media no longer prevent a removal. Neither does a missing
  // draft or a package without media.
  const carried = draft && !draft.receipt ? (draft.request.original_package.media_items ?? []) : [];
  if (carried.some(({ media_id }) => mediaIds.includes(media_id)))
    throwCoded('DBFIRST_DRAFT_MEDIA_REPLAY_PENDING');
}

export async function updateMediaUploadState(
  tx: StoreTransaction,
  {
    mediaId,
    sessionId,
    uploadedBytes,
    staged,
  }: { mediaId: string; sessionId?: string; uploadedBytes?: number; staged?: boolean },
): Promise<MediaIndexItem | null> {
  const head = await tx.readExecutionHead();
  // Progress may be recorded only in these states; in others the call fails before the index is
  // read.
  const isBeingSent = ['AGUARDANDO_SINCRONIZACAO', 'SINCRONIZANDO', 'ERRO_RECUPERAVEL'].includes(head.state);
  if (!isBeingSent) throwCoded('LOCALFIRST_NOT_SENDABLE');
  const index = await tx.readMediaIndex(head);
  const held = index.items.find(({ media_id }) => media_id === mediaId);
  // Null tells the caller that the index no longer has the item.
  if (!held) return null;
  // Values that aren't given stay as they are, while 0 and false are accepted: `uploadedBytes: 0`
  // restarts the count. A session can be replaced, but not cleared.
  const item: MediaIndexItem = {
    ...held,
    session_id: sessionId ?? held.session_id,
    uploaded_bytes: uploadedBytes ?? held.uploaded_bytes,
    staged: staged ?? held.staged,
  };
  tx.put(tx.keys.mediaIndex, {
    ...index,
    items: index.items.map((other) => (other === held ? item : other)),
  });
  return item;
}

/**
 * Removes the records of media that the server has received, and returns their ids so that the bytes can be deleted. If
 * the server discarded the upload, the media stay on the phone, like the answers.
 */
export async function consumeConfirmedMediaPurgeIds(tx: StoreTransaction): Promise<string[]> {
  const head = await tx.readExecutionHead();
  if (!isAcceptedByServer(head)) return [];
  // `dbReceipt` is looked up only for a head of version 2. The receipt of the package is stored
  // under a key derived from the packet's.
  const [receipt, packageReceipt, packet] = await Promise.all([
    head.version === 2 ? tx.get(tx.keys.dbReceipt) : null,
    tx.get(`${tx.keys.packet}:receipt`),
    tx.get(tx.keys.packet) as Promise<{ media_items?: PackageMediaItem[] } | null>,
  ]);
  // Either receipt is enough, but if the first one says that the upload was discarded, the media
  // stay even if the package has a receipt.
  if ((receipt === null && packageReceipt === null) || isDiscardedByServer(receipt)) return [];
  // Only media listed in the stored packet count as sent. Without a packet or a list the set is
  // empty, and nothing is removed.
  const sent = new Set((packet?.media_items ?? []).map(({ media_id }) => media_id));
  const index = await tx.readMediaIndex(head);
  const kept = index.items.filter(({ media_id }) => !sent.has(media_id));
  if (kept.length < index.items.length) tx.put(tx.keys.mediaIndex, { ...index, items: kept });
  // With A, B and C in the index and A and B in the packet, C stays and the ids of A and B are
  // returned. Once the index is written, a repeated call no longer finds them, so the caller must
  // use this result to delete the bytes.
  return index.items.filter((item) => !kept.includes(item)).map(({ media_id }) => media_id);
}
