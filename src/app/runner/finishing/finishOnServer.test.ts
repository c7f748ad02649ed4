/*
 * Checks that a finish request failing with a network error still opens the result, without an
 * error message, if the execution has ended.
 */
import { AxiosError } from 'axios';
import { expect, onTestFinished, test, vi } from 'vitest';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

test('a finish whose answer was lost on the way counts as done', async () => {
  vi.stubGlobal('sessionStorage', { removeItem: () => {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { runner, server, type, told, left } = testRunner([section('s', [question('who')])]);
  type('who', 'Ana');
  await runner.saving.save('who');
  // Set after the save, so that the answer is stored before the connection fails.
  server.line = () => Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK));
  await runner.finishing.request();
  expect(told).toEqual([]);
  expect(left).toEqual([expect.stringMatching(/^\/execucoes\/execution\?/)]);
});
