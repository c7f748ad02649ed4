/**
 * What a reviewer writes beside the questions of one review. A note saves itself shortly after the typing pauses. The
 * notes belong to the open screen, not to the fields: those come and go while people scroll, fold a section or turn
 * the phone. One that isn't stored yet is given up only when its writer says so.
 *
 * A note speaks of the answers of its round. One that a colleague's decision has overtaken never reaches the next
 * round, where it would stand beside corrected answers: it is kept as a leftover, to be read and copied.
 */
import { KeyedQueue } from '../../../../../client/keyedQueue';
import { isTransientFailure } from '../../../../runner/saving/operationErrors';

const TYPING_PAUSE = 800;
/** No event tells that the server can be reached again. */
const NEXT_TRY = 3000;

export interface ReviewNote {
  text: string;
  state: 'idle' | 'saving' | 'saved' | 'failed';
  /** Why it isn't stored. */
  failure?: unknown;
}

/** What wasn't stored before its round was over. */
export interface LeftoverNote {
  questionId: string;
  round: number;
  note: ReviewNote;
}

interface NoteServer {
  /** Of the review as it is now; the screen may know an older one. */
  readRound(): Promise<number>;
  /** An empty text removes the note. */
  store(questionId: string, text: string): Promise<unknown>;
  /** Something about the review has changed: by a note, or before one could be stored. */
  renew(): void;
}

const NO_NOTE: ReviewNote = { text: '', state: 'idle' };
/** Only here, and not with the server. */
export const isUnsaved = ({ state }: ReviewNote) => state === 'saving' || state === 'failed';

export class ReviewNotes {
  private readonly notes = new Map<string, ReviewNote>();
  private readonly stored = new Map<string, string>();
  private round = 0;
  private leftovers: readonly LeftoverNote[] = [];
  /** Lost responses leave open what the server holds. */
  private readonly uncertain = new Set<string>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  private readonly queue = new KeyedQueue();
  private readonly listeners = new Set<() => void>();
  /** People are still at the review. */
  isOpen = false;

  constructor(private readonly server: NoteServer) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  read(questionId: string): ReviewNote {
    return this.notes.get(questionId) ?? NO_NOTE;
  }

  /** The same list until it changes. */
  readonly readLeftovers = (): readonly LeftoverNote[] => this.leftovers;

  readonly hasUnsaved = (): boolean => [...this.notes.values()].some(isUnsaved);

  /** Something would be lost with the screen. */
  readonly hasUnstored = (): boolean => this.hasUnsaved() || this.leftovers.length > 0;

  /** The screen is there. The returned function is for when it goes. */
  open(): () => void {
    this.isOpen = true;
    return () => {
      this.isOpen = false;
      for (const [questionId, { state }] of this.notes) {
        if (state === 'saving') this.sendWaiting(questionId);
        else this.stopTimer(questionId);
      }
    };
  }

  /** What the server holds in this round, by question. Nobody's typing is touched. */
  takeStored(round: number, texts: ReadonlyMap<string, string>): void {
    this.enterRound(round);
    for (const questionId of new Set([...this.stored.keys(), ...texts.keys()])) {
      const text = texts.get(questionId) ?? '';
      this.stored.set(questionId, text);
      const note = this.read(questionId);
      if (!isUnsaved(note) && note.text.trim() !== text) this.show(questionId, { text, state: 'idle' });
    }
  }

  write(questionId: string, text: string): void {
    this.show(questionId, { text, state: 'saving' });
    this.sendIn(TYPING_PAUSE, questionId);
  }

  remove(questionId: string): void {
    this.write(questionId, '');
    this.sendWaiting(questionId);
  }

  /** To be called when a field goes away: nobody types there any more. */
  sendWaiting(questionId: string): void {
    if (this.timers.has(questionId)) void this.save(questionId);
  }

  /** Sends all that isn't stored; returns whether everything is then. */
  async saveAll(): Promise<boolean> {
    await Promise.all([...this.notes].map(([questionId, note]) => isUnsaved(note) && this.save(questionId)));
    return !this.hasUnsaved();
  }

  /** Goes back to what the server holds. */
  discard(questionId: string): void {
    this.stopTimer(questionId);
    this.show(questionId, { text: this.stored.get(questionId) ?? '', state: 'idle' });
    this.server.renew();
  }

  dropLeftover(dropped: ReviewNote): void {
    this.leftovers = this.leftovers.filter(({ note }) => note !== dropped);
    this.tell();
  }

  private enterRound(round: number): void {
    const ended = this.round;
    this.round = round;
    if (ended === 0 || ended === round) return;
    for (const [questionId, note] of this.notes) {
      this.stopTimer(questionId);
      if (isUnsaved(note) && note.text.trim()) {
        this.leftovers = [...this.leftovers, { questionId, round: ended, note }];
      }
    }
    this.notes.clear();
    this.stored.clear();
    this.uncertain.clear();
    this.tell();
  }

  /** Saves of one question follow each other, and each takes the text as it stands when its turn comes. */
  private save(questionId: string): Promise<void> {
    this.stopTimer(questionId);
    return this.queue.run(questionId, async () => {
      const note = this.read(questionId);
      if (!isUnsaved(note)) return;
      const text = note.text.trim();
      const isUncertain = this.uncertain.has(questionId);
      const isNews = isUncertain || text !== (this.stored.get(questionId) ?? '');
      try {
        if (isUncertain) {
          // whoever had no line doesn't know what others have decided since
          this.enterRound(await this.server.readRound());
          if (this.read(questionId) !== note) return;
        }
        if (isNews) await this.send(questionId, text);
        // what was typed meanwhile has a turn of its own; what its round left behind meanwhile has arrived after all
        if (this.read(questionId) !== note) return this.dropLeftover(note);
        this.show(questionId, { text: note.text, state: isNews ? 'saved' : 'idle' });
      } catch (failure) {
        const mayPass = isTransientFailure(failure);
        if (!mayPass) this.server.renew();
        if (this.read(questionId) !== note) return;
        this.show(questionId, { text: note.text, state: 'failed', failure });
        if (mayPass && this.isOpen) this.sendIn(NEXT_TRY, questionId);
      }
    });
  }

  private async send(questionId: string, text: string): Promise<void> {
    this.uncertain.add(questionId);
    await this.server.store(questionId, text);
    this.uncertain.delete(questionId);
    this.stored.set(questionId, text);
    this.server.renew();
  }

  private sendIn(pause: number, questionId: string): void {
    this.stopTimer(questionId);
    this.timers.set(
      questionId,
      setTimeout(() => void this.save(questionId), pause),
    );
  }

  private stopTimer(questionId: string): void {
    clearTimeout(this.timers.get(questionId));
    this.timers.delete(questionId);
  }

  private show(questionId: string, note: ReviewNote): void {
    this.notes.set(questionId, note);
    this.tell();
  }

  private tell(): void {
    for (const listener of this.listeners) listener();
  }
}
