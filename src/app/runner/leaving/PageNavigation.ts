/** Turns the pages of a form, and leaves it. If entries would be lost, the worker is asked first. */
import type { FormQuestion } from '../../../form/records/formRecords';
import { waitForResultOrAbort } from '../../core/widgets/loading/waitForResultOrAbort';
import { saveAllUnsavedEntries } from '../finishing/saveAllUnsavedEntries';
import { saveSectionsAndShowRefusals, validateSections } from '../finishing/showValidationIssues';
import type { ActionRunner } from '../opened/ActionRunner';
import type { RunnerServices } from '../opened/runnerServices';
import { formatFailure } from '../saving/formatFailure';
import { groupMediaByQuestion } from '../state/questionMedia';
import { getPhoneCopySyncState, isEditable } from '../state/runnerFacts';
import { questionsIn, type RunnerState } from '../state/runnerState';
import type { ShownState } from '../state/ShownState';
import { draftsWithoutSuggestedDates } from '../state/unsavedDrafts';
import { isFinalObservationUnsaved } from '../state/unsavedEntries';
import { clampPageIndex, getVisibleForm, listHiddenQuestions } from '../state/visibleForm';
import {
  canRestoreAllUnsavedEntries,
  type DataLoss,
  discardUnsavedEntries,
  findDataLossOnLeaving,
} from './findDataLossOnLeaving';
import { isServerConfirmedLocalState, nativeRoutineReturnPath } from './returnPaths';

/** Maximum time in milliseconds to wait for saves on leaving, if this device can restore the answers later. */
const RECOVERABLE_SAVE_TIMEOUT = 3000;
/** Maximum time in milliseconds to wait for saves on leaving, if answers would be lost. Then the worker is asked. */
const SAVE_TIMEOUT = 10_000;

const delay = (milliseconds: number) =>
  new Promise<null>((resolve) => setTimeout(resolve, milliseconds, null));

export class PageNavigation {
  /** Continues the interrupted navigation if the worker accepts the loss of unsaved entries. */
  private continueNavigation: () => unknown = () => {};
  private lostKeys: DataLoss['keys'] = [];

  constructor(
    private readonly services: RunnerServices,
    private readonly actions: ActionRunner,
    private readonly shown: ShownState,
  ) {}

  async openNextPage(): Promise<void> {
    const unseen = this.findNewlyVisibleQuestion();
    if (unseen) return this.services.deps.stage.showQuestion(unseen.id);
    return this.saveAndTurnPage(1, () => this.validateCurrentPage());
  }

  /** Whether there is another page, or a question that the last answer has revealed and the worker hasn't seen yet. */
  hasMoreQuestions(): boolean {
    const { index, filling } = this.getCurrentPage();
    return index < filling.pages.length - 1 || this.findNewlyVisibleQuestion() !== undefined;
  }

  private findNewlyVisibleQuestion(): FormQuestion | undefined {
    const unseen = listHiddenQuestions(this.shown.getState());
    return questionsIn(this.getCurrentPage().sections).find((question) => unseen.includes(question));
  }

  private async validateCurrentPage(): Promise<boolean> {
    const { store, deps, phoneMedia } = this.services;
    await phoneMedia.loadMediaIfMissing();
    await deps.cache.serverMediaRead();
    const state = store.getState();
    const saved = groupMediaByQuestion(state, deps.cache.serverMedia());
    const isComplete = validateSections(
      this.services,
      this.getCurrentPage().sections,
      draftsWithoutSuggestedDates(state),
      saved,
    );
    // hides older messages, which would cover the missing answers
    if (!isComplete) deps.stage.clear();
    return isComplete;
  }

  async openPreviousPage(): Promise<void> {
    const { isInAndroidApp, returnTo, stage } = this.services.deps;
    if (this.getCurrentPage().index > 0) await this.saveAndTurnPage(-1);
    else if (isInAndroidApp)
      await this.saveFormAndLeave(() => stage.leaveTo(nativeRoutineReturnPath(returnTo)));
  }

  /** Returns to the screen from which the execution was opened. */
  returnToPreviousScreen(): Promise<void> {
    const { store, deps } = this.services;
    return this.saveFormAndLeave(() => deps.stage.leaveTo(getPathAfterLeaving(store.getState(), deps)));
  }

