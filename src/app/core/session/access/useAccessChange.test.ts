/*
 * Runs `reloadSessionAfterChange` against the SessionStore in a stubbed browser. While the session
 * stays the same, a failed reload only changes the flag in the result; once the session has ended
 * or changed, the promise rejects as cancelled.
 */
import { isCancel } from 'axios';
import { beforeEach, expect, test } from 'vitest';
import { SessionStore } from '../../../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../../../client/testBrowser';
import { reloadSessionAfterChange } from './useSessionReload';

beforeEach(() => {
  stubBrowser();
  SessionStore.set(sampleSession());
});

/**
 * A different `empresa_id` is enough to make it another session.
 */
const elsewhere = () => {
  const session = sampleSession();
  SessionStore.set({ ...session, user: { ...session.user, empresa_id: 'other' } });
};

// In the last two rows the reload itself succeeds: the session is compared again after it.
test.each<[string, () => Promise<unknown>, string]>([
  ['the session was reloaded', async () => {}, 'saved and reloaded'],
  [
    'the session can’t be reloaded',
    () => Promise.reject(new Error('Network Error')),
    'saved, but not reloaded',
  ],
  ['the change has ended the session', async () => SessionStore.clear(), 'cancelled'],
  ['the user has switched the Portal since', async () => elsewhere(), 'cancelled'],
])('after users change their own permissions, the outcome is $2 if %s', async (_, reload, expected) => {
  // A failure that isn't a cancellation becomes `false`, which matches no expected text.
  const outcome = reloadSessionAfterChange(Promise.resolve('saved'), reload).then(
    ({ isSessionReloaded }) => (isSessionReloaded ? 'saved and reloaded' : 'saved, but not reloaded'),
    (failure) => isCancel(failure) && 'cancelled',
  );
  expect(await outcome).toBe(expected);
});

test('after a change of permissions, doesn’t reload the session if the user has switched Portals', async () => {
  // The switch waits for a microtask, so the call below has already noted the first session.
  const change = Promise.resolve().then(elsewhere);
  const reload = () => Promise.reject(new Error('asked'));
  await expect(reloadSessionAfterChange(change, reload)).rejects.toSatisfy(isCancel);
});
