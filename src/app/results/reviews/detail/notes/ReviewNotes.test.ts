import { AxiosError, type AxiosResponse } from 'axios';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ReviewNotes } from './ReviewNotes';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const lostLine = () => new AxiosError('Network Error');
const refusal = () => new AxiosError('', '', undefined, undefined, { status: 409 } as AxiosResponse);

/** Opens a review with one note, "Foto escura". `respond` is the server's response to each save. */
function openReview(respond: () => Promise<unknown> = async () => {}) {
  const sent: string[] = [];
  const renew = vi.fn();
  const store = (_questionId: string, text: string) => {
    sent.push(text);
    return respond();
  };
  const server = { store, renew, readRound: async () => 1 };
  const notes = new ReviewNotes(server);
  notes.takeStored(1, new Map([['photo', 'Foto escura']]));
  return { notes, sent, renew, server, close: notes.open() };
}

test.each([
  ['a new text, once the typing has paused', [' Outra', ' Outra foto '], ['Outra foto'], 'saved'],
  ['no text, which takes the note away', ['  '], [''], 'saved'],
  ['nothing, when the old text is back', ['Fot', 'Foto escura '], [], 'idle'],
])('sends %s', async (_, typed, expected, state) => {
  const { notes, sent, renew } = openReview();
  for (const text of typed) {
    notes.write('photo', text);
    expect(notes.hasUnsaved()).toBe(true);
    await vi.advanceTimersByTimeAsync(700);
  }
  expect(sent).toEqual([]);
  await vi.advanceTimersByTimeAsync(100);
  expect(sent).toEqual(expected);
  expect(renew).toHaveBeenCalledTimes(expected.length);
  expect(notes.read('photo')).toEqual({ text: typed.at(-1), state });
});

test('a field or a screen that goes away loses no note', async () => {
  const { notes, sent, renew, close } = openReview();
  notes.write('photo', 'Outra foto');
  notes.sendWaiting('photo');
  notes.write('door', 'Porta aberta');
  close();
  await vi.runAllTimersAsync();
  expect(sent).toEqual(['Outra foto', 'Porta aberta']);
  expect(renew).toHaveBeenCalledTimes(2);
});

test('what is typed while a note is on its way is sent after it, and a late response changes nothing', async () => {
  const arrivals: (() => void)[] = [];
  const { notes, sent } = openReview(() => new Promise<void>((resolve) => arrivals.push(resolve)));
  notes.write('photo', 'Um');
  await vi.advanceTimersByTimeAsync(800);
  notes.write('photo', 'Um dois');
  await vi.advanceTimersByTimeAsync(800);
  expect(sent).toEqual(['Um']);
  arrivals[0]?.();
  await vi.advanceTimersByTimeAsync(0);
  expect(sent).toEqual(['Um', 'Um dois']);
  notes.takeStored(1, new Map([['photo', 'Um']]));
  expect(notes.read('photo')).toEqual({ text: 'Um dois', state: 'saving' });
  arrivals[1]?.();
  await vi.advanceTimersByTimeAsync(0);
  expect(notes.hasUnsaved()).toBe(false);
});

test('without a line a note stays, and goes by itself once the line is back', async () => {
  let hasLine = false;
  const { notes, sent } = openReview(async () => {
    if (!hasLine) throw lostLine();
  });
  notes.write('photo', 'Outra foto');
  expect(await notes.saveAll()).toBe(false);
  expect(notes.read('photo')).toMatchObject({ text: 'Outra foto', state: 'failed' });
  hasLine = true;
  await vi.advanceTimersByTimeAsync(3000);
  expect(notes.read('photo').state).toBe('saved');
  expect(sent).toEqual(['Outra foto', 'Outra foto']);
});

test('after a lost response the old text is sent, too: the server may hold the new one', async () => {
  const responses = [() => Promise.reject(lostLine()), () => Promise.resolve()];
  const { notes, sent } = openReview(() => responses.shift()?.() ?? Promise.resolve());
  notes.write('photo', 'Outra foto');
  await notes.saveAll();
  notes.write('photo', 'Foto escura');
  expect(await notes.saveAll()).toBe(true);
  expect(sent).toEqual(['Outra foto', 'Foto escura']);
});

test('a refused note is not sent again by itself, and goes only when its writer gives it up', async () => {
  const { notes, sent } = openReview(() => Promise.reject(refusal()));
  notes.write('photo', 'Tarde demais');
  await vi.runAllTimersAsync();
  notes.takeStored(1, new Map([['photo', 'De outra pessoa']]));
  expect(sent).toEqual(['Tarde demais']);
  expect(notes.read('photo')).toMatchObject({ text: 'Tarde demais', state: 'failed' });
  notes.discard('photo');
  expect(notes.read('photo')).toEqual({ text: 'De outra pessoa', state: 'idle' });
});

test('a note that its round has left behind stands beside no later answer, and is kept until its writer drops it', async () => {
  const { notes, sent } = openReview(() => Promise.reject(refusal()));
  notes.write('photo', 'Tarde demais');
  expect(await notes.saveAll()).toBe(false);
  notes.write('door', 'Porta aberta');
  // a new round unmounts the fields, which save their text
  notes.sendWaiting('door');
  notes.takeStored(2, new Map());
  await vi.runAllTimersAsync();
  expect(await notes.saveAll()).toBe(true);
  expect(sent).toEqual(['Tarde demais']);
  expect(notes.read('photo')).toEqual({ text: '', state: 'idle' });
  const texts = () => notes.readLeftovers().map(({ round, note }) => [round, note.text]);
  expect(texts()).toEqual([
    [1, 'Tarde demais'],
    [1, 'Porta aberta'],
  ]);
  for (const { note } of notes.readLeftovers()) notes.dropLeftover(note);
  expect(notes.hasUnstored()).toBe(false);
});

test('who had no line learns of the next round before a note could slip into it', async () => {
  const { notes, sent, server } = openReview(() => Promise.reject(lostLine()));
  notes.write('photo', 'Outra foto');
  await notes.saveAll();
  server.readRound = async () => 2;
  await vi.runAllTimersAsync();
  expect(sent).toEqual(['Outra foto']);
  expect(notes.readLeftovers()).toMatchObject([{ questionId: 'photo', round: 1 }]);
});
