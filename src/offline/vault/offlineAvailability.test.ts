import { beforeEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue, setServerAccessBlocked } from '../../boot/selectedServer';
import { fakeShell, PRODUCTION } from '../../boot/testShell';
import { SessionStore } from '../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../client/testBrowser';
import { recordConnectivity } from './connectivity';
import { getOfflineContextOfCurrentUser } from './currentContext';
import { offlineNetworkUnavailable, resolveCurrentRoutineOfflineIdentity } from './offlineAvailability';

const ana = { usuarioId: ' ana ', empresaId: 'portal', canOperateExecutions: true };

beforeEach(() => {
  stubBrowser();
  vi.stubGlobal('navigator', { onLine: true });
});

test('in a browser, allows no offline work, and trusts navigator.onLine', async () => {
  await loadServerCatalogue(null);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toBeNull();
  expect(offlineNetworkUnavailable()).toBe(false);
});

test('on the phone, takes the connection state from the shell, and is offline during a server switch', async () => {
  await loadServerCatalogue(fakeShell());
  expect(offlineNetworkUnavailable()).toBe(true);
  recordConnectivity(true);
  expect(offlineNetworkUnavailable()).toBe(false);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toEqual({
    ...ana,
    usuarioId: 'ana',
    serverId: 'tovalin-prod',
  });
  expect(resolveCurrentRoutineOfflineIdentity({ ...ana, empresaId: ' ' })).toBeNull();

  setServerAccessBlocked(true);
  expect(offlineNetworkUnavailable()).toBe(true);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toBeNull();
  expect(getOfflineContextOfCurrentUser()).toBeNull();
});

test('a phone whose server doesn’t support offline work behaves like a browser', async () => {
  const { offlineAuthority, ...selected } = PRODUCTION;
  const shell = fakeShell();
  shell.serverConfiguration.mockResolvedValue({ appVersion: '1', servers: [selected], selected });
  await loadServerCatalogue(shell);
  recordConnectivity(false);
  expect(resolveCurrentRoutineOfflineIdentity(ana)).toBeNull();
  expect(offlineNetworkUnavailable()).toBe(false);
});

test('the offline context changes with the user’s permissions, but not with their order', async () => {
  await loadServerCatalogue(fakeShell());
  const keyWith = (...permissoes: string[]) => {
    const session = sampleSession();
    SessionStore.set({ ...session, user: { ...session.user, permissoes } });
    return getOfflineContextOfCurrentUser()?.key;
  };
  expect(keyWith('A', 'B')).toBe(keyWith('B', 'A'));
  expect(keyWith('A', 'B')).not.toBe(keyWith('A'));
  SessionStore.clear();
  expect(getOfflineContextOfCurrentUser()).toBeNull();
});
