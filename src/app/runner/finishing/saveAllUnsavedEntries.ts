/**
 * Saves everything that was entered before the worker turns the page, leaves or finishes. Failed saves are retried;
 * what still can't be saved throws an error, which keeps the worker on the page.
 */
import { validateAnswerWhileTyping } from '../../../form/answerChecks';
import { isDraftAnswered } from '../../../form/filling/draftContent';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import { isMediaQuestion } from '../../../form/questionTypes';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { OpenForm } from '../opened/openForm';
import type { RunnerServices } from '../opened/runnerServices';
import { restoreUnsavedEntries } from '../saving/restoreUnsavedEntries';
import { isValidationRefusal } from '../saving/saveFailures';
import { groupMediaByQuestion, mediaOfQuestion } from '../state/questionMedia';
import { isEditable } from '../state/runnerFacts';
import { FINAL_OBSERVATION, questionsIn, type RunnerState } from '../state/runnerState';
import { draftOf, draftsEqual, hasUnsavedInput } from '../state/unsavedDrafts';
import { getVisibleForm, listHiddenQuestions } from '../state/visibleForm';
import type { SaveStrategy } from '../strategies/saveStrategy';

interface FlushOptions {
  /** True on leaving the screen: photos and files then only have to be recoverable, not stored. */
  isLeaving?: boolean;
  /** Aborted once the worker has left: saves that haven't begun wait until the form is reopened. */
  signal?: AbortSignal;
}

/** Thrown if photos or files exist only in the open form. */
export class UnstoredFilesError extends Error {
  constructor() {
    super('Há evidências ainda não guardadas no dispositivo.');
  }
}

const CANT_BE_SAVED = 'Há alterações que ainda não podem ser salvas. Revise a resposta antes de sair.';

export async function saveAllUnsavedEntries(
  services: RunnerServices,
  sections: readonly FormSection[],
  { isLeaving = false, signal }: FlushOptions = {},
): Promise<void> {
  const { store, deps, strategy } = services;
  await restoreUnsavedEntries(services);
  if (!isEditable(store.getState(), deps.rights)) return;
  await storeAllMedia(services, isLeaving);
  await services.runningSaves.waitForAllSaves();
  if (!signal?.aborted) await retryFailedSaves(services);

  // the worker may go on typing meanwhile, so this repeats until nothing is unsaved
  while (!signal?.aborted) {
    const question = findNextUnsavedQuestion(services, sections);
    if (!question) break;
    const draft = draftOf(store.getState(), question);
    await services.saving.saveAnswer(question.id).catch((failure) => {
      discardInvalidDraftsOfHiddenQuestions(services);
      if (hasUnsavedInput(store.getState(), question.id)) throw failure;
    });
    // an answer that stays unsaved without an error is blocked by the missing start position, which a dialog has
    // explained
    if (
      hasUnsavedInput(store.getState(), question.id) &&
      draftsEqual(draft, draftOf(store.getState(), question))
    ) {
      throw new Error(CANT_BE_SAVED);
    }
  }
  // refreshes lists that show the execution's status, as its first answer has started it
  if (strategy().needsServer) deps.cache.executionChanged();
}

async function storeAllMedia(services: RunnerServices, isLeaving: boolean): Promise<void> {
  const { media, phoneMedia, signatures, strategy } = services;
  await media.waitForFileSaves();
  await media.retryUnsavedFiles();
  await signatures.retryUnsavedSignatures();
  await phoneMedia.recoverCameraPhotos();
  await media.waitForFileSaves();
  if (!(await strategy().areAllFilesSaved(services, { isLeaving }))) throw new UnstoredFilesError();
}

/**
 * Discards refused or invalid answers to questions that a rule has hidden: the worker can't correct them, so they must
 * not block leaving or finishing.
 */
export function discardInvalidDraftsOfHiddenQuestions({ store }: OpenForm): void {
  const state = store.getState();
  const { running, failures } = state.saves;
  for (const question of listHiddenQuestions(state)) {
    const { id } = question;
    if (!hasUnsavedInput(state, id) || running[id]) continue;
    const isRefused =
      isValidationRefusal(failures.get(id)) || validateAnswerWhileTyping(question, draftOf(state, question));
    if (isRefused) store.dispatch({ type: 'draftWithdrawn', questionId: id });
  }
}

/** Retries the failed saves, and throws the first remaining error. */
async function retryFailedSaves(services: RunnerServices): Promise<void> {
  const { store, saving, observation, signatures } = services;
  discardInvalidDraftsOfHiddenQuestions(services);
  const { saves, sections } = store.getState();
  const answers = questionsIn(sections).filter(({ id }) => saves.failures.has(id));
  const retried: Promise<unknown>[] = answers.map(({ id }) => saving.saveAnswer(id));
  if (saves.failures.has(FINAL_OBSERVATION)) retried.push(observation.saveFinalObservation());
  await Promise.allSettled(retried);
  discardInvalidDraftsOfHiddenQuestions(services);
  for (const { id } of listHiddenQuestions(store.getState())) signatures.discardRefusedSignature(id);
  for (const failure of store.getState().saves.failures.values()) throw failure;
}

function findNextUnsavedQuestion(
  { store, deps, strategy }: RunnerServices,
  sections: readonly FormSection[],
): FormQuestion | undefined {
  const state = store.getState();
  const saved = groupMediaByQuestion(state, deps.cache.serverMedia());
  // the answers may have shown or hidden questions since the save began
  const visible = getVisibleForm(state).sections.filter(({ id }) => sections.some((each) => each.id === id));
  const unsaved = questionsIn(visible).filter((question) =>
    mustSaveAnswer(state, question, saved, strategy()),
  );
  return (
    // questions that a rule hides are only saved if they have content
    listHiddenQuestions(state).find(
      (question) => hasUnsavedInput(state, question.id) && hasAnswerOrObservation(state, question, saved),
    ) ??
    // invalid answers come last, as saving ends with an error there
    unsaved.find((question) => !validateAnswerWhileTyping(question, draftOf(state, question))) ??
    unsaved[0]
  );
}

type Saved = ReturnType<typeof groupMediaByQuestion>;

function hasAnswerOrObservation(state: RunnerState, question: FormQuestion, saved: Saved): boolean {
  const draft = draftOf(state, question);
  return (
    draft.observation !== '' ||
    isDraftAnswered(question, draft, mediaOfQuestion(saved, question.id)) ||
    state.answers[question.id] !== undefined
  );
}

function mustSaveAnswer(
  state: RunnerState,
  question: FormQuestion,
  saved: Saved,
  { savesFilesInVault }: SaveStrategy,
): boolean {
  if (!hasUnsavedInput(state, question.id)) return false;
  const draft = draftOf(state, question);
  const isMedia = isMediaQuestion(question);
  // the vault stores photos without an answer, so a question with photos alone has nothing else to save
  const isMediaAlone =
    savesFilesInVault && isMedia && draft.observation === '' && !state.answers[question.id];
  if (isMediaAlone) return false;
  if (hasAnswerOrObservation(state, question, saved) || draft.files.length > 0) return true;
  if (draftsEqual(draft, emptyAnswerDraft(question))) return false;
  throw new Error(CANT_BE_SAVED);
}
