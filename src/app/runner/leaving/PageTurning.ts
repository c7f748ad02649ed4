/** Turns the pages of a form, and leaves it. Nobody loses anything by that without having been asked. */
import type { FormQuestion } from '../../../form/records/formRecords';
import { untilAborted } from '../../core/widgets/loading/untilAborted';
import { areComplete, storeEverything } from '../finishing/findIssues';
import { flushBarrier } from '../finishing/flushBarrier';
import type { ActionRunner } from '../opened/ActionRunner';
import type { RunnerServices } from '../opened/runnerServices';
import { failureSentence } from '../saving/failureSentence';
import { groupMediaByQuestion } from '../state/questionMedia';
import { isEditable, localFirstStateOf } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';
import type { ShownState } from '../state/ShownState';
import { draftsWithoutSuggestedDates } from '../state/unsavedDrafts';
import { isFinalObservationUnsaved } from '../state/unsavedEntries';
import { clampPageIndex, getVisibleForm, hiddenQuestions, visibleQuestions } from '../state/visibleForm';
import { giveUp, isAllRemembered, type Loss, lossByLeaving } from './lossByLeaving';
import { isServerConfirmedLocalState, nativeRoutineReturnPath } from './returnPaths';

/** Milliseconds until people may go although an answer is still on its way, as this device remembers it. */
const PATIENCE = 3000;
/** And until those whose device would forget it are asked. */
const LONG_PATIENCE = 10_000;

const pass = (milliseconds: number) =>
  new Promise<null>((resolve) => setTimeout(resolve, milliseconds, null));

export class PageTurning {
  /** Where the worker wanted to go when something would have been lost. */
  private onward: () => unknown = () => {};
  private lost: Loss['keys'] = [];

  constructor(
    private readonly services: RunnerServices,
    private readonly actions: ActionRunner,
    private readonly shown: ShownState,
  ) {}

  async next(): Promise<void> {
    const unseen = this.unseenQuestion();
    if (unseen) return this.services.deps.stage.showQuestion(unseen.id);
    return this.move(1, () => this.isPageComplete());
  }

  /** As the rules stand by now: the screen shows a moment later what the last key has brought up. */
  hasMore(): boolean {
    const { index, filling } = this.present();
    return index < filling.pages.length - 1 || this.unseenQuestion() !== undefined;
  }

  private unseenQuestion(): FormQuestion | undefined {
    const { sections, filling } = this.present();
    const unseen = hiddenQuestions(this.shown.read());
    return sections
      .flatMap((section) => visibleQuestions(section, filling.rules))
      .find((question) => unseen.includes(question));
  }

  private async isPageComplete(): Promise<boolean> {
    const { store, deps, phoneMedia } = this.services;
    await phoneMedia.ensureMediaRead();
    await deps.cache.serverMediaRead();
    const state = store.read();
    const saved = groupMediaByQuestion(state, deps.cache.serverMedia());
    const isComplete = areComplete(
      this.services,
      this.present().sections,
      draftsWithoutSuggestedDates(state),
      saved,
    );
    // what was said before is about something else, and would cover what is missing
    if (!isComplete) deps.stage.clear();
    return isComplete;
  }

  async previous(): Promise<void> {
    const { isInAndroidApp, returnTo, stage } = this.services.deps;
    if (this.present().index > 0) await this.move(-1);
    else if (isInAndroidApp) await this.leave(() => stage.leaveTo(nativeRoutineReturnPath(returnTo)));
  }

  /** To where the visit came from. */
  back(): Promise<void> {
    const { store, deps } = this.services;
    return this.leave(() => deps.stage.leaveTo(leaveTarget(store.read(), deps)));
  }

