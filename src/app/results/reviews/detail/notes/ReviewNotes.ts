/**
 * Stores the notes that a reviewer writes on the answers of one review, and saves them automatically. Kept outside the
 * text fields, as these unmount when the reviewer scrolls, collapses a section or turns the phone. Only the reviewer
 * can discard an unsaved note.
 *
 * If a colleague ends the round before a note is saved, the note isn't sent, as it would appear beside corrected
 * answers in the next round. It becomes an orphaned note, which the reviewer can read and copy.
 */
import { KeyedQueue } from '../../../../../client/keyedQueue';
import { isTransientFailure } from '../../../../runner/saving/operationErrors';

const SAVE_DEBOUNCE = 800;
/** Milliseconds until a failed save is retried: no event tells when the server can be reached again. */
const RETRY_DELAY = 3000;

export interface ReviewNote {
  text: string;
  state: 'idle' | 'saving' | 'saved' | 'failed';
  failure?: unknown;
}

/** A note that wasn't saved before its round ended. */
export interface OrphanedNote {
  questionId: string;
  round: number;
  note: ReviewNote;
}

interface NoteServer {
  /** Reads the review's round from the server, as the screen's may be stale. */
  readCurrentRound(): Promise<number>;
  /** An empty text removes the note. */
  store(questionId: string, text: string): Promise<unknown>;
  /** Called when a note was saved, refused or discarded. */
  reloadReview(): void;
}

const EMPTY_NOTE: ReviewNote = { text: '', state: 'idle' };
export const isNoteUnsaved = ({ state }: ReviewNote) => state === 'saving' || state === 'failed';

export class ReviewNotes {
  private readonly notes = new Map<string, ReviewNote>();
  private readonly stored = new Map<string, string>();
  private round = 0;
  private orphans: readonly OrphanedNote[] = [];
  /** Questions whose last save got no response: the server may hold the old text or the new one. */
  private readonly unconfirmed = new Set<string>();
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();
  private readonly queue = new KeyedQueue();
  private readonly listeners = new Set<() => void>();
  /** Whether the review is still on the screen. */
  isScreenOpen = false;

  constructor(private readonly server: NoteServer) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  readNote(questionId: string): ReviewNote {
    return this.notes.get(questionId) ?? EMPTY_NOTE;
  }

  /** Returns the same array until it changes, as `useSyncExternalStore` requires. */
  readonly readOrphanedNotes = (): readonly OrphanedNote[] => this.orphans;

  readonly hasUnsavedNotes = (): boolean => [...this.notes.values()].some(isNoteUnsaved);

  /** Whether closing the screen would lose a note. */
  readonly hasUnsavedOrOrphanedNotes = (): boolean => this.hasUnsavedNotes() || this.orphans.length > 0;

  /** Returns a function to call when the screen closes. */
  onScreenOpen(): () => void {
    this.isScreenOpen = true;
    return () => {
      this.isScreenOpen = false;
      for (const [questionId, { state }] of this.notes) {
        if (state === 'saving') this.saveDebouncedNoteNow(questionId);
        else this.cancelScheduledNoteSave(questionId);
      }
    };
  }

  /** Updates the notes of a round with the server's, by question. Unsaved text is kept. */
  updateNotesFromServer(round: number, texts: ReadonlyMap<string, string>): void {
    this.switchToRound(round);
    for (const questionId of new Set([...this.stored.keys(), ...texts.keys()])) {
      const text = texts.get(questionId) ?? '';
      this.stored.set(questionId, text);
      const note = this.readNote(questionId);
      if (!isNoteUnsaved(note) && note.text.trim() !== text)
        this.setNote(questionId, { text, state: 'idle' });
    }
  }

  editNote(questionId: string, text: string): void {
    this.setNote(questionId, { text, state: 'saving' });
    this.scheduleNoteSave(SAVE_DEBOUNCE, questionId);
  }

