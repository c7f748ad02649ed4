/*
 * Replaces the stored session while a response is pending, then checks whether the two guards
 * still deliver it. One guard compares session and Portal, the other only the user.
 */
import { expect, test } from 'vitest';
import type { SessionRecord } from '../records/account';
import { openTab, sampleSession, stubBrowser } from '../testBrowser';

const session = sampleSession();
const elsewhere = sampleSession({ session_id: 'next', user: { ...session.user, empresa_id: 'other' } });
const somebodyElse = sampleSession({ session_id: 'next', user: { ...session.user, id: 'bia' } });

test.each<[string, SessionRecord | null, requestSession: boolean, person: boolean]>([
  ['none after a token refresh', { ...session, refresh_token: 'renewed' }, true, true],
  ['only those for one Portal after a Portal switch', elsewhere, false, true],
  ['all after a change of user', somebodyElse, false, false],
  ['all after signing out', null, false, false],
])('rejects responses to a former session: %s', async (_case, present, isForSameSession, isForPerson) => {
  stubBrowser();
  const { SessionStore } = await openTab();
  const { rejectIfSessionReplaced, rejectIfUserChanged } = await import('./requestSession');
  SessionStore.set(session);
  let arrive = (_password: string) => {};
  const response = new Promise<string>((resolve) => {
    arrive = resolve;
  });
  // Both guards must be called before the store changes, as they note the current session when
  // called. Mapping the outcomes to booleans lets `Promise.all` report both, even if one rejects.
  const reached = [rejectIfSessionReplaced(response), rejectIfUserChanged(response)].map((told) =>
    told.then(
      () => true,
      () => false,
    ),
  );
  if (present) SessionStore.set(present);
  else SessionStore.clear();
  // Resolves only now, so that the guards compare their noted session with the replaced one.
  arrive('secret');
  expect(await Promise.all(reached)).toEqual([isForSameSession, isForPerson]);
});
