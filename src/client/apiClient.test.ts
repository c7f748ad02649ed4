/*
 * Tests how `ApiClient` keeps a session alive, when it ends one, and what it refuses to send.
 * `FakeServer` logs the requests and answers them itself unless a test's `overrideResponse`
 * returns something else. Tabs opened by `openTab` share the stored session, so a test can change
 * it in the middle of a request and see whether the client notices. Most tests begin with an
 * expired token: a first request gets status 401, a refresh follows, and the request is repeated.
 * The last test bypasses the fake server and stubs `fetch` to see the real request of the phone
 * app.
 */
import { openAsBlob } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import axios from 'axios';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Gate } from '../../standins/backend/testing/gate';
import { fakeShell } from '../boot/testShell';
import { normaliseError } from './errors';
import type { SessionRecord } from './records/account';
import { FakeServer, openTab, sampleSession, stubBrowser } from './testBrowser';

let server: FakeServer;

/** Every test starts signed in, with an access token that has just expired. */
beforeEach(async () => {
  // The browser stub comes first, as the tab opened below stores the session in it. Tabs that a
  // test opens later find that session there.
  stubBrowser();
  server = new FakeServer();
  (await openTab()).SessionStore.set(sampleSession());
});

/**
 * A refresh is logged as its bare path, while other requests are logged with the number of their
 * access token, such as `/a 0` before the refresh and `/a 1` after it.
 */
const refreshes = () => server.log.filter((entry) => entry === '/auth/refresh').length;

test('requests that fail together because of an expired token share one token refresh', async () => {
  const { ApiClient } = await openTab();
  // The three requests start before any answer arrives, so all of them carry the expired token and
  // get status 401.
  const responses = await Promise.all(['/a', '/b', '/c'].map((path) => ApiClient.get(path)));
  expect(responses.map((response) => response.data.path)).toEqual(['/a', '/b', '/c']);
  expect(refreshes()).toBe(1);
});

test('two tabs with an expired token share one token refresh', async () => {
  const tabs = [await openTab(), await openTab()];
  const responses = await Promise.all(tabs.map(({ ApiClient }) => ApiClient.get('/a')));
  expect(responses.map((response) => response.data.path)).toEqual(['/a', '/a']);
  expect(refreshes()).toBe(1);
});

// Here the refusal has no body or a JSON body. The same statuses with a text body, in a table
// further down, keep the user signed in.
test.each<[status: number, data?: unknown]>([[400], [401], [403], [403, { message: 'Forbidden' }]])(
  'signs the user out if a token refresh is refused with status %i and the body %o',
  async (status, data) => {
    const { ApiClient, SessionStore } = await openTab();
    server.overrideResponse = (path) => (path === '/auth/refresh' ? { status, data } : undefined);
    const results = await Promise.allSettled([ApiClient.get('/a'), ApiClient.get('/b')]);
    expect(results.map((result) => result.status)).toEqual(['rejected', 'rejected']);
    expect(SessionStore.get()).toBeNull();
    // Both requests wait for the same refresh, so its refusal isn't followed by a second attempt
    // for `/b`.
    expect(refreshes()).toBe(1);
  },
);

test('a token refresh adds the session id if a former app version has stored the session without it', async () => {
  const { ApiClient, SessionStore } = await openTab();
  SessionStore.set(sampleSession({ session_id: undefined }));
  expect((await ApiClient.get('/a')).data.path).toBe('/a');
  expect(SessionStore.get()?.session_id).toBe('session');
});

test('keeps the session’s id and Portal if the response to a token refresh lacks them', async () => {
  const { ApiClient, SessionStore } = await openTab();
  const portal = { empresa_id: 'portal', nome: 'Sabiá', cnpj: '', principal: true, atual: true };
  SessionStore.set(sampleSession({ portal }));
  // Taking `session_id` out by destructuring leaves a response without that key, which differs
  // from sending it as `undefined`. The new refresh token shows afterwards that the response was
  // stored.
  const { session_id: _leftOut, ...data } = sampleSession({ refresh_token: 'refresh-1' });
  server.overrideResponse = (path) => (path === '/auth/refresh' ? { status: 200, data } : undefined);
  // The response carries the sample's own expired access token, so the repeated request may be
  // refused again. This test is about the stored session alone.
  await ApiClient.get('/a').catch(() => {});
  expect(SessionStore.get()).toMatchObject({ session_id: 'session', refresh_token: 'refresh-1', portal });
});

