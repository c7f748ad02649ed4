/*
 * Runs SessionManager against the real SessionStore in a stubbed browser and checks what ends up
 * on the screen, in the store, in the query cache and on the server. Most tests get their manager
 * from startSessionManager, whose fake API records each request and leaves it open until the test
 * answers it, so late and overlapping responses can be played in an exact order. Two tests use
 * ApiClient with a FakeServer instead, because they depend on how the client handles refusals. A
 * session stored before the manager starts triggers a request to /auth/me at once, which stays
 * open unless the test answers it.
 */
import { QueryClient } from '@tanstack/react-query';
import { AxiosError, AxiosHeaders, CanceledError } from 'axios';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { MISSING_RIGHT_EVENT } from '../../../client/apiClient';
import type { PortalSelection, SessionRecord } from '../../../client/records/account';
import { sessionGenerationOf } from '../../../client/session/sessionGeneration';
import { SessionStore, StorageBlockedError } from '../../../client/session/sessionStore';
import { FakeServer, openTab, sampleSession, stubBrowser } from '../../../client/testBrowser';
import { SessionManager, type SessionManagerDeps } from './sessionManager';

const ana = sampleSession({ user: { ...sampleSession().user, permissoes: ['A'] } });
/**
 * Takes over Ana's Portal and permissions, so the user is what differs when a test replaces Ana by
 * Bruno.
 */
const bruno = sampleSession({
  session_id: 'outra',
  refresh_token: 'refresh-bruno',
  user: { ...ana.user, id: 'bruno', nome: 'Bruno' },
});
/**
 * Has no access_token, which is how signIn tells a pending choice of a Portal from a finished
 * sign-in.
 */
const selection = { requires_portal_selection: true, selection_token: 'escolha', portais: [] } as const;

/**
 * Builds the error that axios rejects with for a response outside the 2xx range. Without a code
 * the body is empty, so only the status is left to judge by.
 */
function refusal(status: number, code?: string) {
  const config = { headers: new AxiosHeaders() };
  const data = code ? { error: { code } } : {};
  return new AxiosError('refused', undefined, config, null, {
    status,
    data,
    statusText: '',
    headers: {},
    config,
  });
}

/**
 * Both resolve at once, so logouts and Portal switches aren't held up by push messages.
 */
const NO_PUSH = { registerPhone: async () => {}, unregisterPhone: async () => {} };

/** Creates a session manager, and a server whose responses are triggered by the test. */
function startSessionManager(
  api?: SessionManagerDeps['api'],
  push: SessionManagerDeps['push'] = NO_PUSH,
  postpone: SessionManagerDeps['postpone'] = () => false,
) {
  const calls: {
    path: string;
    body?: unknown;
    respond: (data: unknown) => void;
    fail: (why: unknown) => void;
  }[] = [];
  // The call is recorded before the promise is returned, so a test can look it up right after an
  // operation that sends without waiting first. The answer is wrapped in `data` like an axios
  // response, which is why answers for /auth/me carry a second `data` of their own.
  const send = (path: string, body?: unknown) =>
    new Promise((resolve, reject) => {
      calls.push({ path, body, respond: (data) => resolve({ data }), fail: reject });
    });
  let pending: PortalSelection | null = null;
  const queries = new QueryClient();
  const manager = new SessionManager({
    api: api ?? ({ get: send, post: send } as SessionManagerDeps['api']),
    sessions: SessionStore,
    selections: {
      get: () => pending,
      set: (next) => {
        pending = next;
      },
      clear: () => {
        pending = null;
      },
    },
    queries,
    postpone,
    // Even though it resolves at once, login awaits it before sending, so tests must let promises
    // settle before they look for the /auth/login request.
    checkServer: async () => {},
    push,
  });
  manager.listenForSessionChanges();
  const callsTo = (path: string) => calls.filter((call) => call.path === path);
  return { manager, queries, callsTo, lastCall: () => calls.at(-1) };
}

