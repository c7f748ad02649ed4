/** Saves photos, files and signatures in the phone's own store, which keeps them until the execution is sent. */
import type { FormQuestion } from '../../../../form/records/formRecords';
import type { CapturedMedia } from '../../../../offline/localFirst/runner/localMedia';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../../../offline/vault/nativeMediaBridge';
import { bytesToBase64 } from '../../../../text/data/base64';
import { sha256Hex } from '../../../../text/data/digests';
import { base64DataUrl, photoFileName } from '../../media/draftFiles';
import type { OpenForm } from '../../opened/openForm';
import { requireIdentity } from '../../saving/requireIdentity';
import type { StartGate } from '../../start/StartGate';
import type { PickedFile } from '../saveStrategy';
import { makeOfflineThumbnail } from './offlineThumbnail';

interface PhoneContext extends OpenForm {
  gate: StartGate;
}

/**
 * A File has an empty type if the browser can't tell it. A photo without a type is then stored as
 * image/jpeg, a document as application/octet-stream.
 */
const mimeTypeOf = ({ kind, file }: PickedFile) =>
  file.type || (kind === 'ARQUIVO' ? 'application/octet-stream' : 'image/jpeg');

/**
 * Registering and storing both use this name, so that a capture and its error can be found under
 * the same key.
 */
const fileNameOf = (picked: PickedFile) =>
  picked.kind === 'ARQUIVO' ? picked.file.name : photoFileName(picked.file.name, mimeTypeOf(picked));

/** Registers a camera photo before it is stored, so that it can be recovered if the app ends meanwhile. */
export async function registerCameraPhoto(
  { store, deps }: PhoneContext,
  question: FormQuestion,
  picked: PickedFile,
): Promise<void> {
  const name = fileNameOf(picked);
  // Returns before the bytes are read, so that other files don't take up memory here.
  if (picked.kind !== 'FOTO' || !CAMERA_CAPTURE_NAME_PATTERN.test(name)) return;
  const bytes = new Uint8Array(await picked.file.arrayBuffer());
  const { items: captures } = await deps.localFirst.media.registerPendingCameraCapture(
    requireIdentity(deps),
    deps.executionId,
    {
      id: picked.id,
      questionId: question.id,
      captureName: name,
      mime: mimeTypeOf(picked),
      size: bytes.length,
      sha256: await sha256Hex(bytes),
      capturedAt: new Date().toISOString(),
    },
  );
  store.dispatch({ type: 'capturesRead', captures });
}

/**
 * Stores the file, then clears its recovery error, and drops it from the draft last. If storing
 * fails, the later steps don't run and the draft keeps the file. As the stored item is already in
 * the state by then, the photo doesn't vanish from the form in between.
 */
export async function saveFileOnPhone(
  context: PhoneContext,
  question: FormQuestion,
  picked: PickedFile,
): Promise<void> {
  const { store } = context;
  const { id, kind, file } = picked;
  const bytes = new Uint8Array(await file.arrayBuffer());
  const mime = mimeTypeOf(picked);
  const name = fileNameOf(picked);
  await saveMediaOnPhone(
    context,
    {
      questionId: question.id,
      mediaType: kind,
      name,
      mime,
      bytes,
      previewBytes: kind === 'ARQUIVO' ? null : await makeOfflineThumbnail(bytes, mime),
      capturedAt: new Date().toISOString(),
    },
    { pendingId: id },
  );
  // The action takes the complete set of errors, so the others must be passed on: with errors for
  // a.jpg and b.jpg, storing a.jpg leaves the one for b.jpg.
  const { [name]: _, ...errors } = store.getState().media.captureErrors;
  store.dispatch({ type: 'recoveryEnded', errors });
  store.dispatch({ type: 'fileDropped', questionId: question.id, fileId: id });
}

/**
 * The image serves as its own preview, so no thumbnail is made.
 */
export async function saveSignatureOnPhone(
  context: PhoneContext,
  questionId: string,
  image: File,
): Promise<void> {
  const bytes = new Uint8Array(await image.arrayBuffer());
  await saveMediaOnPhone(
    context,
    {
      questionId,
      mediaType: 'ASSINATURA',
      name: 'assinatura.png',
      mime: 'image/png',
      bytes,
      previewBytes: bytes,
      capturedAt: new Date().toISOString(),
    },
    { replaceExistingForQuestion: true },
  );
}

async function saveMediaOnPhone(
  { store, deps, gate }: PhoneContext,
  media: CapturedMedia,
  options: { pendingId?: string; replaceExistingForQuestion?: boolean },
): Promise<void> {
  const { items, savedItem } = await deps.localFirst.media.saveMediaAttachment(
    requireIdentity(deps),
    deps.executionId,
    media,
    options,
  );
  // Reached only if the store has accepted the media, so a failed save isn't reported to the gate.
  gate.onAnswerOrFileSaved();
  // Documents have no preview, and neither has a photo whose thumbnail failed. The preview is
  // dispatched before the list, so that the new item appears with its picture and a later refresh
  // need not read it.
  if (savedItem && media.previewBytes) {
    const url = base64DataUrl(bytesToBase64(media.previewBytes), previewMimeType(media.mediaType));
    store.dispatch({ type: 'previewRead', mediaId: savedItem.media_id, url });
  }
  store.dispatch({ type: 'localMediaRead', items });
}

/**
 * Signatures keep their PNG bytes as the preview, unlike photos, which get a thumbnail.
 */
export const previewMimeType = (type: CapturedMedia['mediaType']) =>
  type === 'ASSINATURA' ? 'image/png' : 'image/jpeg';
