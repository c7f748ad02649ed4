import type { DraftFile } from '../../../form/filling/answerDraft';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { hasFillingEnded } from './runnerFacts';
import { questionsIn, type RunnerState } from './runnerState';
import { isUnsavedFile } from './unsavedDrafts';

function toDraftFile(item: EvidenceQueueItem, state: RunnerState): DraftFile {
  const { isSending } = item;
  // if the form can't be edited any more, one notice explains the refusal, not each photo
  const refused = hasFillingEnded(state) ? undefined : item.refused;
  return {
    id: item.client_upload_id,
    kind: item.type === 'ARQUIVO' ? 'ARQUIVO' : 'FOTO',
    localKey: item.key,
    file: { name: item.name, size: item.size, type: item.mime },
    status: isSending ? 'uploading' : refused ? 'error' : 'pending',
    errorMessage: refused?.sentence,
  };
}

const isSameFile = (file: DraftFile, other: DraftFile | undefined) =>
  file.localKey === other?.localKey &&
  file.status === other?.status &&
  file.errorMessage === other?.errorMessage;

/** Shows the files in the upload queue beside those that are not queued yet. */
export function withQueuedFiles(state: RunnerState, items: readonly EvidenceQueueItem[]): RunnerState {
  const drafts = { ...state.drafts };
  let isChanged = false;
  for (const { id } of questionsIn(state.sections)) {
    const draft = state.drafts[id] ?? emptyAnswerDraft();
    // signatures are shown by the signature pad, not in the list of files
    const queued = items
      .filter((item) => item.question === id && item.type !== 'ASSINATURA')
      .map((item) => toDraftFile(item, state));
    if (queued.length === 0 && draft.files.every(isUnsavedFile)) continue;
    const waiting = draft.files.filter(
      (file) => isUnsavedFile(file) && !queued.some((entry) => entry.id === file.id),
    );
    const files = [...waiting, ...queued];
    const isKnown =
      files.length === draft.files.length &&
      files.every((file, place) => isSameFile(file, draft.files[place]));
    if (isKnown) continue;
    drafts[id] = { ...draft, files };
    isChanged = true;
  }
  return isChanged ? { ...state, drafts } : state;
}
