/** Hands what was picked, photographed or drawn to the phone's own store, which keeps it until the execution is sent. */
import type { DraftFile } from '../../../form/filling/answerDraft';
import type { FormQuestion } from '../../../form/formRecords';
import type { CapturedMedia } from '../../../offline/localFirst/runner/mediaCustody';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../../offline/vault/nativeMediaBridge';
import { bytesToBase64 } from '../../../text/data/base64';
import { sha256Hex } from '../../../text/data/digests';
import { requireIdentity } from '../saving/requireIdentity';
import type { RunnerStore } from '../session/RunnerStore';
import type { RunnerWorld } from '../session/runnerWorld';
import type { StartGate } from '../start/StartGate';
import { base64DataUrl, photoFileName } from './draftFiles';
import { makeOfflineThumbnail } from './offlineThumbnail';

/**
 * Counted in bytes, 524,288 in all: a signature of exactly that size still serves as its own
 * preview, and one byte more leaves it without.
 */
const MAX_SIGNATURE_PREVIEW_BYTES = 512 * 1024;

interface PhoneContext {
  store: RunnerStore;
  world: RunnerWorld;
  gate: StartGate;
}

/**
 * Stores a photo or file through keep and only then drops it from the draft. If storing throws,
 * the steps after it don't run, so the draft entry is not dropped here.
 */
export async function keepFileOnPhone(
  context: PhoneContext,
  question: FormQuestion,
  { id, kind, file }: DraftFile & { file: File },
): Promise<void> {
  const { store, world } = context;
  const identity = requireIdentity(world);
  const bytes = new Uint8Array(await file.arrayBuffer());
  const isFile = kind === 'ARQUIVO';
  // A file may come with an empty type, so an ARQUIVO falls back to generic bytes and anything
  // else to JPEG.
  const mime = file.type || (isFile ? 'application/octet-stream' : 'image/jpeg');
  const name = isFile ? file.name : photoFileName(file.name, mime);
  const capturedAt = new Date().toISOString();

  // Tested on the final name, after photoFileName may have trimmed it or added an extension; the
  // same name later finds the capture to clear.
  if (!isFile && CAMERA_CAPTURE_NAME_PATTERN.test(name)) {
    // from here on the photo outlives the app: it is found again when the execution is opened next
    const { items: captures } = await world.phone.registerLocalFirstPendingMedia(
      identity,
      world.executionId,
      {
        id,
        questionId: question.id,
        captureName: name,
        mime,
        size: bytes.length,
        sha256: await sha256Hex(bytes),
        capturedAt,
      },
    );
    // Only the captures are new here; the items are passed back as they stand.
    store.tell({ type: 'localMediaRead', items: store.read().media.items, captures });
  }
  await keep(
    context,
    {
      questionId: question.id,
      mediaType: kind,
      name,
      mime,
      bytes,
      previewBytes: isFile ? null : await makeOfflineThumbnail(bytes, mime),
      capturedAt,
    },
    { pendingId: id },
  );
  const { captures, captureErrors } = store.read().media;
  const { [name]: _, ...errors } = captureErrors;
  // A capture leaves the list when either its name or its id matches the stored file.
  store.tell({
    type: 'localMediaRead',
    items: store.read().media.items,
    captures: captures.filter((capture) => capture.capture_name !== name && capture.id !== id),
  });
  store.tell({ type: 'recoveryEnded', errors });
  store.tell({ type: 'fileDropped', questionId: question.id, fileId: id });
}

export async function keepSignatureOnPhone(
  context: PhoneContext,
  questionId: string,
  image: File,
): Promise<void> {
  const bytes = new Uint8Array(await image.arrayBuffer());
  // Asks the phone's store to replace the signature that the question already had, which
  // keepFileOnPhone does not ask for its files.
  await keep(
    context,
    {
      questionId,
      mediaType: 'ASSINATURA',
      name: 'assinatura.png',
      mime: 'image/png',
      bytes,
      previewBytes: bytes.length <= MAX_SIGNATURE_PREVIEW_BYTES ? bytes : null,
      capturedAt: new Date().toISOString(),
    },
    { replaceExistingForQuestion: true },
  );
}

async function keep(
  { store, world, gate }: PhoneContext,
  media: CapturedMedia,
  options: { pendingId?: string; replaceExistingForQuestion?: boolean },
): Promise<void> {
  const { items, savedItem } = await world.phone.saveLocalFirstMedia(
    requireIdentity(world),
    world.executionId,
    media,
    options,
  );
  // Reached only once the phone's store has accepted the media; a failed save throws before it.
  gate.workStored();
  if (savedItem && media.previewBytes) {
    const url = base64DataUrl(bytesToBase64(media.previewBytes), previewType(media.mediaType));
    // Told before the new items, so the preview is in place when the item appears in the list.
    store.tell({ type: 'previewRead', mediaId: savedItem.media_id, url });
  }
  store.tell({ type: 'localMediaRead', items });
  world.announceLocalProgress();
}

/**
 * Gives the type of the preview bytes, not of the media: a photo stored as image/webp still has
 * its preview labelled image/jpeg.
 */
export const previewType = (type: CapturedMedia['mediaType']) =>
  type === 'ASSINATURA' ? 'image/png' : 'image/jpeg';