test('retries a token refresh at once if its response was lost', async () => {
  const { ApiClient } = await openTab();
  server.overrideResponse = async (path) => {
    // A request is logged before this function runs: `refreshes()` is 1 during the first refresh,
    // which gets lost, and 2 during the second, which the fake server answers as usual.
    if (path !== '/auth/refresh' || refreshes() > 1) return undefined;
    throw new axios.AxiosError('timeout', axios.AxiosError.ECONNABORTED);
  };
  expect((await ApiClient.get('/a')).data.path).toBe('/a');
  expect(refreshes()).toBe(2);
});

/**
 * Replaces fields of the user inside the session. The rest stays as in the sample, so the identity
 * is all that differs.
 */
const sessionOf = (change: object) => sampleSession({ user: { ...sampleSession().user, ...change } });

test.each<[status: number, data?: unknown]>([
  [408],
  [429],
  [500],
  [503],
  [429, '<html>'],
  // responses of the Wi-Fi login pages of hotels and shops
  [401, 'Login required'],
  [403, '<html>'],
  [404, ''],
  [200, ''],
  [200, { success: true }],
  // if these were stored, the user would see data of another user or Portal
  [200, sessionOf({ id: 'bia' })],
  [200, sessionOf({ empresa_id: 'other' })],
])(
  'keeps the user signed in if a token refresh gets status %i with the body %o, and retries it later',
  async (status, data) => {
    const { ApiClient, SessionStore } = await openTab();
    server.overrideResponse = (path) => (path === '/auth/refresh' ? { status, data } : undefined);
    await expect(ApiClient.get('/a')).rejects.toThrow();
    // The whole session must be unchanged. A cleared or half-replaced one would make the retry
    // below impossible.
    expect(SessionStore.get()).toEqual(sampleSession());

    // The fake server now answers by itself, and the same client succeeds with the refresh token
    // it has kept.
    server.overrideResponse = () => undefined;
    expect((await ApiClient.get('/a')).data.path).toBe('/a');
  },
);

// `/save` and `/invalid` leave with token 0 and are held back. Meanwhile `/first` gets status 401,
// refreshes the token and succeeds. When the gate opens, `/save` gets its late 401 and must be
// repeated with the token that is already there, without a second refresh.
test('repeats a save that got status 401, but not 422, after another request has refreshed the token', async () => {
  const { ApiClient } = await openTab();
  const refreshed = new Gate();
  server.overrideResponse = async (path) => {
    if (path === '/first') return undefined;
    // True for the first attempt of a path, when the log holds one entry for it. The repeated
    // `/save` finds two entries and is answered as usual.
    const isLate =
      path !== '/auth/refresh' && server.log.filter((entry) => entry.startsWith(path)).length === 1;
    if (isLate) await refreshed.opened;
    if (path === '/invalid') return { status: 422 };
    return isLate ? { status: 401 } : undefined;
  };
  // Not awaited yet, because these two requests can't finish until the gate opens. `allSettled`
  // also handles the expected rejection of `/invalid` from the start.
  const late = Promise.allSettled([ApiClient.put('/save', { value: 1 }), ApiClient.put('/invalid', {})]);
  await ApiClient.get('/first');
  refreshed.open();
  expect(await late).toMatchObject([
    { value: { data: { path: '/save' } } },
    { reason: { response: { status: 422 } } },
  ]);
  expect(refreshes()).toBe(1);
});

