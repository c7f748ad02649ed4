/*
 * Drives one PushRegistration through sign-ins, Portal changes and sign-outs, with mocks in place
 * of the phone and the server. A test gets its own phone and registration from openPhone, so no
 * context or earlier registration carries over. What reached the server is read from the recorded
 * calls, since registerPhone and unregisterPhone swallow errors and return nothing. The
 * overlapping cases hold one mock's promise open and start the next call meanwhile.
 */
import { expect, test, vi } from 'vitest';
import type { SessionRecord } from '../../client/records/account';
import { sampleSession } from '../../client/testBrowser';
import { type PushInstallation, PushRegistration } from './PushRegistration';

/**
 * The three sessions differ in just what a push context depends on: anaElsewhere keeps the session
 * id but changes the Portal, while bruno changes both session id and user.
 */
const ana = sampleSession();
const anaElsewhere = sampleSession({ user: { ...ana.user, empresa_id: 'outro' } });
const bruno = sampleSession({ session_id: 'outra', user: { ...ana.user, id: 'bruno' } });

function openPhone() {
  // Both phone calls return this address. The spaces around the fid show that it is trimmed before
  // it is sent.
  const address = { configured: true, installationId: 'installation', fid: ' fid ' };
  // Read anew at each registerPush call, so a test can change the permission between two
  // registrations.
  const settings = { permission: 'prompt' };
  const phone = {
    getPushRuntimeState: vi.fn(async () => ({
      ...address,
      notificationProtocol: 1,
      contextKey: '',
      pushContextId: '',
    })),
    setPushContext: vi.fn(async () => {}),
    registerPush: vi.fn(async () => ({
      ...address,
      packageName: 'app',
      appVersion: '',
      permissionStatus: settings.permission,
    })),
    clearPushContext: vi.fn(async () => {}),
    clearExecutionNotifications: vi.fn(async () => {}),
  };
  const register = vi.fn(async (_: PushInstallation) => {});
  const unregister = vi.fn(async (_call: object, _session: SessionRecord, _signal: AbortSignal) => {});
  const push = new PushRegistration({ phone, serverId: () => 'server', register, unregister });
  // Lists failed attempts too, because the mock records a call before its promise settles.
  const sent = () => register.mock.calls.map(([installation]) => installation);
  return { push, phone, settings, register, unregister, sent };
}

test('registers the phone for push messages once, and again after the permission or the Portal changes', async () => {
  const { push, phone, settings, sent } = openPhone();
  await push.registerPhone(ana);
  await push.registerPhone(ana);
  // The second call builds the same installation, whose JSON equals the remembered one, so nothing
  // is sent. The empty appVersion becomes an undefined app_version, which toEqual ignores.
  expect(sent()).toEqual([
    {
      installation_id: 'installation',
      fcm_fid: 'fid',
      push_context_id: expect.any(String),
      platform: 'android',
      package_name: 'app',
      permission_status: 'prompt',
    },
  ]);

  // A new permission changes the installation but not the context, so the same push_context_id is
  // sent again. The other Portal then changes the context key, which leads to a new id.
  settings.permission = 'granted';
  await push.registerPhone(ana);
  await push.registerPhone(anaElsewhere);
  const [first, second, third] = sent();
  expect(second).toEqual({ ...first, permission_status: 'granted' });
  expect(third?.push_context_id).not.toBe(first?.push_context_id);
  expect(phone.setPushContext).toHaveBeenLastCalledWith({
    pushContextId: third?.push_context_id,
    contextKey: 'server:outro:ana',
    serverId: 'server',
  });
});