/**
 * A timer fires only after all queued promise callbacks have run, so chains that need no timer or
 * network are finished by then. Under fake timers it wouldn't resolve by itself.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(() => stubBrowser());

test('removes the former user’s cached data when another user signs in', async () => {
  SessionStore.set(ana);
  const { manager, queries } = startSessionManager();
  queries.setQueryData(['lista'], 'de Ana');
  SessionStore.set(bruno);
  // Same user with a newer token, as after a token refresh: this second change directly after the
  // first must not keep Ana's data in the cache.
  SessionStore.set({ ...bruno, refresh_token: 'refresh-bruno-2' });
  await settled();
  expect(manager.getShownSession().session?.user.nome).toBe('Bruno');
  expect(queries.getQueryData(['lista'])).toBeUndefined();
});

// The last column tells whether the session survives. A profile of another user or Portal, or an
// error that means the end of the session, clears it; other failures leave it alone. The code
// matters as well as the status: 403 with PORTAL_ACCESS_DENIED signs out, 403 with FORBIDDEN
// doesn't.
test.each<
  [string, (call: { respond: (data: unknown) => void; fail: (why: unknown) => void }) => void, boolean]
>([
  ['the same user', ({ respond }) => respond({ data: ana.user }), true],
  ['another Portal', ({ respond }) => respond({ data: { ...ana.user, empresa_id: 'outro' } }), false],
  ['status 401', ({ fail }) => fail(refusal(401, 'ACCESS_TOKEN_INVALID')), false],
  ['status 403 for a closed Portal', ({ fail }) => fail(refusal(403, 'PORTAL_ACCESS_DENIED')), false],
  ['status 403 for a missing permission', ({ fail }) => fail(refusal(403, 'FORBIDDEN')), true],
  ['status 404 for an unknown account', ({ fail }) => fail(refusal(404, 'USER_NOT_FOUND')), false],
  ['status 404 without an error code', ({ fail }) => fail(refusal(404)), false],
  ['status 503', ({ fail }) => fail(refusal(503, 'UNAVAILABLE')), true],
  ['no response', ({ fail }) => fail(new AxiosError('Network Error')), true],
])('a user stays signed in after /auth/me returned %s (expected: $2)', async (_case, respond, stays) => {
  SessionStore.set(ana);
  const { manager, callsTo } = startSessionManager();
  const [question] = callsTo('/auth/me');
  if (question) respond(question);
  await settled();
  expect(manager.getShownSession().session !== null).toBe(stays);
  expect(SessionStore.get() !== null).toBe(stays);
});

test('a late status 401 for the former user’s session doesn’t sign out the next user', async () => {
  SessionStore.set(ana);
  const { manager, callsTo } = startSessionManager();
  const reloaded = manager.operations.reloadSession();
  // The reload at the start and this one are for the same session, so they share a single request.
  expect(callsTo('/auth/me')).toHaveLength(1);
  SessionStore.set(bruno);
  callsTo('/auth/me')[0]?.fail(refusal(401));
  // The reload compares the stored session with the one it was started for. They differ here, so
  // it clears nothing and returns the session that is now stored.
  expect((await reloaded)?.user.id).toBe('bruno');
  await settled();
  expect(manager.getShownSession().session?.user.id).toBe('bruno');
});

/**
 * Must have the same empresa_id as Ana's session, as the name is taken from the Portal with that
 * id.
 */
const sabia = { empresa_id: ana.user.empresa_id, nome: 'Sabiá', cnpj: '', principal: true, atual: true };

test.each([
  ['is outdated', sabia],
  ['is missing', undefined],
])('takes a Portal’s name from the list of Portals if the name in the session %s', async (_case, portal) => {
  SessionStore.set({ ...ana, portal });
  const { manager, lastCall } = startSessionManager();
  const portals = manager.operations.listPortals();
  lastCall()?.respond({ portais: [{ ...sabia, nome: 'Sabiá do Sul' }] });
  await portals;
  await settled();
  expect(manager.getShownSession().session?.portal?.nome).toBe('Sabiá do Sul');
});

test('reloads the session only once if several requests fail with status 403', async () => {
  SessionStore.set(ana);
  const server = new FakeServer();
  server.overrideResponse = (path) =>
    path === '/auth/me'
      ? { status: 200, data: { data: { ...ana.user, permissoes: [] } } }
      : { status: 403, data: { error: { code: 'FORBIDDEN' } } };
  const { ApiClient } = await openTab();
  const { manager } = startSessionManager(ApiClient);
  // Waits until the reload at the start has changed the permissions from A to none. Such a change
  // resets the throttle, so it has to happen before the counting begins.
  await expect.poll(() => manager.getShownSession().session?.user.permissoes).toEqual([]);
  server.log.length = 0;
  // The first refusal reloads the session; the other two come well within 30 seconds of it and are
  // ignored. Different paths count together, as the throttle belongs to the session and not to a
  // path.
  for (const path of ['/alvos', '/alvos', '/equipes']) {
    await expect(ApiClient.get(path)).rejects.toMatchObject({ response: { status: 403 } });
    await settled();
  }
  expect(server.log.filter((entry) => entry.startsWith('/auth/me'))).toHaveLength(1);
});

