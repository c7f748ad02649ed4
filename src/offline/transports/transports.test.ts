/*
 * Runs the transports against a stubbed `fetch`, so that the tests see the requests as the real
 * client builds them and choose the responses that it reads. The transport modules are imported
 * only after the browser and the server catalogue are prepared, and are shared by all tests.
 * Before each test, the stub and the reported connection go back to a successful state, and single
 * tests then override one or the other.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue } from '../../boot/selectedServer';
import { fakeShell } from '../../boot/testShell';
import { SessionStore } from '../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../client/testBrowser';
import { recordConnectivity } from '../vault/connectivity';

const send = vi.fn<(request: Request) => Promise<Response>>();
/**
 * `typeof import` gives only the type and loads nothing; the modules themselves arrive in
 * `beforeAll`. A normal import at the top would run before the server is known.
 */
let httpSend: typeof import('./executionTransports').httpSend;
let media: typeof import('./mediaTransports');
let packages: typeof import('./packageTransports');

beforeAll(async () => {
  stubBrowser();
  // the client reads the server's address when it is imported
  await loadServerCatalogue(fakeShell());
  SessionStore.set(sampleSession());
  ({ httpSend } = await import('./executionTransports'));
  media = await import('./mediaTransports');
  packages = await import('./packageTransports');
});

// The reset also clears the recorded calls, so `send.mock.calls[0]` is the first request of the
// current test. The default builds a new response for each call, because a response body can be
// read only once.
beforeEach(() => {
  vi.stubGlobal(
    'fetch',
    send.mockReset().mockImplementation(async () => Response.json({ data: 'response' })),
  );
  recordConnectivity(true);
});

test('without a connection, sends no finished execution, but still tries to prepare one for offline work', async () => {
  recordConnectivity(false);
  await expect(packages.sendDbFirst('e1', {}, 'grant', 'tovalin-prod')).rejects.toThrow(
    'NETWORK_UNAVAILABLE',
  );
  // Must stand before `preflight`, which does send a request.
  expect(send).not.toHaveBeenCalled();
  expect(await packages.preflight('e1', 'grant', 'tovalin-prod')).toBe('response');
  expect(Object.fromEntries(send.mock.calls[0]?.[0].headers ?? [])).toMatchObject({
    'x-tovalin-offline-grant': 'grant',
    'x-tovalin-mobile-server': 'tovalin-prod',
  });
});

test('uploads only the chunk itself if it is part of a larger buffer', async () => {
  // Each byte equals its index, so the expected 10, 11, 12 show which part was sent. `subarray(10,
  // 13)` excludes index 13 and still shares the buffer of 100 bytes.
  const file = Uint8Array.from({ length: 100 }, (_, index) => index);
  await media.mediaUploadTransport.putChunk(
    'e1',
    's1',
    10,
    'digest',
    file.subarray(10, 13),
    'grant',
    'tovalin-prod',
  );
  const [request] = send.mock.calls[0] ?? [];
  expect([...new Uint8Array((await request?.arrayBuffer()) ?? [])]).toEqual([10, 11, 12]);
  expect(request?.headers.get('content-type')).toBe('application/octet-stream');
});

// The second body has no `data` field: both rows expect the body back whole, not unwrapped.
test.each([
  ['POST', 'POST', { data: 1 }],
  ['PATCH', 'PUT', { respostas: [] }],
])('sends a queued %s request as %s, and returns the successful response', async (method, sent, body) => {
  send.mockResolvedValue(Response.json(body, { status: 202 }));
  const response = await httpSend({
    method,
    path: '/execucoes/e1/respostas',
    body: {},
    headers: { 'x-a': 'b' },
  });
  expect(response).toEqual({ status: 202, data: body });
  expect(send.mock.calls[0]?.[0].method).toBe(sent);
});

/**
 * A function, as `media` is still undefined while the tests are being declared.
 */
const illustration = (serverId = 'tovalin-prod') =>
  media.downloadIllustration({ serverId, executionId: 'e1', snapshotDigest: 's' }, 'q1', 'r');

test('downloads a form’s image only from the selected server, and only up to 25 MB', async () => {
  send.mockResolvedValue(
    new Response(Uint8Array.of(1, 2), {
      headers: { 'content-type': 'Image/PNG; charset=x', 'x-tovalin-content-sha256': 'digest' },
    }),
  );
  // The type loses its parameter and its capitals: `Image/PNG; charset=x` becomes `image/png`. The
  // three headers that the response lacks become empty strings.
  expect(await illustration()).toEqual({
    bytes: Uint8Array.of(1, 2),
    mime: 'image/png',
    contract: '',
    snapshotDigest: '',
    referenceDigest: '',
    sha256: 'digest',
  });
  await expect(illustration('tovalin-dev')).rejects.toThrow('NETWORK_UNAVAILABLE');
  // One byte over the limit: 25 × 1024 × 1024 is 26,214,400, so the body has 26,214,401 bytes.
  send.mockResolvedValue(new Response(new Uint8Array(25 * 1024 * 1024 + 1)));
  await expect(illustration()).rejects.toThrow('exceeded');
});

// Each row gives the status, the body and the expected meaning. The three rows with 404 show that
// only the code for a missing execution counts as DENIED.
test.each([
  [200, { data: { execution: { status: 'CANCELADA' } } }, 'CANCELADA'],
  [200, { data: { execution: { status: 'PENDENTE' } } }, 'OTHER'],
  [409, { error: { code: 'LOCALFIRST_EXECUTION_REMOVED' } }, 'DELETED'],
  [409, { error: { code: 'LOCALFIRST_EXECUTION_CANCELLED' } }, 'CANCELADA'],
  [409, { error: { code: 'CONFLICT' } }, 'OTHER'],
  [404, { error: { code: 'EXECUTION_NOT_FOUND' } }, 'DENIED'],
  [403, { error: { code: 'FORBIDDEN' } }, 'TRANSIENT'],
  [404, { error: { code: 'NOT_FOUND' } }, 'TRANSIENT'],
  [404, '', 'TRANSIENT'],
  [503, { error: { code: 'UNAVAILABLE' } }, 'TRANSIENT'],
])('status %i %o explains why an execution left the worker’s list: %s', async (status, body, meaning) => {
  send.mockResolvedValue(Response.json(body, { status }));
  expect(await packages.probeRemovedExecutionStatus('e1', 'grant', 'tovalin-prod')).toBe(meaning);
  // The other server isn't the selected one, so the result is the same in every row and no request
  // is made. That matters here, as the single response of this test has already been read by the
  // call above.
  expect(await packages.probeRemovedExecutionStatus('e1', 'grant', 'tovalin-dev')).toBe('TRANSIENT');
});
