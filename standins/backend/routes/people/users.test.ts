/*
 * Follows users through the API as an administrator of one Portal: creation, first password,
 * deactivation, return, and the filtered and paged lists. The shared helper starts a server, signs
 * in and gives the tests direct access to the data, so that they can turn email addresses into
 * ids. The first test is one long story whose steps depend on those before. The second covers
 * accounts whose password the administrator must not touch.
 */
import { expect, it } from 'vitest';
import type { PortalUser, UserLookup } from '../../../../src/client/records/people/user';
import { getAccountByEmail, getPortalByName } from '../../data/backendData';
import { SAMPLE_PASSWORD } from '../../sample/people/roster';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

const NEW_USER = {
  codigo_identificacao: 'N-1',
  nome: 'Nívea Prates',
  email: 'nivea@sabia.example',
  telefone: null,
  ativo: true,
};

async function startAsAdministrator(email = 'beatriz@sabia.example') {
  const server = await startTestServer();
  const as = await server.signIn(email, SUPERMARKETS);
  const { data } = server.backend;
  const idOf = (address: string) => getAccountByEmail(data, address).id;
  // The session and this Portal are chosen by the same name, so ids taken from the data fit what
  // the requests can see.
  return { ...server, as, data, idOf, portal: getPortalByName(data, SUPERMARKETS) };
}

it('a new user can set the first password only with the latest link from the administrator', async () => {
  const { call, as, idOf, signIn } = await startAsAdministrator();
  const lookup = async (email: string) =>
    (await call<UserLookup>(`GET /usuarios/lookup?email=${email}`, { as })).data.status;
  // The blank and the capital letter are deliberate: the lookup trims and lowercases the address
  // before searching.
  expect(await lookup('%20Nivea@sabia.example')).toBe('NOT_FOUND');
  expect(await call('POST /usuarios', { as, body: NEW_USER })).toMatchObject({ status: 204 });
  expect(await lookup('%20Nivea@sabia.example')).toBe('ALREADY_LINKED');
  expect(await call('POST /usuarios', { as, body: NEW_USER })).toMatchObject({ status: 409 });

  const id = idOf(NEW_USER.email);
  const newLink = async () =>
    (await call<{ link: string }>(`POST /usuarios/${id}/link-primeira-senha`, { as })).data.link;
  // The two requests run one after the other, so the second link is certain to be the newer one.
  // Issuing it makes the first useless, which the 422 below shows.
  const [first, latest] = [await newLink(), await newLink()];
  const define = (link: string) => {
    // The base address is there so that a relative link can be parsed too; just the token is taken
    // from the result.
    const token = new URL(link, 'https://tovalin.example').searchParams.get('token');
    // No session is passed: the token alone has to be enough, as the user can't sign in yet.
    return call('POST /auth/definir-senha', { body: { token, nova_senha: SAMPLE_PASSWORD } });
  };
  expect(await define(first)).toMatchObject({ status: 422 });
  expect((await define(latest)).status).toBeLessThan(300);
  const session = await signIn(NEW_USER.email);
  expect(session.user).toMatchObject({ permissoes: [], portal_admin: false });

  const setActive = (ativo: boolean) => call(`PATCH /usuarios/${id}/status`, { as, body: { ativo } });
  expect((await setActive(false)).status).toBeLessThan(300);
  // The session was opened before the deactivation, so this shows that existing sessions end too,
  // not just new sign-ins.
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 401 });
  expect(await lookup(NEW_USER.email)).toBe('INACTIVE_LINK');
  // An active link gave a conflict above, but an inactive one is revived by the same request. The
  // changed name is ignored, as the sign-in below shows.
  expect(await call('POST /usuarios', { as, body: { ...NEW_USER, nome: 'Outra' } })).toMatchObject({
    status: 204,
  });
  expect((await signIn(NEW_USER.email)).user.nome).toBe(NEW_USER.nome);
});

it.each([
  ['their own account', 'beatriz@sabia.example'],
  ['platform staff', 'otavio@tovalin.example'],
  ['a user whose main Portal is another one', 'roberto@ipe.example'],
])('a Portal’s administrator can’t set the password of %s', async (_case, email) => {
  const { call, as, idOf } = await startAsAdministrator();
  const body = { ...NEW_USER, email };
  // This gives Roberto a link to this Portal, so that the refusal below is due to his main Portal
  // and not to his being unknown here. The result isn't checked, since the address may already be
  // linked.
  await call('POST /usuarios', { as, body });
  const nova_senha = 'caju-manga-22';
  for (const response of [
    await call(`PATCH /usuarios/${idOf(email)}/senha`, { as, body: { nova_senha } }),
    await call(`POST /usuarios/${idOf(email)}/link-primeira-senha`, { as }),
  ]) {
    expect(response).toMatchObject({ status: 403, code: 'FORBIDDEN' });
  }
});

it('filters the list of users, whose pages together contain each user exactly once', async () => {
  const { call, as, idOf, portal } = await startAsAdministrator();
  const list = async (query: string) =>
    (await call<PortalUser[]>(`GET /usuarios/exportacao?${query}`, { as })).data.map(({ email }) => email);
  const team = [...portal.equipes.values()].find(({ nome }) => nome === 'Capital')?.id;
  // Blanks around the search text and differences in case don't matter.
  expect(await list('busca=%20JOÃO%20')).toEqual(['joao@sabia.example']);
  expect(await list('busca=joao%20b')).toEqual([]);
  expect(await list('status=INATIVO')).toEqual(['wagner@sabia.example']);
  expect(await list('bloqueio=BLOQUEADOS&status=ATIVO')).toEqual(['leandro@sabia.example']);
  // An unknown team id matches nobody; it is not dropped as if no team had been asked for.
  expect(await list('equipe_ids=unknown&estrutura=TODOS')).toEqual([]);
  // The two filters add up instead of narrowing each other: Sônia has no team, João is in Capital,
  // and Fábio fits neither.
  const both = await list(`estrutura=SEM_VINCULO&equipe_ids=${team}`);
  expect(both).toContain('sonia@sabia.example');
  expect(both).toContain('joao@sabia.example');
  expect(both).not.toContain('fabio@sabia.example');

  const page = async (number: number) =>
    (
      await call<PortalUser[]>(`GET /usuarios/grid?limit=25&sort=estrutura&direction=desc&page=${number}`, {
        as,
      })
    ).data;
  // The ninth page lies past the end and must come back empty rather than fail.
  const [first, second, past] = [await page(1), await page(2), await page(9)];
  expect(first).toHaveLength(25);
  expect(past).toEqual([]);
  // Many users can share a team, so sorting by it needs a steady order among equals. Otherwise
  // someone could appear on both pages or on neither.
  expect([...first, ...second].map(({ email }) => email)).toEqual(
    await list('sort=estrutura&direction=desc'),
  );
  // Roberto has an account, but without a link to this Portal he is treated as not found.
  expect(await call(`GET /usuarios/${idOf('roberto@ipe.example')}`, { as })).toMatchObject({ status: 404 });
});