test('reloads the session again if a request is not permitted while a reload is pending', async () => {
  SessionStore.set(ana);
  const { manager, callsTo } = startSessionManager();
  // The event must name the current session, or the manager ignores it.
  const detail = sessionGenerationOf(SessionStore.get());
  window.dispatchEvent(new CustomEvent(MISSING_RIGHT_EVENT, { detail }));
  // This answer may date from before the refusal, so the manager waits for it and then asks a
  // second time. Had the refusal merely joined the open request, there would be no second call and
  // permission A would remain.
  callsTo('/auth/me')[0]?.respond({ data: ana.user });
  await settled();
  callsTo('/auth/me')[1]?.respond({ data: { ...ana.user, permissoes: [] } });
  await settled();
  expect(manager.getShownSession().session?.user.permissoes).toEqual([]);
});

test('applies changed permissions to the screen only after the user’s edits are saved', async () => {
  SessionStore.set(ana);
  const postponed = new Set<() => void>();
  let isWriting = true;
  // Returns true if the work was put off, in which case the test has to run it later.
  const postpone = (work: () => void) => {
    if (isWriting) postponed.add(work);
    return isWriting;
  };
  const { manager, queries, callsTo } = startSessionManager(undefined, NO_PUSH, postpone);
  callsTo('/auth/me')[0]?.respond({ data: ana.user });
  await settled();
  const shown = () => [manager.getShownSession().session?.user.permissoes, queries.getQueryData(['lista'])];
  const allow = (permissoes: string[]) => SessionStore.set({ ...ana, user: { ...ana.user, permissoes } });
  async function stopWriting(permissoes: string[]) {
    isWriting = false;
    // The set isn't emptied, so work from an earlier round runs again in the next one.
    for (const work of postponed) work();
    // Confirms the permissions the test has just stored, so that a profile request still open
    // can't bring back others. Answering an already answered call again has no effect.
    callsTo('/auth/me')
      .at(-1)
      ?.respond({ data: { ...ana.user, permissoes } });
    await settled();
  }
  queries.setQueryData(['lista'], 'de Ana');
  allow(['B']);
  await settled();
  // The store already holds B, but the screen still shows A and the cached list is untouched.
  expect(shown()).toEqual([['A'], 'de Ana']);
  // the user got the permission back before the screens were updated
  await stopWriting(['A']);
  expect(shown()).toEqual([['A'], 'de Ana']);

  isWriting = true;
  allow(['B']);
  await stopWriting(['B']);
  expect(shown()).toEqual([['B'], undefined]);

  // A change of user isn't held back by unsaved edits, unlike a change of permissions.
  isWriting = true;
  SessionStore.set(bruno);
  await settled();
  expect(manager.getShownSession().session?.user.nome).toBe('Bruno');
});

test('signs the user out without waiting for the server’s response', async () => {
  SessionStore.set(ana);
  const { manager, queries, lastCall } = startSessionManager();
  queries.setQueryData(['lista'], 'de Ana');
  await manager.operations.logout();
  expect(manager.getShownSession().session).toBeNull();
  expect(queries.getQueryData(['lista'])).toBeUndefined();
  // The request is already out, because unregistering the phone resolved at once. It carries Ana's
  // token although her session has left the store, as logout reads the session before clearing it.
  expect(lastCall()).toMatchObject({ path: '/auth/logout', body: { refresh_token: ana.refresh_token } });

  SessionStore.set(bruno);
  lastCall()?.fail(new AxiosError('Network Error'));
  await settled();
  expect(manager.getShownSession().session?.user.id).toBe('bruno');
});

test('on signing out, unregisters the phone for push messages before the session is ended', async () => {
  SessionStore.set(ana);
  let respond = () => {};
  // Stays open until the test calls respond, which shows that the screen is signed out first and
  // /auth/logout follows only after the phone is unregistered.
  const unregister = vi.fn(() => new Promise<void>((resolve) => (respond = resolve)));
  const { manager, callsTo } = startSessionManager(undefined, { ...NO_PUSH, unregisterPhone: unregister });
  await manager.operations.logout();
  expect(manager.getShownSession().session).toBeNull();
  expect(unregister).toHaveBeenCalledWith('LOGOUT', ana);
  expect(callsTo('/auth/logout')).toEqual([]);
  respond();
  await settled();
  expect(callsTo('/auth/logout')).toHaveLength(1);
});

test('on signing out, waits at most 3 seconds for push messages to be unregistered', async () => {
  // Must come before the logout, so that its time limit runs on the fake clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  SessionStore.set(ana);
  const { manager, callsTo } = startSessionManager(undefined, {
    ...NO_PUSH,
    unregisterPhone: () => new Promise(() => {}),
  });
  await manager.operations.logout();
  // The async variant also lets promise callbacks run, which the request after the time limit
  // depends on.
  await vi.advanceTimersByTimeAsync(3000);
  expect(callsTo('/auth/logout')).toHaveLength(1);
});