test.each<[string, Partial<SessionRecord>]>([
  ['another sign-in', { session_id: 'next' }],
  ['a change of user', { user: { ...sampleSession().user, id: 'bia' } }],
  ['a Portal switch', { user: { ...sampleSession().user, empresa_id: 'other' } }],
])('a late status 401 doesn’t end a session that changed during the request: %s', async (_, change) => {
  const { ApiClient, SessionStore } = await openTab();
  const next = sampleSession(change);
  server.overrideResponse = () => {
    // The session is replaced while the request is under way, just before its 401 arrives. The
    // answer thus belongs to a session that is no longer stored.
    SessionStore.set(next);
    return { status: 401 };
  };
  const failure = await ApiClient.get('/a').catch((reason: unknown) => reason);
  // A cancellation tells callers that the request became pointless, not that it was refused.
  expect(axios.isCancel(failure)).toBe(true);
  expect(SessionStore.get()).toEqual(next);
  // One entry means neither a refresh nor a repetition: sending the old request again would run it
  // under the new session.
  expect(server.log).toEqual(['/a 0']);
});

test('discards a refreshed token if the user has signed in again during the refresh', async () => {
  const { ApiClient, SessionStore } = await openTab();
  const next = sampleSession({ session_id: 'next', refresh_token: 'next' });
  server.overrideResponse = (path) => {
    // The new sign-in is stored during the refresh, which then succeeds on the server. Its tokens
    // belong to the old session and must not overwrite `next`.
    if (path === '/auth/refresh') SessionStore.set(next);
    return undefined;
  };
  const failure = await ApiClient.get('/a').catch((reason: unknown) => reason);
  expect(axios.isCancel(failure)).toBe(true);
  expect(SessionStore.get()).toEqual(next);
});

test('keeps the user signed in if a token refresh fails because another tab has refreshed the token', async () => {
  const { ApiClient, SessionStore } = await openTab();
  const renewed = sampleSession({ access_token: 'access-9', refresh_token: 'refresh-9' });
  server.overrideResponse = (path) => {
    // While token 0 is stored, the fake server refuses `/a` by itself. Once the other tab's
    // `access-9` is there, `/a` gets status 200.
    if (path !== '/auth/refresh')
      return SessionStore.get()?.access_token === 'access-9' ? { status: 200 } : undefined;
    SessionStore.set(renewed);
    // The refusal concerns `refresh-0`, but the store already holds `refresh-9`. The client has to
    // compare the two before it ends the session.
    return { status: 401 };
  };
  expect((await ApiClient.get('/a')).status).toBe(200);
  // The request is repeated with token 9 from the other tab, and no second refresh is sent.
  expect(server.log).toEqual(['/a 0', '/auth/refresh', '/a 9']);
  expect(SessionStore.get()).toEqual(renewed);
});

// This request carries the refresh token in its body, so a repetition has to replace it there too:
// `refresh-0` has been used up by the refresh in between.
test('if a Portal switch needs a token refresh, repeats it only once, with the new refresh token', async () => {
  const { ApiClient } = await openTab();
  const bodies: unknown[] = [];
  server.overrideResponse = (path, body) => {
    if (path !== '/auth/trocar-portal') return undefined;
    bodies.push(body);
    // The first attempt is left to the fake server, which refuses the expired access token. The
    // second is refused for its refresh token, and that must not start another round.
    if (bodies.length < 2) return undefined;
    return { status: 401, data: { error: { code: 'INVALID_REFRESH_TOKEN' } } };
  };
  const change = ApiClient.post('/auth/trocar-portal', { empresa_id: 'other', refresh_token: 'refresh-0' });
  await expect(change).rejects.toMatchObject({ response: { status: 401 } });
  expect(bodies).toEqual([
    { empresa_id: 'other', refresh_token: 'refresh-0' },
    { empresa_id: 'other', refresh_token: 'refresh-1' },
  ]);
  expect(refreshes()).toBe(1);
});

