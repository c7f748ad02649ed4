import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue, serverScope } from '../boot/selectedServer';
import { serverSwitchBlockCode, switchServer } from '../boot/serverSwitch';
import { DEVELOPMENT, fakeShell, PRODUCTION } from '../boot/testShell';
import { SessionStore } from '../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../client/testBrowser';
import { evidenceChanged } from './evidence/evidenceEvents';
import { waitingEvidence } from './evidence/evidenceQueue';
import { EvidenceStore } from './evidence/evidenceStore';
import { photo } from './evidence/testQueue';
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

const over = { times: 1, last: 0, code: 'EXECUTION_NOT_OPEN', sentence: 'A execução foi cancelada.' };

test.each<[string, object, string | null]>([
  ['waits keeps the phone there, whoever has taken it', {}, 'SERVER_SWITCH_BLOCKED_PENDING_DATA'],
  ['belongs to another server holds nobody', { environment: serverScope(DEVELOPMENT) }, null],
  ['came too late for its execution holds nobody', { refused: over }, null],
])('while the vault is closed, a photo that %s', async (_, changes, expected) => {
  stubBrowser();
  await loadServerCatalogue(fakeShell());
  await loadOfflineStores();
  guardServerSwitch();
  const environment = serverScope(PRODUCTION);
  const item = { ...photo('1'), environment, key: 'photo', created: 1, attempts: 0, ...changes };
  await EvidenceStore.enqueue(item, new Blob(['photo']));
  const tryToLeave = async () =>
    serverSwitchBlockCode(await switchServer(DEVELOPMENT.id).catch((failure) => failure));
  if (expected) {
    EvidenceStore.markSending(item.key);
    expect(await tryToLeave()).toBe('SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS');
    EvidenceStore.markSending(undefined);
  }
  expect(await tryToLeave()).toBe(expected);
  await EvidenceStore.remove(item.key);
});