  removeNote(questionId: string): void {
    this.editNote(questionId, '');
    this.saveDebouncedNoteNow(questionId);
  }

  /** Saves a note without waiting for the debounce, for example when its field unmounts. */
  saveDebouncedNoteNow(questionId: string): void {
    if (this.timers.has(questionId)) void this.saveNote(questionId);
  }

  /** Returns whether all notes are saved afterwards. */
  async saveAllNotes(): Promise<boolean> {
    await Promise.all(
      [...this.notes].map(([questionId, note]) => isNoteUnsaved(note) && this.saveNote(questionId)),
    );
    return !this.hasUnsavedNotes();
  }

  /** Restores the text that the server holds. */
  revertNote(questionId: string): void {
    this.cancelScheduledNoteSave(questionId);
    this.setNote(questionId, { text: this.stored.get(questionId) ?? '', state: 'idle' });
    this.server.reloadReview();
  }

  discardOrphanedNote(dropped: ReviewNote): void {
    this.orphans = this.orphans.filter(({ note }) => note !== dropped);
    this.notifyListeners();
  }

  private switchToRound(round: number): void {
    const endedRound = this.round;
    this.round = round;
    if (endedRound === 0 || endedRound === round) return;
    for (const [questionId, note] of this.notes) {
      this.cancelScheduledNoteSave(questionId);
      if (isNoteUnsaved(note) && note.text.trim()) {
        this.orphans = [...this.orphans, { questionId, round: endedRound, note }];
      }
    }
    this.notes.clear();
    this.stored.clear();
    this.unconfirmed.clear();
    this.notifyListeners();
  }

  /** Saves of one question run one after the other, each with the latest text. */
  private saveNote(questionId: string): Promise<void> {
    this.cancelScheduledNoteSave(questionId);
    return this.queue.runAfterPreviousTasks(questionId, async () => {
      const note = this.readNote(questionId);
      if (!isNoteUnsaved(note)) return;
      const text = note.text.trim();
      const isUnconfirmed = this.unconfirmed.has(questionId);
      const isChanged = isUnconfirmed || text !== (this.stored.get(questionId) ?? '');
      try {
        if (isUnconfirmed) {
          // the round may have ended since the last attempt
          this.switchToRound(await this.server.readCurrentRound());
          if (this.readNote(questionId) !== note) return;
        }
        if (isChanged) await this.sendNote(questionId, text);
        // the text was edited meanwhile (it has its own save), or the round has ended (this note was saved in time)
        if (this.readNote(questionId) !== note) return this.discardOrphanedNote(note);
        this.setNote(questionId, { text: note.text, state: isChanged ? 'saved' : 'idle' });
      } catch (failure) {
        const isTransient = isTransientFailure(failure);
        if (!isTransient) this.server.reloadReview();
        if (this.readNote(questionId) !== note) return;
        this.setNote(questionId, { text: note.text, state: 'failed', failure });
        if (isTransient && this.isScreenOpen) this.scheduleNoteSave(RETRY_DELAY, questionId);
      }
    });
  }

  private async sendNote(questionId: string, text: string): Promise<void> {
    this.unconfirmed.add(questionId);
    await this.server.store(questionId, text);
    this.unconfirmed.delete(questionId);
    this.stored.set(questionId, text);
    this.server.reloadReview();
  }

  private scheduleNoteSave(pause: number, questionId: string): void {
    this.cancelScheduledNoteSave(questionId);
    this.timers.set(
      questionId,
      setTimeout(() => void this.saveNote(questionId), pause),
    );
  }

  private cancelScheduledNoteSave(questionId: string): void {
    clearTimeout(this.timers.get(questionId));
    this.timers.delete(questionId);
  }

  private setNote(questionId: string, note: ReviewNote): void {
    this.notes.set(questionId, note);
    this.notifyListeners();
  }

  private notifyListeners(): void {
    for (const listener of this.listeners) listener();
  }
}