test('tells the app that the session may be invalid if requests get status 401 even after a token refresh', async () => {
  const { ApiClient, INVALID_SESSION_EVENT } = await openTab();
  const onSignal = vi.fn();
  window.addEventListener(INVALID_SESSION_EVENT, onSignal);
  // Refreshes succeed here while other requests get status 401, so a new token doesn't help.
  server.overrideResponse = (path) => (path === '/auth/refresh' ? undefined : { status: 401 });
  await expect(ApiClient.get('/a')).rejects.toMatchObject({ response: { status: 401 } });
  await expect(ApiClient.get('/auth/me')).rejects.toMatchObject({ response: { status: 401 } });
  // One event covers both failed requests, `/a` and `/auth/me`.
  expect(onSignal).toHaveBeenCalledOnce();
  // The event names the session as it is after the refresh, with `refresh-1`. A listener can
  // compare this with the stored session before it acts.
  expect(onSignal.mock.calls[0]?.[0].detail).toMatchObject({ userId: 'ana', refreshToken: 'refresh-1' });
});

test('tells the app that the session may be invalid if its access token expires without a refresh token', async () => {
  const { ApiClient, SessionStore, INVALID_SESSION_EVENT } = await openTab();
  const onSignal = vi.fn();
  window.addEventListener(INVALID_SESSION_EVENT, onSignal);
  SessionStore.set(sampleSession({ refresh_token: '' }));
  await expect(ApiClient.get('/a')).rejects.toMatchObject({ response: { status: 401 } });
  // The signal follows from the 401 itself, not from a refresh that was tried and failed.
  expect(refreshes()).toBe(0);
  expect(onSignal).toHaveBeenCalledOnce();
});

test('requests the permission for offline work only after a pending token refresh', async () => {
  const { ApiClient } = await openTab();
  const refreshStarted = new Gate();
  const refreshMayEnd = new Gate();
  server.overrideResponse = async (path) => {
    if (path !== '/auth/refresh') return undefined;
    refreshStarted.open();
    await refreshMayEnd.opened;
    return undefined;
  };
  const other = ApiClient.get('/a');
  // Makes sure that the refresh is pending when the permission is requested; otherwise the order
  // would depend on timing.
  await refreshStarted.opened;
  const permission = ApiClient.post('/auth/offline-authorization/challenge');
  refreshMayEnd.open();
  await Promise.all([other, permission]);
  // A single entry with token 1 proves that the request waited. Sent at once, it would have been
  // logged with token 0.
  expect(server.log.filter((entry) => entry.includes('challenge'))).toEqual([
    '/auth/offline-authorization/challenge 1',
  ]);
});

test.each([
  [200, '<h1>Wi-Fi</h1>'],
  [200, ''],
  [401, 'Login required'],
  [404, ''],
])('treats status %i with the body %o, from a Wi-Fi login page, as a network error', async (status, data) => {
  const { ApiClient, INVALID_SESSION_EVENT } = await openTab();
  const onSignal = vi.fn();
  window.addEventListener(INVALID_SESSION_EVENT, onSignal);
  server.overrideResponse = () => ({ status, data });
  // `catch(normaliseError)` turns a failure into a plain value to compare. If the request
  // succeeded, the response itself would arrive here and lack `isNetworkError`.
  expect(await ApiClient.get('/a').catch(normaliseError)).toMatchObject({ isNetworkError: true });
  // A login page says nothing about the session, so even its status 401 must not raise doubts
  // about it.
  expect(onSignal).not.toHaveBeenCalled();
});

test('refreshes the token after status 401 even if the response has no error code', async () => {
  const { ApiClient } = await openTab();
  let isRefused = false;
  // Refuses the first request and leaves the refresh and the repetition to the fake server. The
  // body is JSON without an `error`, unlike the plain text of a login page, and still counts as
  // the server's own refusal.
  server.overrideResponse = () => {
    if (isRefused) return undefined;
    isRefused = true;
    return { status: 401, data: { message: 'Unauthorized' } };
  };
  expect((await ApiClient.get('/a')).data.path).toBe('/a');
  expect(server.log).toContain('/auth/refresh');
});

test.each([
  [413, 'O servidor não aceita um envio deste tamanho.'],
  [429, 'Muitas tentativas. Aguarde alguns minutos e tente novamente.'],
])('explains status %i from a proxy with the message “%s”', async (status, message) => {
  const { ApiClient } = await openTab();
  server.overrideResponse = () => ({ status, data: '<html>' });
  // `toEqual` also rules out `isNetworkError: true`: these statuses get their own message although
  // the body is HTML.
  expect(await ApiClient.post('/a').catch(normaliseError)).toEqual({ status, message });
});

