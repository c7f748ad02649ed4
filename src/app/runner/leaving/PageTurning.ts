/** Turns the pages of a form, and leaves it. Nobody gets away before everything is stored. */
import { areComplete, storeEverything } from '../finishing/findIssues';
import { flushBarrier } from '../finishing/flushBarrier';
import type { Acting } from '../opened/Acting';
import type { RunnerHands } from '../opened/runnerHands';
import { failureSentence } from '../saving/failureSentence';
import { saveFailureText } from '../saving/saveFailures';
import { fillingOf, shownPage } from '../state/filling';
import { mediaByQuestion } from '../state/questionMedia';
import { shownLocalState } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';
import { enteredDrafts } from '../state/unsavedDrafts';
import { rememberPage } from './rememberedPage';
import { isServerConfirmedLocalState, nativeRoutineReturnPath } from './returnPaths';

export class PageTurning {
  /** Where the worker wanted to go when something could not be saved. */
  private onward: () => unknown = () => {};

  constructor(
    private readonly hands: RunnerHands,
    private readonly acting: Acting,
  ) {}

  next(): Promise<void> {
    const work = async () => {
      const { index, sections } = this.present();
      await storeEverything(this.hands, sections);
      this.open(index + 1);
    };
    return this.move(work, () => this.isPageComplete());
  }

  private async isPageComplete(): Promise<boolean> {
    const { store, world, phoneMedia } = this.hands;
    // a photo that the screen has still to hear of isn't missing
    if (!store.read().isMediaRead) await phoneMedia.read();
    await world.cache.serverMediaRead();
    const state = store.read();
    const saved = mediaByQuestion(state, world.cache.serverMedia());
    return areComplete(this.hands, this.present().sections, enteredDrafts(state), saved);
  }

  async previous(): Promise<void> {
    const { index, sections } = this.present();
    const { isInAndroidApp, returnTo, stage } = this.hands.world;
    if (index === 0) {
      if (isInAndroidApp) await this.leave(() => stage.leaveTo(nativeRoutineReturnPath(returnTo)));
      return;
    }
    await this.move(async () => {
      await storeEverything(this.hands, sections);
      this.open(index - 1);
    });
  }

  /** To where the visit came from. */
  back(): Promise<void> {
    const { store, world } = this.hands;
    return this.leave(() => world.stage.leaveTo(leaveTarget(store.read(), world)));
  }

  /** Stores what was entered, then goes on with `navigate`. What can't be stored keeps the screen open. */
  async leave(navigate: () => unknown): Promise<void> {
    const { store } = this.hands;
    if (store.read().isLeaving) return;
    store.tell({ type: 'leaveBegun' });
    try {
      await flushBarrier(this.hands, this.present().sections, { allowDurablePendingMedia: true });
      await navigate();
    } catch (failure) {
      this.onward = navigate;
      const sentence = saveFailureText(store.read(), failure) ?? failureSentence(failure);
      const reason = `Não foi possível sair com segurança. A resposta permanece nesta tela. ${sentence}`;
      store.tell({ type: 'leaveRefused', reason });
    } finally {
      store.tell({ type: 'leaveEnded' });
    }
  }

  /** Gives up what could not be saved. */
  async leaveAnyway(): Promise<void> {
    this.hands.memory.forget();
    this.stay();
    await this.onward();
  }

  stay(): void {
    this.hands.store.tell({ type: 'leaveSettled' });
  }

  private move(work: () => Promise<void>, isAllowed?: () => Promise<boolean>): Promise<void> {
    return this.acting.run('move', work, { needsServer: this.hands.road().needsServer, isAllowed });
  }

  private open(index: number): void {
    const { store, world } = this.hands;
    const page = shownPage(fillingOf(store.read()), index);
    store.tell({ type: 'pageOpened', index: page });
    rememberPage(world.executionId, page);
    world.stage.showTop();
  }

  private present() {
    const state = this.hands.store.read();
    const filling = fillingOf(state);
    const index = shownPage(filling, state.pageIndex);
    return { index, sections: filling.pages[index] ?? [] };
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