  /** Saves what was entered, then calls `navigate`. If something would be lost, the worker is asked first. */
  async saveFormAndLeave(navigate: () => unknown): Promise<void> {
    const { store } = this.services;
    if (store.getState().isLeaving) return;
    store.dispatch({ type: 'leaveBegun' });
    const refuse = ({ keys, reason }: DataLoss) => {
      this.continueNavigation = navigate;
      this.lostKeys = keys;
      const text = `Não foi possível sair com segurança. A resposta permanece nesta tela. ${reason}`;
      store.dispatch({ type: 'leaveRefused', reason: text });
    };
    try {
      const loss = await this.saveFormBeforeLeaving();
      if (loss) refuse(loss);
      else await navigate();
    } catch (failure) {
      refuse({ keys: [], reason: formatFailure(failure) });
    } finally {
      store.dispatch({ type: 'leaveEnded' });
    }
  }

  /** Saves all entries. Returns those that can't be saved and would be lost, or null. */
  private async saveFormBeforeLeaving(): Promise<DataLoss | null> {
    const { services } = this;
    const state = services.store.getState();
    // saves the final observation, as the phone's back button causes no blur event that would save it
    if (isEditable(state, services.deps.rights) && isFinalObservationUnsaved(state)) {
      services.observation.saveFinalObservation().catch(() => {});
    }
    const screen = new AbortController();
    const options = { isLeaving: true, signal: screen.signal };
    const stored = saveAllUnsavedEntries(services, this.getCurrentPage().sections, options).then(
      () => 'all' as const,
      (failure: unknown) => ({ failure }),
    );
    // on a stalled connection a save may take a minute to fail: don't wait for it if everything can be restored
    if (
      (await Promise.race([stored, delay(RECOVERABLE_SAVE_TIMEOUT)])) === null &&
      (await canRestoreAllUnsavedEntries(services))
    ) {
      screen.abort();
      return null;
    }
    if ((await Promise.race([stored, delay(SAVE_TIMEOUT - RECOVERABLE_SAVE_TIMEOUT)])) === null) {
      const loss = await findDataLossOnLeaving(services, null);
      if (loss && loss.keys.length > 0) return loss;
    }
    const outcome = await stored;
    if (outcome !== 'all') {
      const loss = await findDataLossOnLeaving(services, outcome.failure);
      // hides the error of a photo that failed again, as this device can restore the photo
      if (!loss) services.deps.stage.clear();
      return loss;
    }
    // the final observation is sent only with the finish, so it may still be unsaved
    return services.deps.isInAndroidApp && isFinalObservationUnsaved(services.store.getState())
      ? findDataLossOnLeaving(services, null)
      : null;
  }

  /** Discards the unsaved entries of which the worker was warned, then leaves. */
  async leaveWithoutSaving(): Promise<void> {
    this.cancelLeavingForm();
    await discardUnsavedEntries(this.services, this.lostKeys);
    await this.continueNavigation();
  }

  cancelLeavingForm(): void {
    this.services.store.dispatch({ type: 'leaveSettled' });
  }

  private saveAndTurnPage(step: 1 | -1, isAllowed?: () => Promise<boolean>): Promise<void> {
    const { store, deps, strategy } = this.services;
    const work = async (signal: AbortSignal) => {
      const { index, sections } = this.getCurrentPage();
      // if the worker leaves before the server has responded, the page isn't turned
      await waitForResultOrAbort(saveSectionsAndShowRefusals(this.services, sections), signal);
      if (!signal.aborted) this.openPage(index + step);
    };
    // in a read-only form there is nothing to save or to complete
    const isReading = !isEditable(store.getState(), deps.rights);
    return this.actions.run(
      'move',
      work,
      isReading ? {} : { needsServer: strategy().needsServer, isAllowed },
    );
  }

  private openPage(index: number): void {
    const { store, deps } = this.services;
    const page = clampPageIndex(getVisibleForm(store.getState()), index);
    store.dispatch({ type: 'pageOpened', index: page });
    // at once, even while the worker presses something, as the new page is scrolled
    this.shown.showLatestState();
    deps.stage.showTop();
  }

  private getCurrentPage() {
    const state = this.services.store.getState();
    const filling = getVisibleForm(state);
    const index = clampPageIndex(filling, state.pageIndex);
    return { index, filling, sections: filling.pages[index] ?? [] };
  }
}

interface LeavingOptions {
  isInAndroidApp: boolean;
  returnTo: string;
}

function getPathAfterLeaving(state: RunnerState, { isInAndroidApp, returnTo }: LeavingOptions): string {
  const { execution } = state;
  const cameToDiscard = execution._db_first_discarded && returnTo === '/fila-de-envio';
  const isDone = isServerConfirmedLocalState(getPhoneCopySyncState(state));
  if (isInAndroidApp && isDone && !cameToDiscard) return nativeRoutineReturnPath(returnTo);
  return returnTo || '/execucoes';
}
