/*
 * Signs the same user in to two Portals and checks which sessions the user and an administrator
 * can list and end. Ended sessions are also checked by using them: their access or refresh token
 * must be refused.
 */
import { expect, it } from 'vitest';
import type { UserSessionItem } from '../../../../src/client/records/account';
import { getAccountByEmail } from '../../data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

it('users can see and end their own sessions in all Portals, but not those of other users', async () => {
  const { backend, call, signIn } = await startTestServer();
  const other = await signIn('fernanda@sabia.example', BUILDINGS);
  const here = await signIn('fernanda@sabia.example', SUPERMARKETS);
  const again = await signIn('fernanda@sabia.example', SUPERMARKETS);
  const list = async () =>
    (await call<UserSessionItem[]>('GET /auth/sessions?status=ATIVA', { as: here })).data;
  // The current session is expected first, although `again` is newer; then come `again` and the
  // older `other`, which belongs to another Portal.
  expect((await list()).map((row) => [row.id, row.is_current, row.portal_nome])).toEqual([
    [here.session_id, true, SUPERMARKETS],
    [again.session_id, false, SUPERMARKETS],
    [other.session_id, false, BUILDINGS],
  ]);

  const end = (id: string | undefined) => call(`DELETE /auth/sessions/${id}`, { as: here });
  expect((await end(other.session_id)).data).toEqual({ sessao_atual: false });
  // A session that has already ended is a conflict, unlike another user's session below, which
  // counts as not found.
  expect(await end(other.session_id)).toMatchObject({ status: 409 });
  // Ending a session must also stop its refresh token, or the client could get a new access token
  // with it.
  expect(await call('POST /auth/refresh', { body: { refresh_token: other.refresh_token } })).toMatchObject({
    status: 401,
  });
  const stranger = [...backend.data.sessions.values()].find(({ usuario_id }) => usuario_id !== here.user.id);
  expect(await end(stranger?.id)).toMatchObject({ status: 404 });

  await call('POST /auth/sessions/encerrar-outras', { as: here });
  expect(await list()).toHaveLength(1);
  expect((await end(here.session_id)).data).toEqual({ sessao_atual: true });
  expect(await call('GET /auth/me', { as: here })).toMatchObject({ status: 401 });
});

it('administrators can see and end sessions only in their own Portal', async () => {
  const { backend, call, signIn } = await startTestServer();
  const inBuildings = await signIn('fernanda@sabia.example', BUILDINGS);
  const inShops = await signIn('fernanda@sabia.example', SUPERMARKETS);
  const admin = await signIn('beatriz@sabia.example');
  const search = async (query: string) =>
    (await call<UserSessionItem[]>(`GET /auth/portal/sessions?${query}`, { as: admin })).data;
  // The search ignores the leading space and the capitals. The session in the other Portal is
  // missing from the result although it's the same user's.
  expect((await search('busca=%20FERNANDA&status=')).map(({ id }) => id)).toEqual([inShops.session_id]);

  const endAllOf = (id: string) => call(`POST /auth/portal/sessions/usuarios/${id}/encerrar`, { as: admin });
  expect(await endAllOf(getAccountByEmail(backend.data, 'priscila@ipe.example').id)).toMatchObject({
    status: 404,
  });
  await endAllOf(inShops.user.id);
  expect(await search('busca=fernanda')).toEqual([]);
  // The ended session is kept with another status, and the search above without `status` leaves it
  // out.
  expect(await search('busca=fernanda&status=REVOGADA')).toHaveLength(1);
  expect(await call('GET /auth/me', { as: inBuildings })).toMatchObject({ status: 200 });
  expect(await call('GET /auth/portal/sessions', { as: inBuildings })).toMatchObject({ status: 200 });
  // A worker is signed in but lacks the right to this list, hence 403 and not the 401 of an ended
  // session.
  const worker = await signIn('joao@sabia.example');
  expect(await call('GET /auth/portal/sessions', { as: worker })).toMatchObject({ status: 403 });
});
