/*
 * Checks that unsent work on the phone keeps the worker from switching servers, and that the
 * Android shell learns how much there is. The first two tests replace the shell and the counts
 * with fakes and look at the numbers sent to the shell. The last one puts a real photo into the
 * evidence store, on a simulated IndexedDB, and tries to switch. Each test loads the server
 * catalogue before it starts the guard.
 */
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue, serverScope } from '../boot/selectedServer';
import { serverSwitchBlockCode, switchServer } from '../boot/serverSwitch';
import { DEVELOPMENT, fakeShell, PRODUCTION } from '../boot/testShell';
import { SessionStore } from '../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../client/testBrowser';
import { waitingEvidence } from './evidence/evidenceQueue';
import { EvidenceStore } from './evidence/evidenceStore';
import { photo } from './evidence/testQueue';
import { WAITING_WORK_EVENT } from './localChanges';
import { loadOfflineStores } from './offlineStores';
import { blockServerSwitchWhileUnsent } from './serverSwitchGuard';
import { vaultStores } from './waitingWork';

// The spies sit on stores shared by all tests, so without this the invented counts would leak into
// the last test.
afterEach(() => vi.restoreAllMocks());

const signIn = (id: string, papeis_globais: string[] = []) =>
  SessionStore.set(sampleSession({ user: { ...sampleSession().user, id, papeis_globais } }));

const storeAnswer = () => window.dispatchEvent(new Event(WAITING_WORK_EVENT));

test('tells the Android shell how much unsent work the current user has, even after a change of user', async () => {
  stubBrowser();
  const shell = fakeShell();
  await loadServerCatalogue(shell);
  vi.spyOn(waitingEvidence, 'unsent').mockResolvedValue([{ type: 'FOTO' }] as never);
  const [first, ...others] = vaultStores.map((store) => vi.spyOn(store, 'count').mockResolvedValue(0));
  // The count depends on the user asked for, which shows whose work was counted.
  first?.mockImplementation(async ({ usuarioId }) => (usuarioId === 'ana' ? 1 : 5));
  expect(others).not.toHaveLength(0);

  blockServerSwitchWhileUnsent();
  signIn('ana');
  storeAnswer();
  storeAnswer();
  // Nothing is awaited since ana's events, so the user changes before her count can arrive. It
  // must still be reported as hers: her two events give one report of 1, and bia's event gives one
  // of 5.
  signIn('bia');
  storeAnswer();
  await vi.waitFor(() => expect(shell.setServerPendingState).toHaveBeenCalledTimes(2));
  const told = shell.setServerPendingState.mock.calls.map(([{ pendingCount }]) => pendingCount);
  expect(told).toEqual([1, 5]);

  // the vault may still hold work of another user
  signIn('boss', ['SUPORTE']);
  storeAnswer();
  // Gives a wrongly started count time to reach the shell before the test claims that none did.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shell.setServerPendingState).toHaveBeenCalledTimes(2);
});

test('resets the Android shell’s count of unsent work if the server doesn’t support offline work', async () => {
  stubBrowser();
  const shell = fakeShell();
  const selected = { ...PRODUCTION, offlineAuthority: undefined };
  shell.serverConfiguration.mockResolvedValue({ appVersion: '1.0.190', servers: [selected], selected });
  await loadServerCatalogue(shell);
  blockServerSwitchWhileUnsent();
  expect(shell.setServerPendingState).toHaveBeenCalledWith({ serverId: PRODUCTION.id, pendingCount: 0 });
});

const over = { times: 1, last: 0, code: 'EXECUTION_NOT_OPEN', sentence: 'A execução foi cancelada.' };

// Each row changes one property of the same photo. Only work that can still be sent to the current
// server may block the switch.
test.each<[string, object, string | null]>([
  ['waits to be sent', {}, 'SERVER_SWITCH_BLOCKED_PENDING_DATA'],
  ['belongs to another server', { environment: serverScope(DEVELOPMENT) }, null],
  ['came too late for its execution', { refused: over }, null],
])('a photo that %s blocks a server switch with the code $2 (null: no)', async (_, changes, expected) => {
  stubBrowser();
  await loadServerCatalogue(fakeShell());
  await loadOfflineStores();
  blockServerSwitchWhileUnsent();
  const environment = serverScope(PRODUCTION);
  const item = { ...photo('1'), environment, key: 'photo', created: 1, attempts: 0, ...changes };
  await EvidenceStore.enqueue(item, new Blob(['photo']));
  // Turns a rejected switch into a value, so that blocked and allowed attempts can both be
  // compared by code.
  const tryToLeave = async () =>
    serverSwitchBlockCode(await switchServer(DEVELOPMENT.id).catch((failure) => failure));
  if (expected) {
    // An upload in progress has its own code, which takes precedence over that for waiting data.
    // The mark must be cleared again, or the check below would still see it.
    EvidenceStore.setUploadingEvidence(item.key);
    expect(await tryToLeave()).toBe('SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS');
    EvidenceStore.setUploadingEvidence(undefined);
  }
  expect(await tryToLeave()).toBe(expected);
  // The store outlives the row, so a photo left behind would block the switch in the next one.
  await EvidenceStore.remove(item.key);
});
