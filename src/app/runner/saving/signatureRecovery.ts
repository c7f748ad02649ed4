/** Keeps signatures that could not be saved, and saves them later, as the person who signed may be gone. */
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import type { RunnerServices } from '../opened/runnerServices';
import { questionsIn } from '../state/runnerState';

type Services = Pick<RunnerServices, 'store' | 'signatures'>;

const base64ByFile = new WeakMap<File, string>();

async function readBase64(image: File): Promise<string> {
  const text = base64ByFile.get(image) ?? bytesToBase64(new Uint8Array(await image.arrayBuffer()));
  base64ByFile.set(image, text);
  return text;
}

/**
 * Returns the images in base64, by question id. They are read asynchronously: `onRead` is called after each, and the
 * next call includes it.
 */
export function listUnsavedSignatures(
  { signatures }: Pick<Services, 'signatures'>,
  onRead: () => void,
): Record<string, string> {
  const read: Record<string, string> = {};
  for (const [questionId, { image }] of signatures.unsaved) {
    const text = base64ByFile.get(image);
    if (text !== undefined) read[questionId] = text;
    else void readBase64(image).then(onRead);
  }
  return read;
}

/** Reads all images, so that the next `listUnsavedSignatures` is complete. */
export async function preloadSignatures({ signatures }: Pick<Services, 'signatures'>): Promise<void> {
  await Promise.allSettled([...signatures.unsaved.values()].map(({ image }) => readBase64(image)));
}

export function restoreSignatures({ store, signatures }: Services, remembered: Record<string, string>): void {
  for (const question of questionsIn(store.getState().sections)) {
    const image = remembered[question.id];
    // a signature that was drawn meanwhile replaces the stored one
    if (!image || signatures.unsaved.has(question.id)) continue;
    const file = new File([base64ToBytes(image)], 'assinatura.png', { type: 'image/png' });
    void signatures.saveSignature(question, file);
  }
}