  /** Stores what was entered, then goes on with `navigate`. Whoever would lose something is asked first. */
  async leave(navigate: () => unknown): Promise<void> {
    const { store } = this.services;
    if (store.read().isLeaving) return;
    store.dispatch({ type: 'leaveBegun' });
    const refuse = ({ keys, reason }: Loss) => {
      this.onward = navigate;
      this.lost = keys;
      const text = `Não foi possível sair com segurança. A resposta permanece nesta tela. ${reason}`;
      store.dispatch({ type: 'leaveRefused', reason: text });
    };
    try {
      const loss = await this.storeBeforeLeaving();
      if (loss) refuse(loss);
      else await navigate();
    } catch (failure) {
      refuse({ keys: [], reason: failureSentence(failure) });
    } finally {
      store.dispatch({ type: 'leaveEnded' });
    }
  }

  /** Returns what would be lost all the same. */
  private async storeBeforeLeaving(): Promise<Loss | null> {
    const { services } = this;
    const state = services.store.read();
    // its field is still being written in when the phone's own button leads back
    if (isEditable(state, services.deps.rights) && isFinalObservationUnsaved(state)) {
      services.observation.save().catch(() => {});
    }
    const screen = new AbortController();
    const options = { isLeaving: true, signal: screen.signal };
    const stored = flushBarrier(services, this.present().sections, options).then(
      () => 'all' as const,
      (failure: unknown) => ({ failure }),
    );
    // on a line through which nothing comes, an answer may take a minute to fail
    if ((await Promise.race([stored, pass(PATIENCE)])) === null && (await isAllRemembered(services))) {
      screen.abort();
      return null;
    }
    if ((await Promise.race([stored, pass(LONG_PATIENCE - PATIENCE)])) === null) {
      const loss = await lossByLeaving(services, null);
      if (loss && loss.keys.length > 0) return loss;
    }
    const outcome = await stored;
    if (outcome !== 'all') {
      const loss = await lossByLeaving(services, outcome.failure);
      // a photo that was refused once more has said so, and has its copy
      if (!loss) services.deps.stage.clear();
      return loss;
    }
    // the closing remark goes to the server only with the finish
    return services.deps.isInAndroidApp && isFinalObservationUnsaved(services.store.read())
      ? lossByLeaving(services, null)
      : null;
  }

  /** Gives up what the worker was asked about, and nothing else. */
  async leaveAnyway(): Promise<void> {
    this.stay();
    await giveUp(this.services, this.lost);
    await this.onward();
  }

  stay(): void {
    this.services.store.dispatch({ type: 'leaveSettled' });
  }

  private move(step: 1 | -1, isAllowed?: () => Promise<boolean>): Promise<void> {
    const { store, deps, strategy } = this.services;
    const work = async (signal: AbortSignal) => {
      const { index, sections } = this.present();
      // whoever leaves before the server has responded turns no page any more
      await untilAborted(storeEverything(this.services, sections), signal);
      if (!signal.aborted) this.open(index + step);
    };
    // whoever can only read has nothing to store, and can't mend what is missing
    const isReading = !isEditable(store.read(), deps.rights);
    return this.actions.run(
      'move',
      work,
      isReading ? {} : { needsServer: strategy().needsServer, isAllowed },
    );
  }

  private open(index: number): void {
    const { store, deps } = this.services;
    const page = clampPageIndex(getVisibleForm(store.read()), index);
    store.dispatch({ type: 'pageOpened', index: page });
    deps.stage.showTop();
  }

  private present() {
    const state = this.services.store.read();
    const filling = getVisibleForm(state);
    const index = clampPageIndex(filling, state.pageIndex);
    return { index, filling, sections: filling.pages[index] ?? [] };
  }
}

interface Visit {
  isInAndroidApp: boolean;
  returnTo: string;
}

function leaveTarget(state: RunnerState, { isInAndroidApp, returnTo }: Visit): string {
  const { execution } = state;
  const cameToDiscard = execution._db_first_discarded && returnTo === '/fila-de-envio';
  const isDone = isServerConfirmedLocalState(localFirstStateOf(state));
  if (isInAndroidApp && isDone && !cameToDiscard) return nativeRoutineReturnPath(returnTo);
  return returnTo || '/execucoes';
}
