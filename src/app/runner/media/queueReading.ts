/** Tells the screen what of the execution is still on its way, and finds what another tab has sent meanwhile. */
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { RunnerServices } from '../opened/runnerServices';

export type Services = Pick<RunnerServices, 'store' | 'deps'>;

export async function takeQueue(services: Services, items: readonly EvidenceQueueItem[]): Promise<void> {
  const { store, deps } = services;
  const left = new Set(items.map(({ key }) => key));
  const gone = store.read().queued.filter(({ key }) => !left.has(key));
  store.dispatch({ type: 'queueRead', items });
  if (gone.length > 0 && !deps.isOffline()) await showSent(services, gone);
}

/** The server has them, as far as anybody knows here. */
export async function showSent(
  { store, deps }: Services,
  files: readonly Pick<EvidenceQueueItem, 'question' | 'client_upload_id'>[],
): Promise<void> {
  await deps.cache.refreshServerMedia();
  for (const { question: questionId, client_upload_id: uploadId } of files) {
    const sent = deps.cache.serverMedia().find((media) => media.client_upload_id === uploadId);
    const answerId = sent?.resposta_id;
    if (answerId) store.dispatch({ type: 'evidenceConfirmed', questionId, answerId, uploadId });
  }
}
