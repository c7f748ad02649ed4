/*
 * Runs `ReviewNotes` against a fake server and a fake clock, so the 800 ms debounce and the 3000
 * ms retry pass only when a test advances time. The tests edit notes through the public methods,
 * let timers and promises settle, then check which texts reached the server and what the reviewer
 * still sees. They go from plain saves through edits during a save to lost responses, refusals and
 * ended rounds.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ReviewNotes } from './ReviewNotes';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const connectionError = () => new AxiosError('Network Error');
/**
 * Carries a response with a status, so the save counts as refused and isn't retried;
 * `connectionError` has no response and is.
 */
const refusal = () => new AxiosError('', '', undefined, undefined, { status: 409 } as AxiosResponse);

/** Opens a review with one note, "Foto escura". `respond` is the server's response to each save. */
function openReview(respond: () => Promise<unknown> = async () => {}) {
  const sent: string[] = [];
  const reloadReview = vi.fn();
  const store = (_questionId: string, text: string) => {
    sent.push(text);
    return respond();
  };
  const server = { store, reloadReview, readCurrentRound: async () => 1 };
  const notes = new ReviewNotes(server);
  // The round is still 0 here, so this first update orphans nothing; it only sets the stored text
  // that later edits are compared with.
  notes.updateNotesFromServer(1, new Map([['photo', 'Foto escura']]));
  // Opening the screen also turns on automatic retries, which are scheduled only while
  // `isScreenOpen` is true.
  return { notes, sent, reloadReview, server, close: notes.onScreenOpen() };
}

test.each([
  ['changed', [' Outra', ' Outra foto '], ['Outra foto'], 'saved'],
  ['cleared', ['  '], [''], 'saved'],
  ['changed back', ['Fot', 'Foto escura '], [], 'idle'],
])('saves a note when typing pauses, unless its text is the same: %s', async (_, typed, expected, state) => {
  const { notes, sent, reloadReview } = openReview();
  for (const text of typed) {
    notes.editNote('photo', text);
    expect(notes.hasUnsavedNotes()).toBe(true);
    await vi.advanceTimersByTimeAsync(700);
  }
  // With two edits, 1400 ms have passed, but the second edit restarted the debounce at 700 ms, so
  // it ends at 1500 ms.
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  // Texts are trimmed before they are compared and sent: "Foto escura " equals the stored text and
  // isn't sent, while two blanks become an empty text and are.
  expect(sent).toEqual(expected);
  expect(reloadReview).toHaveBeenCalledTimes(expected.length);
  expect(notes.readNote('photo')).toEqual({ text: typed.at(-1), state });
});

test('saves a note at once if its field or the screen closes', async () => {
  const { notes, sent, reloadReview, close } = openReview();
  notes.editNote('photo', 'Outra foto');
  notes.saveDebouncedNoteNow('photo');
  notes.editNote('door', 'Porta aberta');
  close();
  await vi.runAllTimersAsync();
  expect(sent).toEqual(['Outra foto', 'Porta aberta']);
  expect(reloadReview).toHaveBeenCalledTimes(2);
});

test('saves text that the reviewer has typed while the note was being saved', async () => {
  const arrivals: (() => void)[] = [];
  const { notes, sent } = openReview(() => new Promise<void>((resolve) => arrivals.push(resolve)));
  notes.editNote('photo', 'Um');
  await vi.advanceTimersByTimeAsync(800);
  notes.editNote('photo', 'Um dois');
  await vi.advanceTimersByTimeAsync(800);
  expect(sent).toEqual(['Um']);
  // The second save was due at 1600 ms, but the queue holds it until this response. The first save
  // then finds a newer note object and leaves its state alone.
  arrivals[0]?.();
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual(['Um', 'Um dois']);
  notes.updateNotesFromServer(1, new Map([['photo', 'Um']]));
  expect(notes.readNote('photo')).toEqual({ text: 'Um dois', state: 'saving' });
  arrivals[1]?.();
  await vi.advanceTimersByTimeAsync(0);
  expect(notes.hasUnsavedNotes()).toBe(false);
});

