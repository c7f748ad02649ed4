/*
 * Checks which failures count as an unreachable server, each with the browser online and then
 * offline.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isNetworkFailure } from './networkFailure';

afterEach(() => vi.unstubAllGlobals());

// A response settles the matter before the message is read, so status 503 gives false even
// offline. Failures with no known code or message depend on `navigator.onLine` alone.
test.each<[unknown, whenOnline: boolean, whenOffline: boolean]>([
  [{ response: { status: 503 }, message: 'Network Error' }, false, false],
  [new TypeError('Failed to fetch'), true, true],
  [{ code: 'ECONNABORTED', response: null }, true, true],
  [{ isNetworkError: true }, true, true],
  [new Error('Formulário sem perguntas'), false, true],
  ['no failure object', false, true],
])('the error %o counts as a network error: online %s, offline %s', (failure, whenOnline, whenOffline) => {
  vi.stubGlobal('navigator', { onLine: true });
  expect(isNetworkFailure(failure)).toBe(whenOnline);
  vi.stubGlobal('navigator', { onLine: false });
  expect(isNetworkFailure(failure)).toBe(whenOffline);
});
