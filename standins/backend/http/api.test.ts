/*
 * Tests the access checks and the error format through requests to a running test server. The
 * first test edits the backend's data between identical requests, so its steps depend on their
 * order: each one builds on the changes before it. The second sends requests that fail before any
 * route's handler runs, and compares status and whole body.
 */
import { expect, it } from 'vitest';
import { getAccountByEmail, getPortalByName } from '../data/backendData';
import { SUPERMARKETS } from '../sample/portals';
import { startTestServer } from '../testing/testServer';

it('checks a request’s token, account, Portal and permission before it validates the body', async () => {
  const { backend, call, signIn } = await startTestServer();
  const session = await signIn('joao@sabia.example');
  const account = getAccountByEmail(backend.data, 'joao@sabia.example');
  const portal = getPortalByName(backend.data, SUPERMARKETS);
  const link = account.vinculos[0];
  if (!link) throw new Error('The sample links this person.');
  // the body is invalid, so a request that passes all access checks gets 400
  const send = (as?: typeof session) => call('POST /itens/categorias', { as, body: [] });

  expect(await send()).toMatchObject({ status: 401, code: 'ACCESS_TOKEN_INVALID' });
  expect(await send(session)).toMatchObject({ status: 403, code: 'FORBIDDEN' });
  // Takes effect without a new sign-in, as permissions are worked out again for each request.
  portal.perfis.get(link.perfil_ids[0] ?? '')?.permissoes.push('FORMULARIOS_GERENCIAR');
  expect(await send(session)).toMatchObject({ status: 400, code: 'INVALID_REQUEST' });
  // From here on, earlier faults stay in place, so each answer shows which check comes first. At
  // the end the link and the Portal are inactive and the body is invalid, yet the deleted account
  // decides the answer.
  link.ativo = false;
  expect(await send(session)).toMatchObject({ status: 403, code: 'PORTAL_ACCESS_DENIED' });
  portal.ativo = false;
  expect(await send(session)).toMatchObject({ status: 403, code: 'INVALID_PORTAL_CONTEXT' });
  backend.data.accounts.delete(account.id);
  expect(await send(session)).toMatchObject({ status: 404, code: 'USER_NOT_FOUND' });
});

it('every error response has a code and a message, even after a malformed request', async () => {
  const { url } = await startTestServer();
  const json = { 'content-type': 'application/json' };
  // The last body has 5,000,002 bytes, above the JSON limit of 4 × 1024 × 1024 = 4,194,304.
  const responses = await Promise.all([
    fetch(`${url}/nowhere`),
    fetch(`${url}/%zz`),
    fetch(`${url}/auth/login`, { method: 'POST', headers: json, body: '{"email":' }),
    fetch(`${url}/auth/login`, { method: 'POST', headers: json, body: `"${'x'.repeat(5_000_000)}"` }),
  ]);
  const failures = await Promise.all(
    responses.map(async (response) => [response.status, await response.json()]),
  );
  expect(failures).toEqual(
    [
      [404, 'NOT_FOUND'],
      [400, 'INVALID_REQUEST'],
      [400, 'INVALID_REQUEST'],
      [413, 'PAYLOAD_TOO_LARGE'],
    ].map(([status, code]) => {
      // One line that starts with a capital letter, accented ones included, and ends with a full
      // stop.
      const message = expect.stringMatching(/^[A-ZÀ-Ú].+\.$/);
      return [status, { error: { code, message }, code, message }];
    }),
  );
});
