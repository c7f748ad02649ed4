/** Whoever has signed may be gone: a signature that could not be stored is kept by this tab, too, and stored later. */
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import type { RunnerHands } from '../opened/runnerHands';
import { questionsIn } from '../state/runnerState';

type Hands = Pick<RunnerHands, 'store' | 'memory' | 'signatures'>;

export async function keepSignatures({ memory, signatures }: Hands): Promise<void> {
  const unsaved = [...signatures.unsaved].map(async ([questionId, { image }]) => {
    const text = bytesToBase64(new Uint8Array(await image.arrayBuffer()));
    return { questionId, image, text };
  });
  const read = await Promise.all(unsaved);
  // one that was stored or cleared meanwhile must not come back
  const kept = read.filter(({ questionId, image }) => signatures.unsaved.get(questionId)?.image === image);
  memory.keepSignatures(Object.fromEntries(kept.map(({ questionId, text }) => [questionId, text])));
}

export function storeKeptSignatures({ store, memory, signatures }: Hands): void {
  const kept = memory.recallSignatures();
  for (const question of questionsIn(store.read().sections)) {
    const image = kept[question.id];
    if (!image) continue;
    const file = new File([base64ToBytes(image)], 'assinatura.png', { type: 'image/png' });
    void signatures.keep(question, file);
  }
}
