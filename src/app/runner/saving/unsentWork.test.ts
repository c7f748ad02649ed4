/*
 * Plays a tab that closes and opens again: one runner types, then another built from the same form
 * reads back what was left unsaved. Both runners work on the stubbed `sessionStorage` of
 * `openTab`, which therefore has to be called first.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';
import { followUnsentWork } from './unsentWork';

const form = () => [section('s', [question('who'), question('what')])];

/**
 * `window` is a bare `EventTarget`, which is enough for the `pagehide` listener. The storage is a
 * new map per call, so one test can't see the texts of another.
 */
function openTab() {
  const stored = new Map<string, string>();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', new EventTarget());
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
}

test('what could not be saved is there again after a new sign-in, and is saved then', async () => {
  openTab();
  const before = testRunner(form());
  const end = followUnsentWork(before.runner);
  before.type('who', 'Ana');
  before.runner.observation.type('Voltar em maio');
  // Ending keeps the drafts at once. The pause after typing can't have run out yet, as nothing was
  // awaited since.
  end();

  const after = testRunner(form());
  expect(after.runner.store.read()).toMatchObject({
    drafts: { who: { text: 'Ana' } },
    finalObservation: 'Voltar em maio',
  });
  followUnsentWork(after.runner);
  await vi.waitFor(() => expect(after.server.texts()).toEqual({ who: 'Ana' }));

  // whoever leaves without saving doesn't want it back
  after.runner.memory.forget();
  expect(testRunner(form()).runner.store.read().drafts.who?.text).toBe('');
});

test('on the phone, a long text is stored while it is written, and what comes too late for that stays in the tab', async () => {
  openTab();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const saved: unknown[] = [];
  const created = {
    saveAnswerOffline: async (
      _: unknown,
      _id: string,
      _question: string,
      payload: { valor_texto: string },
    ) => {
      saved.push(payload.valor_texto);
      return { ...payload, id: 'answer' };
    },
  };
  const { runner, type } = testRunner(
    form(),
    { _offline_created: true },
    { created: created as never, identity: {} as never },
  );
  const end = followUnsentWork(runner);
  type('what', 'Tudo');
  type('what', 'Tudo certo');
  // Both edits lie within the advanced time and one text arrives, so the shorter one was never
  // saved separately.
  await vi.advanceTimersByTimeAsync(1500);
  expect(saved).toEqual(['Tudo certo']);

  // Replaced on the object that the runner was given, so that the phone refuses the next text.
  created.saveAnswerOffline = () => Promise.reject(new Error('OFFLINE_SCOPE_LOCKED'));
  type('what', 'Tudo certo, falta o letreiro');
  end();
  const { drafts } = testRunner(form(), { _offline_created: true }).runner.store.read();
  expect(drafts.what?.text).toBe('Tudo certo, falta o letreiro');
});
