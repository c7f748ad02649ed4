/*
 * Saves answers, observations, photos and signatures in the phone's local store instead of sending
 * them one by one. Most saves first ask the start gate whether answers may be stored, and tell it
 * afterwards that something was saved. Files go through the queue of PhoneMedia, whose batch
 * remembers a refused screen lock. The store's captures and media lists then decide how a file is
 * discarded or removed, and whether the form can be left without losing one.
 */
import { mediaSaveErrorText } from '../../../../form/fileChecks';
import { createLocalAnswerId } from '../../../../form/filling/localAnswerIds';
import { discardSessionCameraCaptureIfOwned } from '../../../../offline/vault/nativeMediaBridge';
import {
  finishExecutionOnPhone,
  groupUnstoredPhotosByVisibility,
} from '../../finishing/finishExecutionOnPhone';
import type { SavingContext } from '../../saving/answerSaving';
import { formatFailure } from '../../saving/formatFailure';
import { requireIdentity } from '../../saving/requireIdentity';
import { listUnsavedFiles } from '../../state/unsavedDrafts';
import type { SaveStrategy } from '../saveStrategy';
import { registerCameraPhoto, saveFileOnPhone, saveSignatureOnPhone } from './phoneFiles';

/** For executions that are filled on the phone, and sent as a whole after the finish. */
export const phoneStrategy: SaveStrategy = {
  needsServer: false,
  savesFilesInVault: true,

  prepareAutomaticSave: ({ deps }) => deps.openVault('confirmed'),

  // Returns null without storing anything if the gate refuses. Otherwise the answer gets a local
  // id and is marked as pending.
  async saveAnswer(context, { question, payload }) {
    const { deps, gate } = context;
    const identity = requireIdentity(deps);
    if (!(await gate.canSaveAnswersOnPhone())) return null;
    const stored = await deps.localFirst.filling.save(identity, deps.executionId, payload);
    updateListsAfterSave(context);
    gate.onAnswerOrFileSaved();
    const id = createLocalAnswerId(question.id);
    return {
      answer: { ...stored, id, _outbox_state: 'PENDING', updated_at: new Date().toISOString() },
    };
  },

  async saveObservation(context, text) {
    const { deps, gate } = context;
    const identity = requireIdentity(deps);
    // A null text skips the gate, and isn't reported to it as a save either.
    if (text !== null && !(await gate.canSaveAnswersOnPhone())) return false;
    await deps.localFirst.filling.saveFinalObservation(identity, deps.executionId, text);
    updateListsAfterSave(context);
    if (text !== null) gate.onAnswerOrFileSaved();
    return true;
  },

  // Registers the photo before asking the gate, so that it can be recovered even if the gate
  // refuses or the app ends while the worker is being asked. The two steps have separate keys in
  // the queue, so storing one photo doesn't hold up registering the next. After a refused screen
  // lock, the remaining steps of the batch fail at once.
  async saveFile(context, question, file, batch) {
    const { phoneMedia, gate } = context;
    // registers photos one at a time, as each is held in memory as a whole
    await phoneMedia.runFileSaveStepInQueue('register', batch, () =>
      registerCameraPhoto(context, question, file),
    );
    if (!(await gate.canSaveAnswersOnPhone())) return false;
    await phoneMedia.runFileSaveStepInQueue('keep', batch, () => saveFileOnPhone(context, question, file));
    return true;
  },

  fileFailureText: (failure, kind) =>
    mediaSaveErrorText(failure, kind) ??
    `Não foi possível guardar a mídia no dispositivo. ${formatFailure(failure)}`,

  async saveSignature(context, question, image) {
    if (!(await context.gate.canSaveAnswersOnPhone())) return false;
    await saveSignatureOnPhone(context, question.id, image);
    return true;
  },

  // Until the media have been read, a missing capture proves nothing, so the photo is then
  // discarded through PhoneMedia.
  discardFile({ store, phoneMedia }, { id, file: { name } }) {
    const { isMediaRead, media } = store.getState();
    // the phone's store never had this photo, so the vault need not be opened to remove it
    const isUnknown = isMediaRead && !media.captures.some(({ capture_name }) => capture_name === name);
    return isUnknown
      ? discardSessionCameraCaptureIfOwned(name)
      : phoneMedia.discardCameraPhoto({ id, capture_name: name });
  },

  // Returns the reason if the media can't be removed, or null after the removal.
  async removeMedia({ store, phoneMedia }, questionId, { id }) {
    const item = store.getState().media.items.find(({ media_id }) => media_id === id);
    if (!item) return 'Mídia local não encontrada para remoção.';
    if (item.staged) {
      return 'Esta mídia já foi enviada para sincronização e não pode ser removida localmente.';
    }
    await phoneMedia.removeMedia(questionId, id);
    return null;
  },

  async areAllFilesSaved({ store, deps }, { isLeaving }) {
    const state = store.getState();
    const unkept = listUnsavedFiles(state, { isLeaving });
    // While the worker stays, a registered photo that is visible but not stored still counts as
    // unsaved.
    if (!isLeaving) return unkept.length === 0 && groupUnstoredPhotosByVisibility(state).visible.length === 0;
    if (unkept.length === 0 && state.media.captures.length === 0) return true;
    // registered camera photos aren't lost, as they are recovered when the form is opened again
    const held = await deps.localFirst.media
      .readPendingMedia(requireIdentity(deps), deps.executionId)
      .catch(() => null);
    // Question, name and size must all match, so a different file with the same name isn't taken
    // for the registered one.
    const isHeld = ({ questionId, file }: (typeof unkept)[number]) =>
      held?.items.some(
        ({ question_id, capture_name, size }) =>
          question_id === questionId && capture_name === file.name && size === file.size,
      );
    // If the captures can't be read, the files count as unsaved. With one registered photo and one
    // unregistered document, the result is false because of the document. With no unkept files, a
    // successful read is enough.
    return held !== null && unkept.every(isHeld);
  },

  finish: (services) =>
    finishExecutionOnPhone(services, async (position, trace) => {
      const { deps } = services;
      await deps.localFirst.filling.finish(requireIdentity(deps), deps.executionId, trace, position);
      return 'Finalizada no aparelho. A confirmação oficial depende da sincronização.';
    }),
};

/**
 * Updates the worker's lists only after the first answer, which starts the execution. They don't show later answers.
 */
function updateListsAfterSave({ store, deps }: SavingContext): void {
  // Must run while the store still shows the progress from before this save, or the first answer
  // would be treated as a later one. A missing local view counts as not started.
  if (store.getState().localView?.progress.started) deps.announceStoredAnswer();
  else deps.announceLocalProgress();
}
