/** Turns the pages of a form, and leaves it. Nobody loses anything by that without having been asked. */
import type { FormQuestion } from '../../../form/records/formRecords';
import { unlessStopped } from '../../core/widgets/loading/unlessStopped';
import { areComplete, storeEverything } from '../finishing/findIssues';
import { flushBarrier } from '../finishing/flushBarrier';
import type { Acting } from '../opened/Acting';
import type { RunnerHands } from '../opened/runnerHands';
import { failureSentence } from '../saving/failureSentence';
import { fillingOf, hiddenQuestions, shownPage, shownQuestions } from '../state/filling';
import { mediaByQuestion } from '../state/questionMedia';
import { isEditable, shownLocalState } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';
import type { ShownState } from '../state/ShownState';
import { enteredDrafts } from '../state/unsavedDrafts';
import { isRemarkUnstored } from '../state/unstoredWork';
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
    private readonly hands: RunnerHands,
    private readonly acting: Acting,
    private readonly shown: ShownState,
  ) {}

  async next(): Promise<void> {
    const unseen = this.unseenQuestion();
    if (unseen) return this.hands.world.stage.showQuestion(unseen.id);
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
      .flatMap((section) => shownQuestions(section, filling.rules))
      .find((question) => unseen.includes(question));
  }

  private async isPageComplete(): Promise<boolean> {
    const { store, world, phoneMedia } = this.hands;
    await phoneMedia.whenRead();
    await world.cache.serverMediaRead();
    const state = store.read();
    const saved = mediaByQuestion(state, world.cache.serverMedia());
    const isComplete = areComplete(this.hands, this.present().sections, enteredDrafts(state), saved);
    // what was said before is about something else, and would cover what is missing
    if (!isComplete) world.stage.clear();
    return isComplete;
  }

  async previous(): Promise<void> {
    const { isInAndroidApp, returnTo, stage } = this.hands.world;
    if (this.present().index > 0) await this.move(-1);
    else if (isInAndroidApp) await this.leave(() => stage.leaveTo(nativeRoutineReturnPath(returnTo)));
  }

  /** To where the visit came from. */
  back(): Promise<void> {
    const { store, world } = this.hands;
    return this.leave(() => world.stage.leaveTo(leaveTarget(store.read(), world)));
  }

  /** Stores what was entered, then goes on with `navigate`. Whoever would lose something is asked first. */
  async leave(navigate: () => unknown): Promise<void> {
    const { store } = this.hands;
    if (store.read().isLeaving) return;
    store.tell({ type: 'leaveBegun' });
    const refuse = ({ keys, reason }: Loss) => {
      this.onward = navigate;
      this.lost = keys;
      const text = `Não foi possível sair com segurança. A resposta permanece nesta tela. ${reason}`;
      store.tell({ type: 'leaveRefused', reason: text });
    };
    try {
      const loss = await this.storeBeforeLeaving();
      if (loss) refuse(loss);
      else await navigate();
    } catch (failure) {
      refuse({ keys: [], reason: failureSentence(failure) });
    } finally {
      store.tell({ type: 'leaveEnded' });
    }
  }

  /** Returns what would be lost all the same. */
  private async storeBeforeLeaving(): Promise<Loss | null> {
    const { hands } = this;
    const state = hands.store.read();
    // its field is still being written in when the phone's own button leads back
    if (isEditable(state, hands.world.rights) && isRemarkUnstored(state)) {
      hands.observation.save().catch(() => {});
    }
    const screen = new AbortController();
    const options = { isLeaving: true, signal: screen.signal };
    const stored = flushBarrier(hands, this.present().sections, options).then(
      () => 'all' as const,
      (failure: unknown) => ({ failure }),
    );
    // on a line through which nothing comes, an answer may take a minute to fail
    if ((await Promise.race([stored, pass(PATIENCE)])) === null && (await isAllRemembered(hands))) {
      screen.abort();
      return null;
    }
    if ((await Promise.race([stored, pass(LONG_PATIENCE - PATIENCE)])) === null) {
      const loss = await lossByLeaving(hands, null);
      if (loss && loss.keys.length > 0) return loss;
    }
    const outcome = await stored;
    if (outcome !== 'all') {
      const loss = await lossByLeaving(hands, outcome.failure);
      // a photo that was refused once more has said so, and has its copy
      if (!loss) hands.world.stage.clear();
      return loss;
    }
    // the closing remark goes to the server only with the finish
    return hands.world.isInAndroidApp && isRemarkUnstored(hands.store.read())
      ? lossByLeaving(hands, null)
      : null;
  }

  /** Gives up what the worker was asked about, and nothing else. */
  async leaveAnyway(): Promise<void> {
    this.stay();
    await giveUp(this.hands, this.lost);
    await this.onward();
  }

  stay(): void {
    this.hands.store.tell({ type: 'leaveSettled' });
  }

  private move(step: 1 | -1, isAllowed?: () => Promise<boolean>): Promise<void> {
    const { store, world, road } = this.hands;
    const work = async (signal: AbortSignal) => {
      const { index, sections } = this.present();
      // whoever leaves before the server has responded turns no page any more
      await unlessStopped(storeEverything(this.hands, sections), signal);
      if (!signal.aborted) this.open(index + step);
    };
    // whoever can only read has nothing to store, and can't mend what is missing
    const isReading = !isEditable(store.read(), world.rights);
    return this.acting.run('move', work, isReading ? {} : { needsServer: road().needsServer, isAllowed });
  }

  private open(index: number): void {
    const { store, world } = this.hands;
    const page = shownPage(fillingOf(store.read()), index);
    store.tell({ type: 'pageOpened', index: page });
    world.stage.showTop();
  }

  private present() {
    const state = this.hands.store.read();
    const filling = fillingOf(state);
    const index = shownPage(filling, state.pageIndex);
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
  const isDone = isServerConfirmedLocalState(shownLocalState(state));
  if (isInAndroidApp && isDone && !cameToDiscard) return nativeRoutineReturnPath(returnTo);
  return returnTo || '/execucoes';
}
