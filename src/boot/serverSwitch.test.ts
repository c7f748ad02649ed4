import { beforeEach, expect, test, vi } from 'vitest';
import { DEVELOPMENT, fakeShell } from './testShell';

const HEALTHY = '{"status":"ok","service":"tovalin-backend"}';

/** Loads the modules anew, as after a page load, in an app that uses the production server. */
async function openPhone() {
  vi.resetModules();
  const selection = await import('./selectedServer');
  const serverSwitch = await import('./serverSwitch');
  const shell = fakeShell();
  await selection.loadServerCatalogue(shell);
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

test('leaves the old server: push ends under it, then nothing can start, then the page is replaced', async () => {
  const phone = await openPhone();
  phone.shell.selectServer.mockImplementation(async () => {
    expect(phone.apiBaseUrl).toThrow('Aguarde');
    return { restarting: false };
  });
  await phone.switchServer(DEVELOPMENT.id);
  expect(phone.push.unregister).toHaveResolved();
  expect(phone.shell.selectServer).toHaveBeenCalledWith({ serverId: DEVELOPMENT.id });
  expect(replacePage).toHaveBeenCalledWith('/login');
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toThrow('Servidor não autorizado.');
});

test('leaves the page alone when the shell restarts the app, and does nothing for the present server', async () => {
  const phone = await openPhone();
  await phone.switchServer('tovalin-prod');
  expect(phone.shell.selectServer).not.toHaveBeenCalled();
  phone.shell.selectServer.mockResolvedValue({ restarting: true });
  await phone.switchServer(DEVELOPMENT.id);
  expect(replacePage).not.toHaveBeenCalled();
});

test('unsent work of the stores or the shell keeps the phone where it is, push included', async () => {
  const phone = await openPhone();
  phone.registerServerSwitchGuard(() => ({ syncInProgress: true, pendingCount: 3 }));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS',
  });
  expect(phone.shell.serverSwitchGuardStatus).not.toHaveBeenCalled();

  phone.registerServerSwitchGuard(() => ({ syncInProgress: false, pendingCount: 0 }));
  phone.shell.serverSwitchGuardStatus.mockResolvedValue({ syncInProgress: false, pendingCount: 1 });
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_PENDING_DATA',
  });
  expect(phone.push.unregister).not.toHaveBeenCalled();
  expect(phone.apiBaseUrl()).toBe('https://api.tovalin.example');
});

test('a refusal, before or by the shell, goes on with the old server and its push messages', async () => {
  const phone = await openPhone();
  vi.stubGlobal('fetch', async () => new Response('', { status: 502 }));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toThrow('Servidor indisponível.');

  vi.stubGlobal('fetch', async () => new Response(HEALTHY));
  phone.shell.selectServer.mockRejectedValue(new Error('DEVICE_AUTHENTICATION_BUSY: prompt is open'));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toMatchObject({
    code: 'SERVER_SWITCH_BLOCKED_SYNC_IN_PROGRESS',
  });
  expect(phone.push.register).toHaveBeenCalledTimes(2);
  expect(phone.push.register).toHaveResolved();
  expect(replacePage).not.toHaveBeenCalled();
});

test('starts afresh when the shell fails without saying which server it has now', async () => {
  const phone = await openPhone();
  phone.shell.selectServer.mockRejectedValue(new Error('disk full'));
  await expect(phone.switchServer(DEVELOPMENT.id)).rejects.toThrow('disk full');
  expect(replacePage).toHaveBeenCalledWith('/login');
  expect(phone.apiBaseUrl).toThrow('Aguarde');
});

test('a shell of an older version knows of no pending work', async () => {
  const phone = await openPhone();
  const missing = Object.assign(new Error('not implemented'), { code: 'UNIMPLEMENTED' });
  phone.shell.serverSwitchGuardStatus.mockRejectedValue(missing);
  phone.shell.setServerPendingState.mockRejectedValue(missing);
  await phone.reportServerPendingState('tovalin-prod', 2);
  expect(await phone.readServerSwitchGuardStatus('tovalin-prod')).toEqual({
    syncInProgress: false,
    pendingCount: 0,
  });
});
