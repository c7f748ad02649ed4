import { afterEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue, serverScope } from '../boot/selectedServer';
import { switchServer } from '../boot/serverSwitch';
import { DEVELOPMENT, fakeShell, PRODUCTION } from '../boot/testShell';
import { stubBrowser } from '../client/testBrowser';
import { EvidenceStore } from './evidence/evidenceStore';
import { announceStoredAnswer } from './localChanges';
import { loadOfflineStores } from './offlineStores';
import { guardServerSwitch } from './serverSwitchGuard';
import { startOfflineWork } from './startOfflineWork';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { waitingWork } from './waitingWork';

afterEach(() => vi.restoreAllMocks());

test('the shell learns of whoever works now, also when another count was under way', async () => {
  stubBrowser();
  const shell = fakeShell();
  await loadServerCatalogue(shell);
  const workerCalled = (usuarioId: string) => ({ serverId: PRODUCTION.id, usuarioId }) as OfflineIdentity;
  const [first, ...others] = waitingWork.map((store) => vi.spyOn(store, 'count').mockResolvedValue(0));
  first?.mockImplementation(async ({ usuarioId }) => (usuarioId === 'ana' ? 1 : 5));
  expect(others).not.toHaveLength(0);

  guardServerSwitch();
  announceStoredAnswer(workerCalled('ana'));
  announceStoredAnswer(workerCalled('ana'));
  announceStoredAnswer(workerCalled('bia'));
  await vi.waitFor(() => expect(shell.setServerPendingState).toHaveBeenCalledTimes(2));
  const told = shell.setServerPendingState.mock.calls.map(([{ pendingCount }]) => pendingCount);
  expect(told).toEqual([1, 5]);
});

test('a photo that waits for a server without offline work keeps the phone there, too', async () => {
  stubBrowser();
  const shell = fakeShell();
  const selected = { ...PRODUCTION, offlineAuthority: undefined };
  const configuration = { appVersion: '1.0.190', servers: [selected, DEVELOPMENT], selected };
  shell.serverConfiguration.mockResolvedValue(configuration);
  await loadServerCatalogue(shell);
  await loadOfflineStores();
  const photo = { environment: serverScope(selected), state: 'PENDENTE' };
  vi.spyOn(EvidenceStore, 'list').mockResolvedValue([photo] as never);

  await startOfflineWork();
  await expect(switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_PENDING_DATA',
  });
  expect(shell.selectServer).not.toHaveBeenCalled();
});
