/** Shows in the form which evidence waits to be uploaded, and which another tab has uploaded meanwhile. */
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { OpenForm } from '../opened/openForm';

export async function showQueuedEvidence(form: OpenForm, items: readonly EvidenceQueueItem[]): Promise<void> {
  const { store, deps } = form;
  const left = new Set(items.map(({ key }) => key));
  const gone = store.getState().queued.filter(({ key }) => !left.has(key));
  store.dispatch({ type: 'queueRead', items });
  if (gone.length > 0 && !deps.isOffline()) await showUploadedFiles(form, gone);
}

/** Shows files that are no longer in the upload queue as saved, if the server has them. */
export async function showUploadedFiles(
  { store, deps }: OpenForm,
  files: readonly Pick<EvidenceQueueItem, 'question' | 'client_upload_id'>[],
): Promise<void> {
  await deps.cache.refreshServerMedia();
  for (const { question: questionId, client_upload_id: uploadId } of files) {
    const sent = deps.cache.serverMedia().find((media) => media.client_upload_id === uploadId);
    const answerId = sent?.resposta_id;
    if (answerId) store.dispatch({ type: 'evidenceConfirmed', questionId, answerId, uploadId });
  }
}
