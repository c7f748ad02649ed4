/*
 * Checks that an answer still being saved isn't sent, and that nothing is told, once the session
 * has another user or tenant.
 */
import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

test.each([
  ['another user signs in', { user: 'patricia' }],
  ['the user switches to another Portal', { tenant: 'ipe' }],
])('doesn’t send an answer if %s while it is being saved', async (_, change) => {
  const { runner, server, session, type, told } = testRunner([section('s', [question('who')])]);
  type('who', 'Ana');
  const saved = runner.saving.saveAnswer('who');
  // Runs before anything is awaited, so the change falls in the middle of the save.
  Object.assign(session, change);
  await expect(saved).rejects.toThrow();
  expect(server.texts()).toEqual({});
  await runner.pages.openNextPage();
  expect(told).toEqual([]);
});