test('keeps a reviewer’s note after a network error, and saves it automatically later', async () => {
  let isOnline = false;
  const { notes, sent } = openReview(async () => {
    if (!isOnline) throw connectionError();
  });
  notes.editNote('photo', 'Outra foto');
  expect(await notes.saveAllNotes()).toBe(false);
  expect(notes.readNote('photo')).toMatchObject({ text: 'Outra foto', state: 'failed' });
  isOnline = true;
  // The failed attempt left the note unconfirmed, so the retry reads the round first; it is still
  // 1, and the text is sent again.
  await vi.advanceTimersByTimeAsync(3000);
  expect(notes.readNote('photo').state).toBe('saved');
  expect(sent).toEqual(['Outra foto', 'Outra foto']);
});

test('if a save got no response, saves the note again even after it was changed back', async () => {
  const responses = [() => Promise.reject(connectionError()), () => Promise.resolve()];
  const { notes, sent } = openReview(() => responses.shift()?.() ?? Promise.resolve());
  notes.editNote('photo', 'Outra foto');
  await notes.saveAllNotes();
  notes.editNote('photo', 'Foto escura');
  // The text equals the stored one again, but the server may have received "Outra foto", so the
  // comparison is skipped.
  expect(await notes.saveAllNotes()).toBe(true);
  expect(sent).toEqual(['Outra foto', 'Foto escura']);
});

test('keeps a note that the server has refused until the reviewer discards it', async () => {
  const { notes, sent } = openReview(() => Promise.reject(refusal()));
  notes.editNote('photo', 'Tarde demais');
  await vi.runAllTimersAsync();
  // The failed text stays on display, but the stored text beneath it changes, and that is what
  // `revertNote` restores below.
  notes.updateNotesFromServer(1, new Map([['photo', 'De outra pessoa']]));
  expect(sent).toEqual(['Tarde demais']);
  expect(notes.readNote('photo')).toMatchObject({ text: 'Tarde demais', state: 'failed' });
  notes.revertNote('photo');
  expect(notes.readNote('photo')).toEqual({ text: 'De outra pessoa', state: 'idle' });
});

test('lists unsaved notes of an earlier review round separately until the reviewer discards them', async () => {
  const { notes, sent } = openReview(() => Promise.reject(refusal()));
  notes.editNote('photo', 'Tarde demais');
  expect(await notes.saveAllNotes()).toBe(false);
  notes.editNote('door', 'Porta aberta');
  // a new round unmounts the fields, which save their text
  notes.saveDebouncedNoteNow('door');
  notes.updateNotesFromServer(2, new Map());
  await vi.runAllTimersAsync();
  // True although two notes were never saved: only notes of the current round count here, and
  // orphans are checked separately.
  expect(await notes.saveAllNotes()).toBe(true);
  expect(sent).toEqual(['Tarde demais']);
  expect(notes.readNote('photo')).toEqual({ text: '', state: 'idle' });
  const texts = () => notes.readOrphanedNotes().map(({ round, note }) => [round, note.text]);
  expect(texts()).toEqual([
    [1, 'Tarde demais'],
    [1, 'Porta aberta'],
  ]);
  // Orphans are matched by object identity, and each discard builds a new array, so the loop still
  // walks the complete old one.
  for (const { note } of notes.readOrphanedNotes()) notes.discardOrphanedNote(note);
  expect(notes.hasUnsavedOrOrphanedNotes()).toBe(false);
});

test('doesn’t retry a note after a network error if a new review round has begun since', async () => {
  const { notes, sent, server } = openReview(() => Promise.reject(connectionError()));
  notes.editNote('photo', 'Outra foto');
  await notes.saveAllNotes();
  server.readCurrentRound = async () => 2;
  // The retry after 3000 ms reads round 2, which orphans the note before anything is sent.
  await vi.runAllTimersAsync();
  expect(sent).toEqual(['Outra foto']);
  expect(notes.readOrphanedNotes()).toMatchObject([{ questionId: 'photo', round: 1 }]);
});
