/*
 * Checks what platform staff can do with accounts across all Portals: find them, block them, give
 * them platform roles, renew their passwords and change their addresses. Each test starts a fresh
 * server with a platform owner signed in, and acts on sample users through small helpers. Many
 * steps depend on earlier ones, as sessions opened before a change are used afterwards to see
 * whether they still work. The refusals matter as much as the successes, because a wrong one could
 * lock out a Portal or its users.
 */
import { expect, it } from 'vitest';
import type {
  GlobalIdentity,
  GlobalIdentityDetail,
  GrantBlockers,
  TemporaryPassword,
} from '../../../../../src/client/records/people/globalIdentity';
import { getAccountByEmail, getPortalByName } from '../../../data/backendData';
import { SAMPLE_PASSWORD } from '../../../sample/people/roster';
import { BUILDINGS, SUPERMARKETS } from '../../../sample/portals';
import { startTestServer } from '../../../testing/testServer';

async function startAsOwner() {
  const server = await startTestServer();
  const as = await server.signIn('helena@tovalin.example', SUPERMARKETS);
  const { data } = server.backend;
  // Looks the account up by its present address on every call, so it fails for an old address once
  // that has been changed.
  const idOf = (email: string) => getAccountByEmail(data, email).id;
  const setBlocked = (email: string, body: object, caller = as) =>
    server.call(`PATCH /identidades-globais/${idOf(email)}/status-global`, { as: caller, body });
  // Sends the confirmation word and a reason, so a refusal in a test that uses this comes from the
  // account and not from the form.
  const block = (email: string) =>
    setBlocked(email, { ativo: false, motivo: 'Teste', confirmacao: 'BLOQUEAR' });
  const role = (method: 'PUT' | 'DELETE', email: string, name: string) =>
    server.call(`${method} /identidades-globais/${idOf(email)}/acessos-plataforma/${name}`, { as });
  return { ...server, as, data, idOf, setBlocked, block, role };
}

const fine = { status: 204 };

it('support staff can see the list of all accounts, but can’t give platform roles to users', async () => {
  const { call, signIn, idOf } = await startAsOwner();
  const support = await signIn('otavio@tovalin.example');
  // The search has a space in front and capital letters with an accent, yet it finds João, so
  // neither spaces nor case matter.
  const list = await call<GlobalIdentity[]>('GET /identidades-globais?search=%20JOÃO', { as: support });
  expect(list.data.map(({ email }) => email)).toEqual(['joao@sabia.example']);
  const id = idOf('joao@sabia.example');
  // Seeing the list doesn't include giving roles, reading a user's pending duties or listing the
  // Portals.
  for (const request of [
    `PUT /identidades-globais/${id}/acessos-plataforma/SUPORTE`,
    `GET /identidades-globais/${id}/responsabilidades-pendentes`,
    'GET /plataforma/portais',
  ] as const) {
    expect(await call(request, { as: support })).toMatchObject({ status: 403 });
  }
  // An administrator of a single Portal can't see accounts across the platform at all.
  const admin = await signIn('beatriz@sabia.example');
  expect(await call('GET /identidades-globais', { as: admin })).toMatchObject({ status: 403 });
});

it('a blocked account can be unblocked only after its user is no longer responsible for any target', async () => {
  const { call, signIn, idOf, as, data, setBlocked, block } = await startAsOwner();
  const session = await signIn('joao@sabia.example');
  // The confirmation must match in upper case, and a reason made only of spaces counts as missing.
  for (const body of [
    { motivo: 'Teste', confirmacao: 'bloquear' },
    { motivo: ' ', confirmacao: 'BLOQUEAR' },
  ]) {
    expect(await setBlocked('joao@sabia.example', { ativo: false, ...body })).toMatchObject({ status: 422 });
  }
  const blocked = await block('joao@sabia.example');
  expect(blocked.data).toMatchObject({ ativo: false });
  // At least one token is revoked because the user signed in above. That session is refused in the
  // next check.
  expect((blocked.data as { tokens_revogados: number }).tokens_revogados).toBeGreaterThan(0);
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 401 });
  const { data: detail } = await call<GlobalIdentityDetail>(
    `GET /identidades-globais/${idOf('joao@sabia.example')}`,
    { as },
  );
  expect(detail).toMatchObject({ bloqueio_motivo: 'Teste', bloqueado_por_email: 'helena@tovalin.example' });

  // Blocking was possible while the user still had targets, but unblocking isn't.
  expect(await setBlocked('joao@sabia.example', { ativo: true })).toMatchObject({ status: 409 });
  // Removes every responsible user from every target, which is the only change between the refused
  // and the accepted attempt.
  for (const target of getPortalByName(data, SUPERMARKETS).alvos.values()) target.responsaveis = [];
  expect(await setBlocked('joao@sabia.example', { ativo: true })).toMatchObject({ status: 200 });
  // A new sign-in works again and leads to the same account.
  expect((await signIn('joao@sabia.example')).user.id).toBe(idOf('joao@sabia.example'));
});

it('a platform owner can block neither their own account nor the last administrator of a Portal', async () => {
  const { block, role } = await startAsOwner();
  // An owner who blocked their own account or gave up their own role could shut themselves out, so
  // both are refused with 403.
  expect(await block('helena@tovalin.example')).toMatchObject({ status: 403 });
  expect(await role('DELETE', 'helena@tovalin.example', 'PROPRIETARIO')).toMatchObject({ status: 403 });
  // The owner has the power to block users, but not to leave a Portal without an administrator.
  // The code tells this apart from other conflicts.
  expect(await block('beatriz@sabia.example')).toMatchObject({ status: 409, code: 'LAST_PORTAL_ADMIN' });
});