test('a deletion counts as successful after status 404, unless a proxy has sent that response', async () => {
  await openTab();
  const { deleteRecord } = await import('./deleteRecord');
  // The two answers share the status and differ in the body: the empty text of the second marks it
  // as not coming from the server.
  server.overrideResponse = () => ({ status: 404 });
  expect((await deleteRecord('/a')).status).toBe(404);
  server.overrideResponse = () => ({ status: 404, data: '' });
  expect(await deleteRecord('/a').catch(normaliseError)).toMatchObject({ isNetworkError: true });
});

test('refuses to send a request, and its token, to another server', async () => {
  const { ApiClient } = await openTab();
  await expect(ApiClient.get('https://other.example/logo.png')).rejects.toThrow('Destino fora');
  // The empty log shows that the address is checked before anything is sent.
  expect(server.log).toEqual([]);
});

// For `/foto`, the refused request itself fails. For `/auth/refresh`, `/foto` first gets status
// 401 and the error of the refresh reaches the caller, so the request that carried the refresh
// token is covered too.
test.each(['/foto', '/auth/refresh'])('the error of a request to %s contains no token', async (refused) => {
  const { ApiClient } = await openTab();
  server.overrideResponse = (path) => (path === refused ? { status: 503 } : undefined);
  const failure = await ApiClient.get('/foto').catch((reason: unknown) => reason);
  expect(failure).toMatchObject({ response: { status: 503 } });
  // Unlimited depth and hidden properties matter, as an HTTP error can hold its request settings,
  // headers and causes several levels down.
  expect(inspect(failure, { depth: null, showHidden: true })).not.toMatch(/(access|refresh)-0/);
});

test('the error about a response without data contains neither tokens nor passwords', async () => {
  const { ApiClient } = await openTab();
  const { responseBody, responseData } = await import('./responses');
  const { sessionRecord } = await import('./records/account');
  // The status is a success, but the body has no record. Both helpers must report a network error
  // and keep the status 200.
  server.overrideResponse = () => ({ status: 200, data: { success: true } });
  const failures = await Promise.allSettled([
    responseData(ApiClient.get('/foto'), sessionRecord),
    responseBody(ApiClient.post('/auth/login', { senha: 'segredo' }), sessionRecord),
  ]);
  const networkError = { reason: { code: 'ERR_NETWORK', status: 200 } };
  expect(failures).toMatchObject([networkError, networkError]);
  expect(inspect(failures, { depth: null, showHidden: true })).not.toMatch(/access-0|segredo/);
});

