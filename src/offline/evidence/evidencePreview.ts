/** Small copies of photos, as a page full of originals would take more memory than a phone has. */
import { KeyedQueue } from '../../client/keyedQueue';
import { evidenceChanged } from './evidenceEvents';
import type { EvidenceQueueItem } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';

/** Decodes one photo at a time, as each takes about 50 MB of memory. */
const decoding = new KeyedQueue();
const previews = new WeakMap<Blob, Promise<Blob>>();

export function buildEvidencePreview(photo: Blob): Promise<Blob> {
  const known = previews.get(photo);
  if (known) return known;
  const preview = shrinkPhoto(photo, 2048, 0.85);
  previews.set(photo, preview);
  preview.catch(() => previews.delete(photo));
  return preview;
}

/** Returns an upright JPEG whose larger side has at most `largestSide` pixels. */
export function shrinkPhoto(photo: Blob, largestSide: number, quality: number): Promise<Blob> {
  return decoding.runAfterPreviousTasks('', async () => {
    const image = await createImageBitmap(photo, { imageOrientation: 'from-image' });
    const canvas = document.createElement('canvas');
    try {
      const scale = Math.min(1, largestSide / Math.max(image.width, image.height));
      canvas.width = Math.max(1, Math.round(image.width * scale));
      canvas.height = Math.max(1, Math.round(image.height * scale));
      const context = canvas.getContext('2d');
      if (context) {
        // a JPEG has no transparency, so an unpainted background would turn black
        context.fillStyle = 'white';
        context.fillRect(0, 0, canvas.width, canvas.height);
        context.drawImage(image, 0, 0, canvas.width, canvas.height);
      }
      const copy = context && (await encodeJpeg(canvas, quality));
      if (!copy) throw new Error('Não foi possível preparar a prévia da foto.');
      return copy;
    } finally {
      // frees the memory, as some browsers keep the pixels for long
      image.close();
      canvas.width = 0;
      canvas.height = 0;
    }
  });
}

const encodeJpeg = (canvas: HTMLCanvasElement, quality: number) =>
  new Promise<Blob | null>((resolve) => {
    canvas.toBlob(resolve, 'image/jpeg', quality);
  });

/**
 * Previews that are stored or being created, by evidence key. If a photo can't be decoded, it is tried again only after
 * a reload.
 */
const prepared = new Map<string, Promise<void>>();

/** Creates and stores the preview of a queued file. Never fails, as the evidence can be sent without a preview. */
export function ensurePreviewStored(item: EvidenceQueueItem): Promise<void> {
  let preparation = prepared.get(item.key);
  if (!preparation) {
    preparation = storeEvidencePreview(item).catch(() => {});
    prepared.set(item.key, preparation);
  }
  return preparation;
}

async function storeEvidencePreview({ key, type }: EvidenceQueueItem): Promise<void> {
  if (type === 'ARQUIVO' || (await EvidenceStore.preview(key))) return;
  const original = await EvidenceStore.original(key);
  if (!original) return;
  // signatures are small and transparent, so they need no reduced copy
  const isPhoto = type === 'FOTO';
  await EvidenceStore.putPreview(key, isPhoto ? await buildEvidencePreview(original) : original);
  evidenceChanged();
}
