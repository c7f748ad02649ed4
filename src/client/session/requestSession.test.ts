import { expect, test } from 'vitest';
import type { SessionRecord } from '../records/account';
import { openTab, sampleSession, stubBrowser } from '../testBrowser';

const session = sampleSession();
const elsewhere = sampleSession({ session_id: 'next', user: { ...session.user, empresa_id: 'other' } });
const somebodyElse = sampleSession({ session_id: 'next', user: { ...session.user, id: 'bia' } });

test.each<[string, SessionRecord | null, requestSession: boolean, person: boolean]>([
  ['none, only a new token', { ...session, refresh_token: 'renewed' }, true, true],
  ['same user, another Portal', elsewhere, false, true],
  ['another user', somebodyElse, false, false],
  ['signed out', null, false, false],
])('rejects a response after a session change: %s', async (_case, present, isForSameSession, isForPerson) => {
  stubBrowser();
  const { SessionStore } = await openTab();
  const { rejectIfSessionReplaced, rejectIfUserChanged } = await import('./requestSession');
  SessionStore.set(session);
  let arrive = (_password: string) => {};
  const response = new Promise<string>((resolve) => {
    arrive = resolve;
  });
  const reached = [rejectIfSessionReplaced(response), rejectIfUserChanged(response)].map((told) =>
    told.then(
      () => true,
      () => false,
    ),
  );
  if (present) SessionStore.set(present);
  else SessionStore.clear();
  arrive('secret');
  expect(await Promise.all(reached)).toEqual([isForSameSession, isForPerson]);
});
