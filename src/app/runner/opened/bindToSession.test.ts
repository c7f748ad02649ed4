import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

test.each([
  ['somebody else signs in', { user: 'patricia' }],
  ['the Portal is changed', { tenant: 'ipe' }],
])('an answer under way when %s is not saved in the wrong name', async (_, change) => {
  const { runner, server, session, type, told } = testRunner([section('s', [question('who')])]);
  type('who', 'Ana');
  const saved = runner.saving.saveAnswer('who');
  Object.assign(session, change);
  await expect(saved).rejects.toThrow();
  expect(server.texts()).toEqual({});
  await runner.pages.openNextPage();
  expect(told).toEqual([]);
});