test.each([
  ['the chosen file was deleted', true, 'Não foi possível ler o arquivo.'],
  ['the connection failed', false, 'Não foi possível comunicar com o servidor.'],
])('the error message says why an upload got no response: %s', async (_, isDeleted, sentence) => {
  const { ApiClient } = await openTab();
  const folder = await mkdtemp(join(tmpdir(), 'upload-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const path = join(folder, 'foto.jpg');
  await writeFile(path, 'foto');
  const form = new FormData();
  // `openAsBlob` reads the file only when the content is needed, so deleting it afterwards gives a
  // blob that can't be read, like a photo removed after it was chosen.
  form.append('arquivo', await openAsBlob(path), 'foto.jpg');
  if (isDeleted) await rm(path);
  // Both rows get the same network error. The message can differ only if the client finds out
  // whether the file is still readable.
  server.overrideResponse = () => {
    throw new axios.AxiosError('Network Error', axios.AxiosError.ERR_NETWORK);
  };
  const failure = await ApiClient.post('/midias/upload', form).catch(normaliseError);
  expect(failure).toMatchObject({
    isNetworkError: !isDeleted,
    message: expect.stringContaining(sentence),
  });
});

test('reads the server’s error message if a download is refused', async () => {
  const { ApiClient } = await openTab();
  // With `responseType: 'blob'`, the error body is a blob as well, so its JSON must be read before
  // the code and message can be found.
  const data = new Blob(['{"error":{"code":"CONFLICT","message":"Nada a exportar."}}']);
  server.overrideResponse = () => ({ status: 409, data });
  const failure = await ApiClient.get('/planilha', { responseType: 'blob' }).catch(normaliseError);
  expect(failure).toMatchObject({ code: 'CONFLICT', message: 'Nada a exportar.' });
});

test('a download accepts an HTML page only if HTML was requested or the page is an attachment', async () => {
  const { ApiClient } = await openTab();
  // The override passes this same object with each answer, so the header added further down
  // applies to the last download.
  const headers: Record<string, string> = { 'content-type': 'text/html; charset=utf-8' };
  server.overrideResponse = () => ({ status: 200, data: new Blob(['<html>']), headers });
  const download = (asked = {}) =>
    ApiClient.get('/pdf', { responseType: 'blob', headers: asked }).catch(normaliseError);
  expect(await download()).toMatchObject({ isNetworkError: true });
  expect(await download({ Accept: 'text/html' })).toMatchObject({ status: 200 });
  headers['content-disposition'] = 'attachment; filename="modelo.html"';
  expect(await download()).toMatchObject({ status: 200 });
});

test('refuses to upload a photo that belongs to another user than the signed-in one', async () => {
  const { ApiClient } = await openTab();
  // Matches the signed-in user, the Portal and the API address. The first upload differs in the
  // user alone.
  const evidenceContext = { environment: 'http://localhost/api', tenant: 'portal', user: 'ana' };
  await expect(
    ApiClient.post('/foto', {}, { evidenceContext: { ...evidenceContext, user: 'bia' } }),
  ).rejects.toThrow('Sessão/Portal alterado; envio de evidência pausado.');
  expect(server.log).toEqual([]);
  await expect(ApiClient.post('/foto', {}, { evidenceContext })).rejects.toMatchObject({
    response: { status: 401 },
  });
  // The matching upload is sent, but its 401 leads to neither a refresh nor a repetition.
  expect(server.log).toEqual(['/foto 0']);
});

test('on the phone, sends requests only to the selected server, without redirects, cookies or cache', async () => {
  // Modules are loaded anew so that they read the catalogue of the fake shell, with production
  // selected, before `ApiClient` is imported.
  vi.resetModules();
  const { loadServerCatalogue, setServerAccessBlocked } = await import('../boot/selectedServer');
  await loadServerCatalogue(fakeShell());
  const { ApiClient } = await import('./apiClient');
  const send = vi.fn(async (_: Request) => new Response('{"data":1}'));
  vi.stubGlobal('fetch', send);

  await ApiClient.get('/execucoes');
  expect(send.mock.calls[0]?.[0]).toMatchObject({
    url: 'https://api.tovalin.example/execucoes',
    redirect: 'error',
    credentials: 'omit',
    cache: 'no-store',
  });
  // Chromium adds a body to responses without content
  const body = { value: new ReadableStream() };
  // The `Response` constructor rejects a body with status 204, so the property is defined on the
  // finished object, where it hides the getter of the class.
  send.mockResolvedValueOnce(Object.defineProperty(new Response(null, { status: 204 }), 'body', body));
  expect(await ApiClient.put('/execucoes')).toMatchObject({ status: 204 });
  // Forgets the two successful requests, so the last expectation covers just the three refused
  // ones.
  send.mockClear();
  await expect(ApiClient.get('https://other.example/')).rejects.toThrow('Destino fora do servidor');
  await expect(
    ApiClient.get('/foto', { evidenceContext: { environment: 'x', tenant: '', user: '' } }),
  ).rejects.toThrow('Servidor da evidência não corresponde ao selecionado; dados preservados.');
  setServerAccessBlocked(true);
  await expect(ApiClient.get('/execucoes')).rejects.toThrow(
    'Servidor indisponível ou em alteração. Aguarde.',
  );
  expect(send).not.toHaveBeenCalled();
});