test('repeats a failed registration for push messages at the next call, without an error for the caller', async () => {
  const { push, phone, register } = openPhone();
  // Each failure uses up one call: the first stops at setPushContext and never reaches the server,
  // the second is refused by register. The third succeeds and is remembered, so the fourth sends
  // nothing, which makes two register calls in all.
  register.mockRejectedValueOnce(new Error('offline'));
  phone.setPushContext.mockRejectedValueOnce(new Error('busy'));
  await push.registerPhone(ana);
  await push.registerPhone(ana);
  expect(register).toHaveBeenCalledOnce();
  await push.registerPhone(ana);
  await push.registerPhone(ana);
  expect(register).toHaveBeenCalledTimes(2);
});

test('registers only the new user for push messages if the former user’s registration is still pending', async () => {
  const { push, phone, sent } = openPhone();
  let reply = () => {};
  phone.setPushContext.mockReturnValueOnce(new Promise((resolve) => (reply = resolve)));
  const former = push.registerPhone(ana);
  // Waits until ana's call hangs in setPushContext. If bruno's came sooner, ana's would stop
  // before that step, and bruno's would take the held promise and never finish.
  await expect.poll(() => phone.setPushContext.mock.calls).toHaveLength(1);
  await push.registerPhone(bruno);
  // Lets ana's call continue after bruno's is complete. It finds its signal aborted and returns
  // before registerPush, so the one registration sent is bruno's.
  reply();
  await former;
  expect(sent()).toHaveLength(1);
  expect(phone.setPushContext).toHaveBeenLastCalledWith(
    expect.objectContaining({ contextKey: 'server:portal:bruno', pushContextId: sent()[0]?.push_context_id }),
  );
});

test.each([
  ['LOGOUT', true],
  ['PORTAL_SWITCH', false],
  ['SERVER_SWITCH', true],
] as const)(
  'after %s, the phone gets no push messages, and its push address is deleted: %s',
  async (reason, unregisterFcm) => {
    const { push, phone, sent, unregister } = openPhone();
    // Registering first gives the context an id, which unregisterPhone must pass on although it
    // drops the context itself.
    await push.registerPhone(ana);
    await push.unregisterPhone(reason, ana);
    expect(phone.clearExecutionNotifications).toHaveBeenCalled();
    const pushContextId = sent()[0]?.push_context_id;
    expect(phone.clearPushContext).toHaveBeenCalledWith({ unregisterFcm, pushContextId });
    // The third argument is the abort signal, which is left out of the comparison.
    expect(unregister.mock.calls[0]?.slice(0, 2)).toEqual([{ installation_id: 'installation', reason }, ana]);

    // The session is unchanged, but its context was dropped on leaving, so the phone gets a fresh
    // id and registers again.
    await push.registerPhone(ana);
    expect(sent()[1]?.push_context_id).not.toBe(pushContextId);
  },
);

test('signing out ends push messages on the server even if the Android shell doesn’t respond', async () => {
  const { push, phone, unregister } = openPhone();
  // These promises never settle, so the test would time out if unregisterPhone awaited either of
  // them.
  phone.clearExecutionNotifications.mockReturnValue(new Promise(() => {}));
  phone.clearPushContext.mockReturnValue(new Promise(() => {}));
  await push.unregisterPhone('LOGOUT', ana);
  expect(unregister).toHaveBeenCalledOnce();
});

test('stops unregistering the former user from push messages when the next user signs in', async () => {
  const { push, phone, unregister } = openPhone();
  unregister.mockReturnValueOnce(new Promise(() => {}));
  void push.unregisterPhone('LOGOUT', ana);
  // Nobody registered before, so the installation id is first read from the phone. Without this
  // wait, bruno's call would abort the sign-out before it reached the server.
  await expect.poll(() => unregister.mock.calls).toHaveLength(1);
  await push.registerPhone(bruno);
  expect(unregister.mock.calls[0]?.[2].aborted).toBe(true);
  // The call order is counted across all mocks. The old context must be cleared before bruno's is
  // set, or the clearing would hit the new one.
  const [silenced = 0] = phone.clearPushContext.mock.invocationCallOrder;
  expect(phone.setPushContext.mock.invocationCallOrder[0]).toBeGreaterThan(silenced);
});