it('a user who still belongs to a team can’t become an owner of the platform', async () => {
  const { call, signIn, role } = await startAsOwner();
  const refused = await role('PUT', 'joao@sabia.example', 'PROPRIETARIO');
  expect(refused).toMatchObject({ status: 409, code: 'GLOBAL_ROLE_OPERATIONAL_LINKS_EXIST' });
  const { total_bloqueadores, categorias } = refused.details as GrantBlockers;
  // The overall number must equal the sum over the categories, so that a client can show either
  // one.
  expect(categorias.reduce((sum, { total }) => sum + total, 0)).toBe(total_bloqueadores);
  expect(categorias[0]).toMatchObject({
    total: 1,
    itens: [{ rotulo: 'Capital', empresa_nome: SUPERMARKETS }],
  });
  // The same user can become support staff, so belonging to a team prevents only the role of
  // owner.
  expect(await role('PUT', 'joao@sabia.example', 'SUPORTE')).toMatchObject(fine);

  expect(await role('PUT', 'sonia@sabia.example', 'PROPRIETARIO')).toMatchObject(fine);
  // Giving a role twice succeeds both times, so a repeated request does no harm.
  expect(await role('PUT', 'sonia@sabia.example', 'PROPRIETARIO')).toMatchObject(fine);
  // As an owner, Sônia can enter a Portal besides her own. Both sessions are opened before the
  // role is taken away.
  const elsewhere = await signIn('sonia@sabia.example', BUILDINGS);
  const home = await signIn('sonia@sabia.example', SUPERMARKETS);
  await role('DELETE', 'sonia@sabia.example', 'PROPRIETARIO');
  // Without the role, the session in the other Portal ends, while the one in her own Portal goes
  // on with just her ordinary permission.
  expect(await call('GET /auth/me', { as: elsewhere })).toMatchObject({ status: 401 });
  expect((await call('GET /auth/me', { as: home })).data).toMatchObject({
    permissoes: ['LOCAIS_VISUALIZAR'],
  });
});

it('a platform owner can give a new temporary password only to other platform staff', async () => {
  const { call, as, idOf } = await startAsOwner();
  const body = { nome: 'Lia Torres', email: 'Lia@tovalin.example', acessos_plataforma: ['PROPRIETARIO'] };
  const { data: created } = await call<TemporaryPassword>('POST /identidades-globais', { as, body });
  // The second request uses an address that is already taken, so it is refused as invalid input.
  expect(await call('POST /identidades-globais', { as, body })).toMatchObject({ status: 422 });
  const reset = (email: string) =>
    call<TemporaryPassword>(`POST /identidades-globais/${idOf(email)}/redefinir-senha`, { as });
  const { data: renewed } = await reset(created.usuario.email);
  // The account was created with a capital letter in its address, but signing in with small
  // letters works.
  const login = (senha: string) =>
    call('POST /auth/login', { body: { email: 'lia@tovalin.example', senha } });
  // Renewing the password replaces the first one at once, even though it was never used.
  expect(await login(created.senha_temporaria)).toMatchObject({ status: 401 });
  expect(await login(renewed.senha_temporaria)).toMatchObject({ status: 200 });
  // Owners can't reset their own password this way, nor that of a user without a platform role.
  expect(await reset('helena@tovalin.example')).toMatchObject({ status: 403 });
  expect(await reset('joao@sabia.example')).toMatchObject({ status: 403 });
});

it('a user stays signed in when a platform owner changes the user’s e-mail address', async () => {
  const { call, signIn, as, idOf, data } = await startAsOwner();
  const session = await signIn('joao@sabia.example');
  const id = idOf('joao@sabia.example');
  // A valid request that each check below spoils in one place. The new address has a space and
  // capitals, which the server has to clean up.
  const sent = {
    email: ' Joao.Ferreira@sabia.example',
    motivo: 'Casamento',
    confirmacao: 'ALTERAR EMAIL',
    email_anterior: 'joao@sabia.example',
  };
  const change = (body: object) =>
    call(`PATCH /identidades-globais/${id}/email`, { as, body: { ...sent, ...body } });
  // Unlike the address, the confirmation isn't trimmed, so one space at its end is enough for a
  // refusal.
  expect(await change({ confirmacao: 'ALTERAR EMAIL ' })).toMatchObject({ status: 422 });
  expect(await change({ email: 'joao@sabia' })).toMatchObject({ status: 422 });
  // This address belongs to another account, which is a conflict and not a malformed value.
  expect(await change({ email: 'luana@sabia.example' })).toMatchObject({ status: 409 });
  expect((await change({})).data).toEqual({ id });
  // The request still names the old address as the previous one. That no longer matches after the
  // change, so an outdated form can't overwrite a newer address.
  expect(await change({ email: 'outro@sabia.example' })).toMatchObject({ status: 409 });
  expect(getAccountByEmail(data, 'joao.ferreira@sabia.example').id).toBe(id);
  // The session belongs to the account and not to its address, so it goes on working. Only a new
  // sign-in with the old address fails.
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 200 });
  const old = { email: 'joao@sabia.example', senha: SAMPLE_PASSWORD };
  expect(await call('POST /auth/login', { body: old })).toMatchObject({ status: 401 });
});
