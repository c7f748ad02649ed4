/*
 * Tests through HTTP calls how permission profiles are saved, switched, and given to or taken from
 * users of a Portal. startAsAdministrator starts a server for each test, signs somebody in and
 * returns helpers that send requests as this person. Some tests also write permissions straight
 * into the stored profiles, to reach states that the routes would not readily produce. Steps build
 * on each other, so their order within a test matters.
 */
import { expect, it } from 'vitest';
import type { AccessProfile, ProfileUser } from '../../../../src/client/records/people/accessProfile';
import { getAccountByEmail, getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * Despite its name it signs in whoever is given, which the last test uses for people who aren't
 * administrators. The default is Beatriz.
 */
async function startAsAdministrator(email = 'beatriz@sabia.example') {
  const { backend, call, signIn } = await startTestServer();
  const as = await signIn(email, SUPERMARKETS);
  const { data } = backend;
  const portal = getPortalByName(data, SUPERMARKETS);
  const idOf = (address: string) => getAccountByEmail(data, address).id;
  const profile = async (name: string) => {
    const list = await call<AccessProfile[]>('GET /perfis?status=TODOS', { as });
    const found = list.data.find(({ nome }) => nome === name);
    if (!found) throw new Error(`There is no profile "${name}".`);
    return found;
  };
  // Sends all the people in one batch, which matters for tests that expect it to be refused as a
  // whole.
  const change = (step: 'vincular' | 'desvincular', profileId: string, ...people: string[]) =>
    call(`POST /perfis/${profileId}/usuarios/${step}-lote`, { as, body: { usuario_ids: people.map(idOf) } });
  return { call, signIn, as, data, portal, profile, change };
}

it('a profile grants its permissions only while it is active', async () => {
  const { call, signIn, as, profile, change } = await startAsAdministrator();
  const body = { nome: 'Equipe', descricao: '', permissoes: ['EQUIPES_VISUALIZAR'] };
  expect(await call('POST /perfis', { as, body })).toMatchObject({ status: 204 });
  // The name differs only in case and surrounding spaces, and must still count as taken.
  expect(await call('POST /perfis', { as, body: { ...body, nome: ' EQUIPE ' } })).toMatchObject({
    status: 422,
  });
  const { id } = await profile('Equipe');
  expect((await change('vincular', id, 'sonia@sabia.example')).data).toEqual({ alterados: 1 });
  // Sonia already holds the profile, so the repeated request succeeds but changes 0 users.
  expect((await change('vincular', id, 'sonia@sabia.example')).data).toEqual({ alterados: 0 });

  const reader = await signIn('sonia@sabia.example');
  // Uses the same session before and after the switch. Going from 200 to 403 without a new sign-in
  // shows that permissions are worked out for each request.
  const look = async () => (await call('GET /equipes', { as: reader })).status;
  expect(await look()).toBe(200);
  const switchTo = (ativo: boolean) => call(`PATCH /perfis/${id}/status`, { as, body: { ativo } });
  await switchTo(false);
  // Switching off a profile that is already off must not be an error.
  expect((await switchTo(false)).status).toBeLessThan(300);
  expect(await look()).toBe(403);
  expect(await change('desvincular', id, 'sonia@sabia.example')).toMatchObject({ status: 409 });
  // The refused removal must have left the link in place, so Sonia is still listed as a holder.
  const linked = await call<ProfileUser[]>(`GET /perfis/${id}/usuarios?visao=VINCULADOS&page=1&limit=10`, {
    as,
  });
  expect(linked.data.map(({ email }) => email)).toEqual(['sonia@sabia.example']);
});

it('refuses to save a profile if a permission requires another one that the profile lacks', async () => {
  const { call, as, portal, profile } = await startAsAdministrator();
  const { id, permissoes } = await profile('Consulta');
  // Puts the permission directly into the stored profile, so that the last save with
  // PERFIS_GERENCIAR works on a profile that already has it.
  portal.perfis.get(id)?.permissoes.push('PERFIS_GERENCIAR');
  const save = (...codes: string[]) =>
    call(`PUT /perfis/${id}/permissoes`, { as, body: { permissoes: codes } });
  for (const code of ['*', 'EXECUCOES_ESCOPO_TODAS', 'USUARIOS_GERENCIAR']) {
    expect(await save(...permissoes, code)).toMatchObject({ status: 422, code: 'VALIDATION_ERROR' });
  }
  // Each of the three codes lacks something, and the answer has to name all of them at once, not
  // just the first.
  expect(await save('EQUIPES_CRIAR', 'EXECUCOES_RESPONDER', 'REVISOES_FINALIZAR')).toMatchObject({
    status: 422,
    code: 'INVALID_PERMISSION_DEPENDENCIES',
    details: [
      { permission: 'EQUIPES_CRIAR', missing: ['EQUIPES_VISUALIZAR'] },
      { permission: 'EXECUCOES_RESPONDER', missing: ['EXECUCOES_VISUALIZAR_PENDENTES_OU_EM_ANDAMENTO'] },
      { permission: 'REVISOES_FINALIZAR', missing: ['AO_MENOS_UM_STATUS_REVISOES'] },
    ],
  });
  expect((await save('PERFIS_GERENCIAR', 'PERFIS_EDITAR')).status).toBeLessThan(300);
  // the profiles of the sample data must be valid for this route, too
  for (const name of ['Equipe de campo', 'Supervisão', 'Planejamento']) {
    // Saves each profile with exactly the permissions it already has, so a failure would point to
    // the sample data.
    const own = await profile(name);
    const body = { permissoes: own.permissoes };
    expect((await call(`PUT /perfis/${own.id}/permissoes`, { as, body })).status).toBeLessThan(300);
  }
});

it('refuses to change the administrators’ profile, or to take it from the last administrator', async () => {
  const { call, as, profile, change, signIn, data } = await startAsAdministrator();
  const { id, permissoes } = await profile('Administrador');
  // The three requests are started together and awaited below. Dropping the first permission makes
  // the second one a real change.
  const protectedFrom = [
    call(`PUT /perfis/${id}`, { as, body: { nome: 'Chefia', descricao: '' } }),
    call(`PUT /perfis/${id}/permissoes`, { as, body: { permissoes: permissoes.slice(1) } }),
    call(`PATCH /perfis/${id}/status`, { as, body: { ativo: false } }),
  ];
  for (const response of await Promise.all(protectedFrom)) expect(response).toMatchObject({ status: 409 });

  // Beatriz is in the batch herself, so it is refused as a whole and Sonia isn't touched either.
  expect(await change('desvincular', id, 'sonia@sabia.example', 'beatriz@sabia.example')).toMatchObject({
    status: 403,
    code: 'SELF_PROFILE_ASSIGNMENT_DENIED',
  });
  // Beatriz can't take the profile from herself, so a platform owner has to ask. Otherwise the
  // check for the last administrator would never be reached. The owner signs in at the same
  // Portal, as profiles are looked up in the caller's Portal.
  const owner = await signIn('helena@tovalin.example', SUPERMARKETS);
  const usuario_ids = [getAccountByEmail(data, 'beatriz@sabia.example').id];
  // A function, so that the identical request can be sent twice: it fails while Beatriz is the
  // last administrator and succeeds once Sonia is one too.
  const removeLast = () =>
    call(`POST /perfis/${id}/usuarios/desvincular-lote`, { as: owner, body: { usuario_ids } });
  expect(await removeLast()).toMatchObject({ status: 409, code: 'LAST_PORTAL_ADMIN' });
  await change('vincular', id, 'sonia@sabia.example');
  expect((await removeLast()).data).toEqual({ alterados: 1 });
});

it.each([
  ['a user with the old permission to manage profiles', 'sonia@sabia.example', 'PERFIS_GERENCIAR', 403],
  ['a user with the permission to assign profiles', 'sonia@sabia.example', 'PERFIS_ATRIBUIR', 200],
  ['support staff with the permission to assign profiles', 'otavio@tovalin.example', 'PERFIS_ATRIBUIR', 403],
])('assigning a profile returns the status $3 if requested by %s', async (_case, email, code, status) => {
  const { portal, profile, change } = await startAsAdministrator(email);
  // Searches the stored data, since the helper for profiles needs a right that the next line only
  // now adds.
  const { id } = [...portal.perfis.values()].find(({ nome }) => nome === 'Consulta') ?? { id: '' };
  portal.perfis.get(id)?.permissoes.push('PERFIS_VISUALIZAR', code);
  // Shows that the added permissions have reached the signed-in user, so a 403 below comes from
  // the assignment and not from a missing right to read.
  expect(await profile('Consulta')).toMatchObject({ id });
  expect(await change('vincular', id, 'joao@sabia.example')).toMatchObject({ status });
});
