/*
 * Checks that stored answers of two users, announced in quick succession, reach the shell as one
 * pending count per user, in order. The stores' counts are replaced by mocks, so no vault is read.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue } from '../boot/selectedServer';
import { fakeShell, PRODUCTION } from '../boot/testShell';
import { stubBrowser } from '../client/testBrowser';
import { announceStoredAnswer } from './localChanges';
import { followPendingWork } from './pendingWork';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { waitingWork } from './waitingWork';

afterEach(() => vi.restoreAllMocks());

test('the shell learns of whoever works now, also when another count was under way', async () => {
  stubBrowser();
  const shell = fakeShell();
  await loadServerCatalogue(shell);
  const workerCalled = (usuarioId: string) => ({ serverId: PRODUCTION.id, usuarioId }) as OfflineIdentity;
  const [first, ...others] = waitingWork.map((store) => vi.spyOn(store, 'count').mockResolvedValue(0));
  // Only this store counts anything, so each total shown to the shell equals its number: 1 for
  // `ana`, 5 for `bia`.
  first?.mockImplementation(async ({ usuarioId }) => (usuarioId === 'ana' ? 1 : 5));
  expect(others).not.toHaveLength(0);

  followPendingWork();
  announceStoredAnswer(workerCalled('ana'));
  // The repeated announcement must not cause a third call to the shell.
  announceStoredAnswer(workerCalled('ana'));
  announceStoredAnswer(workerCalled('bia'));
  await vi.waitFor(() => expect(shell.setServerPendingState).toHaveBeenCalledTimes(2));
  const told = shell.setServerPendingState.mock.calls.map(([{ pendingCount }]) => pendingCount);
  expect(told).toEqual([1, 5]);
});
