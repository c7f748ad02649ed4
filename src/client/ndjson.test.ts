/*
 * Checks how an upload reads its response, from the progress lines to the result or the error that
 * is reported. A mocked `fetch` plays the server, so requests pass through the real client code,
 * including the refresh of a token. Modules are loaded afresh for each test, after the browser and
 * `fetch` are replaced.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fakeShell } from '../boot/testShell';
import { unchecked } from '../text/data/schema';
import { errorText } from './errors';
import { sampleSession, stubBrowser } from './testBrowser';

const send = vi.fn<(request: Request) => Promise<Response>>();
let postNdjson: typeof import('./ndjson').postNdjson;

beforeEach(async () => {
  stubBrowser();
  vi.stubGlobal('fetch', send.mockReset());
  vi.resetModules();
  // These imports must follow the reset: the server and the session are then set in the same
  // module instances that `postNdjson` uses.
  await (await import('../boot/selectedServer')).loadServerCatalogue(fakeShell());
  (await import('./session/sessionStore')).SessionStore.set(sampleSession());
  ({ postNdjson } = await import('./ndjson'));
});

/** Sends the response in chunks of five bytes, which split lines and characters as on a real connection. */
function streamed(text: string, failure?: Error): Response {
  const bytes = new TextEncoder().encode(text);
  let start = 0;
  const body = new ReadableStream({
    pull(controller) {
      // A text of 12 bytes arrives as 5, 5 and 2; the next pull closes the stream or breaks it
      // with `failure`.
      if (start < bytes.length) controller.enqueue(bytes.slice(start, start + 5));
      else if (failure) controller.error(failure);
      else controller.close();
      start += 5;
    },
  });
  return new Response(body, { headers: { 'content-type': 'application/x-ndjson; charset=utf-8' } });
}

const file = new FormData();
const EXPIRED = { error: { code: 'ACCESS_TOKEN_INVALID' } };
/**
 * The second line break adds an empty line, which the reader has to skip.
 */
const PROGRESS = '{"type":"progress","data":{"current":1,"total":2}}\n\n';

test('reports the progress of an import, and returns its result even without a final line break', async () => {
  // `ç` and `ã` take two bytes each, so a chunk may end inside a character.
  send.mockResolvedValue(streamed(`${PROGRESS}{"type":"result","data":{"nome":"Ação ção"}}`));
  const onProgress = vi.fn();
  expect(await postNdjson('/alvos/importacao/confirmar', file, unchecked, onProgress)).toEqual({
    nome: 'Ação ção',
  });
  expect(onProgress.mock.calls).toEqual([[{ current: 1, total: 2 }]]);
});

// The first case breaks off after a progress line; the second isn't NDJSON, so the whole body is
// parsed as JSON, which fails.
test.each([
  ['the connection was lost', () => streamed(PROGRESS, new TypeError('network error'))],
  ['a proxy has sent an HTML page', () => new Response('<html>')],
])('reports that the server’s response is incomplete if %s', async (_, response) => {
  send.mockResolvedValue(response());
  await expect(postNdjson('/importar', file, unchecked)).rejects.toThrow('Resposta incompleta do servidor.');
});

// A cut-off line is ignored, and the missing result raises the error. `<b>{}` ends with a brace
// but isn't JSON, so it fails at once, although a valid result follows.
test.each([
  [PROGRESS, 'Resposta incompleta do servidor.'],
  [`${PROGRESS}{"type":"result","da`, 'Resposta incompleta do servidor.'],
  [`<b>{}\n{"type":"result","data":1}\n`, 'Resposta incompleta do servidor.'],
  [`{"type":"error","error":"Planilha vazia."}\n`, 'Planilha vazia.'],
])('for the response %j, reports the error “%s”', async (text, message) => {
  send.mockResolvedValue(streamed(text));
  await expect(postNdjson('/importar', file, unchecked)).rejects.toThrow(message);
});

// A message in the body takes precedence; without one, the text is derived from the failure
// itself.
test.each([
  ['{"error":{"code":"PAYLOAD_TOO_LARGE","message":"Arquivo grande demais."}}', 'Arquivo grande demais.'],
  ['<html>', 'O servidor não aceita um envio deste tamanho.'],
])('for status 413 with the body %s, reports the error “%s”', async (body, message) => {
  send.mockResolvedValue(new Response(body, { status: 413 }));
  expect(await postNdjson('/importar', file, unchecked).catch(errorText)).toContain(message);
});

test('uploads the same file again after it has refreshed an expired token', async () => {
  const renewed = sampleSession({ access_token: 'access-1', refresh_token: 'refresh-1' });
  // Builds a new response for each call, as a body can be read only once.
  send.mockImplementation(async ({ url, headers }) => {
    if (url.endsWith('/auth/refresh')) return Response.json(renewed);
    if (headers.get('authorization') !== 'Bearer access-1') return Response.json(EXPIRED, { status: 401 });
    return Response.json({ data: { criados: 2 } });
  });
  expect(await postNdjson('/importar', file, unchecked)).toEqual({ criados: 2 });
  // The refused upload, the refresh and the second upload.
  expect(send).toHaveBeenCalledTimes(3);
});
