/*
 * Checks how `sendWaitingWork` adds up what the stores have sent and which failures it passes on,
 * and how unsent files are counted without a vault. The stores' `send` methods and the list of
 * files are mocked. Each table row gives one outcome per store, in the order of sending.
 */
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
  ['there are no errors', [1, 2, 3], { synced: 6, deferredLock: false }],
  ['the vault is closed', [1, locked, 3], { synced: 1, deferredLock: true }],
  ['the first store fails', [refused, 2, 3], refused],
  ['only executions created on this phone fail', [1, 2, refused], { synced: 3, deferredLock: false }],
])('sending all unsent work returns $2 if %s', async (_, outcomes, expected) => {
  sends.forEach((send, place) => {
    // All rows share these spies, so calls from earlier rows would otherwise be counted too.
    send.mockClear();
    const outcome = outcomes[place];
    if (typeof outcome === 'number') send.mockResolvedValue({ confirmed: outcome });
    else send.mockRejectedValue(outcome);
  });
  // Turns a rejection into a value, so that one comparison covers results and errors.
  const run = sendWaitingWork({} as OfflineIdentity).catch((failure: unknown) => failure);
  expect(await run).toEqual(expected);
  // a closed vault ends the run, so that the worker is asked to open it only once
  expect(sends.at(-1)).toHaveBeenCalledTimes(outcomes.includes(locked) ? 0 : 1);
});

test('counts unsent photos, and how many of them can’t be sent, even for users without a vault', async () => {
  // All three count as unsent, but only the last two as unable to be sent: even an empty `refused`
  // object is truthy.
  const files = [{}, { refused: {} }, { awaitsExecution: true }];
  vi.spyOn(waitingEvidence, 'unsent').mockResolvedValue(files as never);
  const person = { canOperateExecutions: false } as OfflineIdentity;
  const [photos, ...others] = listUnsentWorkStores(person);
  expect(others).toEqual([]);
  expect([await photos?.count(person), await photos?.countRefused?.(person)]).toEqual([3, 2]);
});
