/*
 * Checks that `store` takes in each keystroke at once, while `shown` lags behind and then takes
 * over the very same state object, after a pause or soon after a save starts.
 */
import { expect, test, vi } from 'vitest';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

test('debounces updates of the screen while the worker types, but updates the store at once', () => {
  vi.useFakeTimers();
  const { runner, type } = testRunner([section('s', [question('q')])]);
  const { store, shown } = runner;
  const onShown = vi.fn();
  shown.subscribe(onShown);
  const textOf = (state: ReturnType<typeof store.getState>) => state.drafts.q?.text;

  // After these 300 ms `shown` still has the empty text; a single later update covers all three
  // keystrokes.
  for (const text of ['o', 'ol', 'olá']) {
    type('q', text);
    vi.advanceTimersByTime(100);
  }
  expect(textOf(store.getState())).toBe('olá');
  expect(textOf(shown.getState())).toBe('');
  vi.advanceTimersByTime(1000);
  expect(shown.getState()).toBe(store.getState());
  expect(onShown).toHaveBeenCalledOnce();

  type('q', 'olá!');
  store.dispatch({ type: 'queueRead', items: [] });
  expect(textOf(shown.getState())).toBe('olá');
  // Unlike `queueRead`, this event ends the wait, so 20 ms are enough.
  store.dispatch({ type: 'saveStarted', key: 'q' });
  vi.advanceTimersByTime(20);
  expect(shown.getState()).toBe(store.getState());
  vi.useRealTimers();
});
