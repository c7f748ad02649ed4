/** Tells the screen what of the execution is still on its way, and finds what another tab has sent meanwhile. */
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { RunnerHands } from '../opened/runnerHands';

export type Hands = Pick<RunnerHands, 'store' | 'world'>;

export async function takeQueue(hands: Hands, items: readonly EvidenceQueueItem[]): Promise<void> {
  const { store, world } = hands;
  const left = new Set(items.map(({ key }) => key));
  const gone = store.read().queued.filter(({ key }) => !left.has(key));
  store.tell({ type: 'queueRead', items });
  if (gone.length > 0 && !world.isOffline()) await showSent(hands, gone);
}

/** The server has them, as far as anybody knows here. */
export async function showSent(
  { store, world }: Hands,
  files: readonly Pick<EvidenceQueueItem, 'question' | 'client_upload_id'>[],
): Promise<void> {
  await world.cache.refreshServerMedia();
  for (const { question: questionId, client_upload_id: uploadId } of files) {
    const sent = world.cache.serverMedia().find((media) => media.client_upload_id === uploadId);
    const answerId = sent?.resposta_id;
    if (answerId) store.tell({ type: 'evidenceConfirmed', questionId, answerId, uploadId });
  }
}
