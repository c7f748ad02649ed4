/**
 * Before anybody leaves a page or the screen, or finishes, everything that was entered is stored. What failed before
 * is tried once more first; only what still can't be stored keeps the worker here.
 */
import { validateWhileTyping } from '../../../form/answerChecks';
import { isDraftAnswered } from '../../../form/filling/draftContent';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import { isMediaQuestion } from '../../../form/questionTypes';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { RunnerServices } from '../opened/runnerServices';
import { restoreEarlierEntries } from '../saving/restoreEarlierEntries';
import { isValidationRefusal } from '../saving/saveFailures';
import { groupMediaByQuestion, mediaOfQuestion } from '../state/questionMedia';
import { isEditable } from '../state/runnerFacts';
import { FINAL_OBSERVATION, questionsIn, type RunnerState } from '../state/runnerState';
import { draftOf, draftsEqual, hasUnsavedInput } from '../state/unsavedDrafts';
import { getVisibleForm, hiddenQuestions } from '../state/visibleForm';
import type { SaveStrategy } from '../strategies/saveStrategy';

interface FlushOptions {
  /** Enough is then what the next visit finds again. */
  isLeaving?: boolean;
  /** The worker has left meanwhile: what is not on its way yet is for the next visit, which may know better. */
  signal?: AbortSignal;
}

/** Only this screen holds them. */
export class UnkeptFiles extends Error {
  constructor() {
    super('Há evidências ainda não guardadas no dispositivo.');
  }
}

const CANT_BE_SAVED = 'Há alterações que ainda não podem ser salvas. Revise a resposta antes de sair.';

export async function flushBarrier(
  services: RunnerServices,
  sections: readonly FormSection[],
  { isLeaving = false, signal }: FlushOptions = {},
): Promise<void> {
  const { store, deps, strategy } = services;
  await restoreEarlierEntries(services);
  if (!isEditable(store.read(), deps.rights)) return;
  await keepAllMedia(services, isLeaving);
  await services.runningSaves.waitForAllSaves();
  if (!signal?.aborted) await settleSaves(services);

  // somebody may go on typing while this waits, so it ends when nothing is left
  while (!signal?.aborted) {
    const question = nextUnsaved(services, sections);
    if (!question) break;
    const draft = draftOf(store.read(), question);
    await services.saving.save(question.id).catch((failure) => {
      withdrawUnmendable(services);
      if (hasUnsavedInput(store.read(), question.id)) throw failure;
    });
    // held back for want of a position: the dialog has said so, and the answer stands only here
    if (hasUnsavedInput(store.read(), question.id) && draftsEqual(draft, draftOf(store.read(), question))) {
      throw new Error(CANT_BE_SAVED);
    }
  }
  // the first answer or photo has started it, which lists tell
  if (strategy().needsServer) deps.cache.executionChanged();
}

async function keepAllMedia(services: RunnerServices, isLeaving: boolean): Promise<void> {
  const { media, phoneMedia, signatures, strategy } = services;
  await media.waitForRunningSaves();
  await media.retryUnsavedFiles();
  await signatures.retryUnsavedSignatures();
  await phoneMedia.recoverCaptures();
  await media.waitForRunningSaves();
  if (!(await strategy().areAllFilesSaved(services, { isLeaving }))) throw new UnkeptFiles();
}

/**
 * A rule has hidden the question since: nobody must be kept here, or warned, for a slip that can't be seen, whether the
 * form itself or the server refuses it.
 */
export function withdrawUnmendable({ store }: RunnerServices): void {
  const state = store.read();
  const { running, failures } = state.saves;
  for (const question of hiddenQuestions(state)) {
    const { id } = question;
    if (!hasUnsavedInput(state, id) || running[id]) continue;
    const isRefused =
      isValidationRefusal(failures.get(id)) || validateWhileTyping(question, draftOf(state, question));
    if (isRefused) store.dispatch({ type: 'draftWithdrawn', questionId: id });
  }
}

/** Repeats the saves that have failed, and fails with what still can't be saved. */
async function settleSaves(services: RunnerServices): Promise<void> {
  const { store, saving, observation } = services;
  withdrawUnmendable(services);
  const { saves, sections } = store.read();
  const answers = questionsIn(sections).filter(({ id }) => saves.failures.has(id));
  const retried: Promise<unknown>[] = answers.map(({ id }) => saving.save(id));
  if (saves.failures.has(FINAL_OBSERVATION)) retried.push(observation.save());
  await Promise.allSettled(retried);
  withdrawUnmendable(services);
  for (const failure of store.read().saves.failures.values()) throw failure;
}

function nextUnsaved(
  { store, deps, strategy }: RunnerServices,
  sections: readonly FormSection[],
): FormQuestion | undefined {
  const state = store.read();
  const { rules } = getVisibleForm(state);
  const saved = groupMediaByQuestion(state, deps.cache.serverMedia());
  // what a rule hides keeps its answer
  const shown = questionsIn(sections).filter(({ id }) => !rules.hiddenQuestions.has(id));
  return (
    hiddenQuestions(state).find(
      (question) => hasUnsavedInput(state, question.id) && hasContent(state, question, saved),
    ) ?? shown.find((question) => mustBeSaved(state, question, saved, strategy()))
  );
}

type Saved = ReturnType<typeof groupMediaByQuestion>;

function hasContent(state: RunnerState, question: FormQuestion, saved: Saved): boolean {
  const draft = draftOf(state, question);
  return (
    draft.observation !== '' ||
    isDraftAnswered(question, draft, mediaOfQuestion(saved, question.id)) ||
    state.answers[question.id] !== undefined
  );
}

function mustBeSaved(
  state: RunnerState,
  question: FormQuestion,
  saved: Saved,
  { savesFilesInVault }: SaveStrategy,
): boolean {
  if (!hasUnsavedInput(state, question.id)) return false;
  const draft = draftOf(state, question);
  const isMedia = isMediaQuestion(question);
  // there, a photo needs no answer to hang on
  const isMediaAlone =
    savesFilesInVault && isMedia && draft.observation === '' && !state.answers[question.id];
  if (isMediaAlone) return false;
  if (hasContent(state, question, saved) || draft.files.length > 0) return true;
  if (draftsEqual(draft, emptyAnswerDraft(question))) return false;
  throw new Error(CANT_BE_SAVED);
}
