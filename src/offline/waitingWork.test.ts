import { expect, test, vi } from 'vitest';
import { CodedError } from '../text/data/codedErrors';
import { waitingEvidence } from './evidence/evidenceQueue';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { listUnsentWorkStores, sendWaitingWork, vaultStores } from './waitingWork';

const sends = vaultStores.map((store) => vi.spyOn(store, 'send'));
const locked = new CodedError('OFFLINE_SCOPE_LOCKED');
const refused = new CodedError('DBFIRST_REQUEST_INVALID');

/** The second column says how many items each store has sent, or why it failed. */
test.each<[string, (number | Error)[], object]>([
  ['goes well', [1, 2, 3], { synced: 6, deferredLock: false }],
  ['finds the vault closed', [1, locked, 3], { synced: 1, deferredLock: true }],
  ['fails with the first store', [refused, 2, 3], refused],
  ['fails with executions created here', [1, 2, refused], { synced: 3, deferredLock: false }],
])('if sending all unsent work %s, returns $2', async (_, outcomes, expected) => {
  sends.forEach((send, place) => {
    send.mockClear();
    const outcome = outcomes[place];
    if (typeof outcome === 'number') send.mockResolvedValue({ confirmed: outcome });
    else send.mockRejectedValue(outcome);
  });
  const run = sendWaitingWork({} as OfflineIdentity).catch((failure: unknown) => failure);
  expect(await run).toEqual(expected);
  // a closed vault ends the run, so that the worker is asked to open it only once
  expect(sends.at(-1)).toHaveBeenCalledTimes(outcomes.includes(locked) ? 0 : 1);
});

test('counts unsent photos even for users without a vault, and those that can’t be sent as refused', async () => {
  const files = [{}, { refused: {} }, { awaitsExecution: true }];
  vi.spyOn(waitingEvidence, 'unsent').mockResolvedValue(files as never);
  const person = { canOperateExecutions: false } as OfflineIdentity;
  const [photos, ...others] = listUnsentWorkStores(person);
  expect(others).toEqual([]);
  expect([await photos?.count(person), await photos?.countRefused?.(person)]).toEqual([3, 2]);
});
