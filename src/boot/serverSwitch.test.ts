/*
 * Drives `switchServer` through success, refusal and failure with a fake shell, a stubbed `fetch`
 * for the health check and a stubbed `location`. `openPhone` loads fresh modules, reads the
 * catalogue with production selected and sets the push handlers, so a test starts without a guard
 * and without a switch under way. The tests then look at three effects: whether requests are
 * blocked, whether push messages are registered, and whether the page is replaced.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DEVELOPMENT, fakeShell } from './testShell';

const HEALTHY = '{"status":"ok","service":"tovalin-backend"}';

/** Loads the modules anew, as after a page load, in an app that uses the production server. */
async function openPhone() {
  // `isSwitching`, `guard` and the push handlers are module variables. `isSwitching` stays true
  // after a successful switch, which would make the next test's switch fail.
  vi.resetModules();
  const selection = await import('./selectedServer');
  const serverSwitch = await import('./serverSwitch');
  const shell = fakeShell();
  await selection.loadServerCatalogue(shell);
  // Both handlers call `apiBaseUrl`, which throws while access is blocked. So `toHaveResolved`
  // proves that they ran outside the block, not just that they were called.
  const push = {
    unregister: vi.fn(async () => void selection.apiBaseUrl()),
    register: vi.fn(async () => void selection.apiBaseUrl()),
  };
  serverSwitch.setPushRegistrationHandlers(push);
  return { ...selection, ...serverSwitch, shell, push };
}

const replacePage = vi.fn();

beforeEach(() => {
  replacePage.mockClear();
  vi.stubGlobal('location', { replace: replacePage });
  vi.stubGlobal('fetch', async () => new Response(HEALTHY));
});

test('a server switch stops push messages and all requests to the old server, then reloads the page', async () => {
  const phone = await openPhone();
  phone.shell.selectServer.mockImplementation(async () => {
    expect(phone.apiBaseUrl).toThrow('Aguarde');
    return { restarting: false };
  });
  await phone.switchServer(DEVELOPMENT.id);
  expect(phone.push.unregister).toHaveResolved();
  expect(phone.shell.selectServer).toHaveBeenCalledWith({ serverId: DEVELOPMENT.id });
  expect(replacePage).toHaveBeenCalledWith('/login');
  // The switch flag isn't cleared after a success, so a second call is refused until the page has
  // been loaded again.
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toThrow('Servidor não autorizado.');
});

test('after a server switch, doesn’t reload the page if the Android shell restarts the whole app', async () => {
  const phone = await openPhone();
  // Choosing the server already in use returns before the switch flag is set, so the real switch
  // below can still start.
  await phone.switchServer('tovalin-prod');
  expect(phone.shell.selectServer).not.toHaveBeenCalled();
  phone.shell.selectServer.mockResolvedValue({ restarting: true });
  await phone.switchServer(DEVELOPMENT.id);
  expect(replacePage).not.toHaveBeenCalled();
});

test('refuses to switch servers while the phone has unsent work', async () => {
  const phone = await openPhone();
  phone.registerServerSwitchGuard(() => ({ syncInProgress: true, pendingCount: 3 }));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS',
  });
  // The guard of the offline storage is asked first, and its refusal ends the check before the
  // shell is asked. A running sync also takes precedence over the 3 pending entries.
  expect(phone.shell.serverSwitchGuardStatus).not.toHaveBeenCalled();

  phone.registerServerSwitchGuard(() => ({ syncInProgress: false, pendingCount: 0 }));
  phone.shell.serverSwitchGuardStatus.mockResolvedValue({ syncInProgress: false, pendingCount: 1 });
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_PENDING_DATA',
  });
  expect(phone.push.unregister).not.toHaveBeenCalled();
  expect(phone.apiBaseUrl()).toBe('https://api.tovalin.example');
});

test('registers for push messages again, and doesn’t reload the page, if a server switch fails', async () => {
  const phone = await openPhone();
  vi.stubGlobal('fetch', async () => new Response('', { status: 502 }));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toThrow('Servidor indisponível.');

  vi.stubGlobal('fetch', async () => new Response(HEALTHY));
  // `serverSwitchBlockCode` finds the code in the message text. A known code counts as a refusal
  // by the shell, so the old server is unblocked again instead of the page being replaced.
  phone.shell.selectServer.mockRejectedValue(new Error('DEVICE_AUTHENTICATION_BUSY: prompt is open'));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS',
  });
  expect(phone.push.register).toHaveBeenCalledTimes(2);
  expect(phone.push.register).toHaveResolved();
  expect(replacePage).not.toHaveBeenCalled();
});

test('reloads the page if a server switch fails and the selected server is unknown', async () => {
  const phone = await openPhone();
  // This error has no known code and comes after the shell was called, so the outcome is open and
  // access stays blocked until the reload.
  phone.shell.selectServer.mockRejectedValue(new Error('disk full'));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toThrow('disk full');
  expect(replacePage).toHaveBeenCalledWith('/login');
  expect(phone.apiBaseUrl).toThrow('Aguarde');
});

test('an Android shell too old to report unsent work is treated as if it had none', async () => {
  const phone = await openPhone();
  // Reading turns this code into an empty result and reporting ignores it. An error with another
  // code would be passed on.
  const missing = Object.assign(new Error('not implemented'), { code: 'UNIMPLEMENTED' });
  phone.shell.serverSwitchGuardStatus.mockRejectedValue(missing);
  phone.shell.setServerPendingState.mockRejectedValue(missing);
  await phone.reportServerPendingState('tovalin-prod', 2);
  expect(await phone.readServerSwitchGuardStatus('tovalin-prod')).toEqual({
    syncInProgress: false,
    pendingCount: 0,
  });
});
