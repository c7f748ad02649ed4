import { afterEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue } from '../boot/selectedServer';
import { switchServer } from '../boot/serverSwitch';
import { DEVELOPMENT, fakeShell, PRODUCTION } from '../boot/testShell';
import { SessionStore } from '../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../client/testBrowser';
import { evidenceChanged } from './evidence/evidenceEvents';
import { waitingEvidence } from './evidence/evidenceQueue';
import { announceStoredAnswer } from './localChanges';
import { loadOfflineStores } from './offlineStores';
import { guardServerSwitch } from './serverSwitchGuard';
import { startOfflineWork } from './startOfflineWork';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { vaultWork } from './waitingWork';

afterEach(() => vi.restoreAllMocks());

const signIn = (id: string) => SessionStore.set(sampleSession({ user: { ...sampleSession().user, id } }));

test('the shell learns of whoever works now, also when another count was under way', async () => {
  stubBrowser();
  const shell = fakeShell();
  await loadServerCatalogue(shell);
  vi.spyOn(waitingEvidence, 'unsent').mockResolvedValue([]);
  const [first, ...others] = vaultWork.map((store) => vi.spyOn(store, 'count').mockResolvedValue(0));
  first?.mockImplementation(async ({ usuarioId }) => (usuarioId === 'ana' ? 1 : 5));
  expect(others).not.toHaveLength(0);

  guardServerSwitch();
  signIn('ana');
  announceStoredAnswer({} as OfflineIdentity);
  announceStoredAnswer({} as OfflineIdentity);
  signIn('bia');
  announceStoredAnswer({} as OfflineIdentity);
  await vi.waitFor(() => expect(shell.setServerPendingState).toHaveBeenCalledTimes(2));
  const told = shell.setServerPendingState.mock.calls.map(([{ pendingCount }]) => pendingCount);
  expect(told).toEqual([1, 5]);
});

test('a photo that waits for a server without offline work keeps the phone there, also once its owner has signed out', async () => {
  stubBrowser();
  const shell = fakeShell();
  const selected = { ...PRODUCTION, offlineAuthority: undefined };
  const configuration = { appVersion: '1.0.190', servers: [selected, DEVELOPMENT], selected };
  shell.serverConfiguration.mockResolvedValue(configuration);
  await loadServerCatalogue(shell);
  await loadOfflineStores();
  vi.spyOn(waitingEvidence, 'unsent').mockResolvedValue([{ type: 'FOTO' }] as never);
  shell.setServerPendingState.mockImplementation(async ({ pendingCount }) => {
    shell.serverSwitchGuardStatus.mockResolvedValue({ pendingCount });
  });

  await startOfflineWork();
  signIn('ana');
  evidenceChanged();
  await vi.waitFor(() => expect(shell.setServerPendingState).toHaveBeenCalled());
  SessionStore.clear();
  await expect(switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_PENDING_DATA',
  });
  expect(shell.selectServer).not.toHaveBeenCalled();
});
