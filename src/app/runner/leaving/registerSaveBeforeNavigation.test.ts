/*
 * Follows one form from a saved answer through a typed final observation to its finish, and checks
 * at each step whether a navigation guard is held.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';
import { registerSaveBeforeNavigation } from './registerSaveBeforeNavigation';

beforeEach(() => {
  stubBrowser();
  vi.stubGlobal('sessionStorage', { removeItem: () => {} });
});

test('intercepts navigation away from the form until its final observation was sent', async () => {
  const guards = new Set<string>();
  // The set holds the key from registration until the returned function is called, so its size
  // shows whether a guard is in place.
  const registerGuard = (key: string) => {
    guards.add(key);
    return () => void guards.delete(key);
  };
  const { runner, type } = testRunner([section('s', [question('who')])]);
  registerSaveBeforeNavigation(runner, { registerGuard });
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  // With the answer saved nothing is at risk, so the guard counted next comes from the observation
  // alone.
  expect(guards.size).toBe(0);
  runner.store.dispatch({ type: 'finalObservationTyped', text: 'Voltar em maio' });
  expect(guards.size).toBe(1);
  await runner.finishing.finishExecution();
  expect(guards.size).toBe(0);
});
