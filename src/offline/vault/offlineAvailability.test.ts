/*
 * Loads a server catalogue with or without a phone's shell, then asks who may work offline and
 * whether the device counts as offline. The answers follow from the selected server, the last
 * recorded connectivity and the stored session, so every test loads its catalogue before it asks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue, setServerAccessBlocked } from '../../boot/selectedServer';
import { fakeShell, PRODUCTION } from '../../boot/testShell';
import { SessionStore } from '../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../client/testBrowser';
import { recordConnectivity } from './connectivity';
import { getOfflineContextOfCurrentUser } from './currentContext';
import { offlineNetworkUnavailable, resolveCurrentRoutineOfflineIdentity } from './offlineAvailability';

/**
 * The spaces around the user id show that it is trimmed before it becomes part of the vault's
 * identity.
 */
const ana = { usuarioId: ' ana ', empresaId: 'portal', canOperateExecutions: true };

beforeEach(() => {
  stubBrowser();
  vi.stubGlobal('navigator', { onLine: true });
});

test('a browser allows no offline work, and takes the connection state from navigator.onLine', async () => {
  await loadServerCatalogue(null);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toBeNull();
  expect(offlineNetworkUnavailable()).toBe(false);
});

test('a phone takes the connection state from the Android shell, and is offline during a server switch', async () => {
  await loadServerCatalogue(fakeShell());
  // Nothing has been recorded yet, which counts as not connected although `navigator.onLine` is
  // true.
  expect(offlineNetworkUnavailable()).toBe(true);
  recordConnectivity(true);
  expect(offlineNetworkUnavailable()).toBe(false);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toEqual({
    ...ana,
    usuarioId: 'ana',
    serverId: 'tovalin-prod',
  });
  // A Portal of only spaces is empty after trimming and counts as missing.
  expect(resolveCurrentRoutineOfflineIdentity({ ...ana, empresaId: ' ' })).toBeNull();

  // The selected server can't be read now, so the device counts as offline even though the last
  // recorded state is connected.
  setServerAccessBlocked(true);
  expect(offlineNetworkUnavailable()).toBe(true);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toBeNull();
  expect(getOfflineContextOfCurrentUser()).toBeNull();
});

test('allows no offline work on a phone whose server doesn’t support it', async () => {
  const { offlineAuthority, ...selected } = PRODUCTION;
  const shell = fakeShell();
  shell.serverConfiguration.mockResolvedValue({ appVersion: '1', servers: [selected], selected });
  await loadServerCatalogue(shell);
  // The shell's state is ignored for such a server: `navigator.onLine`, stubbed as true, decides.
  recordConnectivity(false);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toBeNull();
  expect(offlineNetworkUnavailable()).toBe(false);
});

test('the key of the offline context changes with the user’s permissions, but not with their order', async () => {
  await loadServerCatalogue(fakeShell());
  const keyWith = (...permissoes: string[]) => {
    const session = sampleSession();
    SessionStore.set({ ...session, user: { ...session.user, permissoes } });
    return getOfflineContextOfCurrentUser()?.key;
  };
  expect(keyWith('A', 'B')).toBe(keyWith('B', 'A'));
  // Also rules out that the keys above were equal merely because both were undefined.
  expect(keyWith('A', 'B')).not.toBe(keyWith('A'));
  SessionStore.clear();
  expect(getOfflineContextOfCurrentUser()).toBeNull();
});
