/**
 * The notes that a reviewer writes on the answers of one review, saved automatically with a debounce. They live as long
 * as the screen, as their fields unmount when the reviewer scrolls, collapses a section or turns the phone. Only the
 * reviewer can discard an unsaved note.
 *
 * If a colleague ends the round before a note is saved, it isn't sent to the next round, where it would stand beside
 * corrected answers. It is kept as an orphaned note, to be read and copied.
 */
import { KeyedQueue } from '../../../../../client/keyedQueue';
import { isTransientFailure } from '../../../../runner/saving/operationErrors';

const TYPING_PAUSE = 800;
/** Milliseconds until a failed save is retried: no event tells when the server can be reached again. */
const NEXT_TRY = 3000;

export interface ReviewNote {
  text: string;
  state: 'idle' | 'saving' | 'saved' | 'failed';
  /** The error of a failed save. */
  failure?: unknown;
}

/** A note that wasn't saved before its round ended. */
export interface LeftoverNote {
  questionId: string;
  round: number;
  note: ReviewNote;
}

interface NoteServer {
  /** Reads the review's round from the server, as the screen's may be stale. */
  readRound(): Promise<number>;
  /** An empty text removes the note. */
  store(questionId: string, text: string): Promise<unknown>;
  /** Called when a note was saved, refused or discarded. */
  renew(): void;
}

const NO_NOTE: ReviewNote = { text: '', state: 'idle' };
export const isUnsaved = ({ state }: ReviewNote) => state === 'saving' || state === 'failed';

export class ReviewNotes {
  private readonly notes = new Map<string, ReviewNote>();
  private readonly stored = new Map<string, string>();
  private round = 0;
  private leftovers: readonly LeftoverNote[] = [];
  /** Questions whose last save got no response: the server may hold the old text or the new one. */
  private readonly uncertain = new Set<string>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  private readonly queue = new KeyedQueue();
  private readonly listeners = new Set<() => void>();
  /** Whether the review is still on the screen. */
  isOpen = false;

  constructor(private readonly server: NoteServer) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  read(questionId: string): ReviewNote {
    return this.notes.get(questionId) ?? NO_NOTE;
  }

  /** Returns the same array until it changes, as `useSyncExternalStore` requires. */
  readonly readLeftovers = (): readonly LeftoverNote[] => this.leftovers;

  readonly hasUnsaved = (): boolean => [...this.notes.values()].some(isUnsaved);

  /** Whether closing the screen would lose a note. */
  readonly hasUnstored = (): boolean => this.hasUnsaved() || this.leftovers.length > 0;

  /** Call it when the screen opens, and the returned function when it closes. */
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

  /** Takes over the server's notes of a round, by question. Unsaved text stays as it is. */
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

  /** Saves a note without waiting for the debounce, for example when its field unmounts. */
  sendWaiting(questionId: string): void {
    if (this.timers.has(questionId)) void this.save(questionId);
  }

  /** Returns whether all notes are saved afterwards. */
  async saveAll(): Promise<boolean> {
    await Promise.all([...this.notes].map(([questionId, note]) => isUnsaved(note) && this.save(questionId)));
    return !this.hasUnsaved();
  }

  /** Restores the text that the server holds. */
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

  /** Saves of one question run one after the other, each with the latest text. */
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
          // while the connection was lost, the round may have ended
          this.enterRound(await this.server.readRound());
          if (this.read(questionId) !== note) return;
        }
        if (isNews) await this.send(questionId, text);
        // text typed meanwhile has its own save; if the round ended meanwhile, the note was saved in time and isn't
        // orphaned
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