test('registers the phone for push messages again if a Portal switch fails', async () => {
  SessionStore.set(ana);
  const register = vi.fn(async () => {});
  const { manager, callsTo } = startSessionManager(undefined, { ...NO_PUSH, registerPhone: register });
  const switching = manager.operations.switchPortal('outro');
  // The switch first unregisters the phone and then takes the session lock, so its request isn't
  // sent immediately.
  await expect.poll(() => callsTo('/auth/trocar-portal')).toHaveLength(1);
  expect(register).not.toHaveBeenCalled();
  callsTo('/auth/trocar-portal')[0]?.fail(refusal(403, 'PORTAL_ACCESS_DENIED'));
  await expect(switching).rejects.toThrow();
  expect(register).toHaveBeenCalledWith(ana);
});

test('ends a session that arrives after the user has cancelled the choice of a Portal at sign-in', async () => {
  const { manager, lastCall } = startSessionManager();
  const login = manager.operations.login({ email: 'ana@example.com', senha: 'segredo' });
  await settled();
  lastCall()?.respond(selection);
  expect(await login).toBe('portal-selection');
  expect(manager.getShownSession().portalSelection).toEqual(selection);

  const entering = manager.operations.selectPortal('portal');
  // Clears the selection while the request is open. The token noted when it was sent, 'escolha',
  // no longer matches, so the arriving session is refused and ended on the server instead of being
  // stored.
  manager.operations.cancelPortalSelection();
  lastCall()?.respond(ana);
  await expect(entering).rejects.toThrow();
  expect(SessionStore.get()).toBeNull();
  expect(lastCall()).toMatchObject({ path: '/auth/logout', body: { refresh_token: ana.refresh_token } });
});

test('ignores the late response to a Portal switch if another user has signed in since', async () => {
  SessionStore.set(ana);
  const { manager, callsTo } = startSessionManager();
  const switching = manager.operations.switchPortal('outro');
  await expect.poll(() => callsTo('/auth/trocar-portal')).toHaveLength(1);
  SessionStore.set(bruno);
  // The answer belongs to Ana's session, which Bruno's has replaced, so the switch fails and
  // Bruno's session isn't overwritten.
  callsTo('/auth/trocar-portal')[0]?.respond({ ...ana, session_id: 'nova' });
  await expect(switching).rejects.toThrow();
  expect(SessionStore.get()?.user.id).toBe('bruno');
});

test('keeps the user signed in if a request fails with status 401 during a Portal switch', async () => {
  SessionStore.set(ana);
  const inNextPortal = sampleSession({
    session_id: 'nova',
    access_token: 'access-nova',
    refresh_token: 'refresh-nova',
    user: { ...ana.user, empresa_id: 'outro' },
  });
  const server = new FakeServer();
  let arrive = () => {};
  // Holds back the response to the switch until arrive is called, so another request can be
  // refused in the meantime.
  const line = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  server.overrideResponse = async (path) => {
    // the server has already ended the old session, but its response is still in flight
    if (path !== '/auth/trocar-portal') return { status: 401 };
    await line;
    return { status: 200, data: inNextPortal };
  };
  const { ApiClient } = await openTab();
  const { manager } = startSessionManager(ApiClient);
  const switching = manager.operations.switchPortal('outro');
  await expect.poll(() => server.log.join()).toContain('/auth/trocar-portal');
  const refused = ApiClient.get('/alvos');
  await expect.poll(() => server.log.join()).toContain('/alvos');
  arrive();
  await switching;
  // The refused request belonged to the replaced session, so it ends as cancelled rather than as a
  // 401, and the new session stays stored.
  await expect(refused).rejects.toThrow(CanceledError);
  expect(SessionStore.get()).toEqual(inNextPortal);
});

test('after a sign-in, ends the session on the server if the browser can’t store it', async () => {
  const { manager, lastCall } = startSessionManager();
  const login = manager.operations.login({ email: 'ana@example.com', senha: 'segredo' });
  await settled();
  // Replaced only after the request is out, so the failure hits the storing of the new session. No
  // tab could use that session afterwards, hence the logout with its token.
  localStorage.setItem = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  lastCall()?.respond(ana);
  await expect(login).rejects.toThrow(StorageBlockedError);
  expect(lastCall()).toMatchObject({ path: '/auth/logout', body: { refresh_token: ana.refresh_token } });
});

test('editing the profile updates the user’s name in the session, but never the permissions', () => {
  SessionStore.set(ana);
  // The rights are deliberately mixed in with the name: updateSessionUser writes the session's own
  // id, Portal and rights over the changes, so just the name gets through.
  const changes: Partial<SessionRecord['user']> = {
    nome: 'Ana Maria',
    permissoes: ['*'],
    portal_admin: true,
  };
  startSessionManager().manager.operations.updateSessionUser(changes);
  expect(SessionStore.get()?.user).toEqual({ ...ana.user, nome: 'Ana Maria' });
});
