import { isCancel } from 'axios';
import { beforeEach, expect, test } from 'vitest';
import { SessionStore } from '../../../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../../../client/testBrowser';
import { reloadSessionAfterChange } from './useSessionReload';

beforeEach(() => {
  stubBrowser();
  SessionStore.set(sampleSession());
});

const elsewhere = () => {
  const session = sampleSession();
  SessionStore.set({ ...session, user: { ...session.user, empresa_id: 'other' } });
};

test.each<[string, () => Promise<unknown>, string]>([
  ['the session learns of it', async () => {}, 'followed'],
  ['the session can’t be read', () => Promise.reject(new Error('Network Error')), 'not followed'],
  ['it has ended the session', async () => SessionStore.clear(), 'cancelled'],
  ['somebody has changed the Portal meanwhile', async () => elsewhere(), 'cancelled'],
])('after a change of access, when %s', async (_, reload, expected) => {
  const outcome = reloadSessionAfterChange(Promise.resolve('saved'), reload).then(
    ({ isSessionReloaded }) => (isSessionReloaded ? 'followed' : 'not followed'),
    (failure) => isCancel(failure) && 'cancelled',
  );
  expect(await outcome).toBe(expected);
});

test('a session that was left before the response is not asked any more', async () => {
  const change = Promise.resolve().then(elsewhere);
  const reload = () => Promise.reject(new Error('asked'));
  await expect(reloadSessionAfterChange(change, reload)).rejects.toSatisfy(isCancel);
});
