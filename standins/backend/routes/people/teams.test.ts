/*
 * Runs the team routes through a test server, with requests sent by a signed-in administrator. A
 * shared helper signs in and returns small functions that create teams and link, move or unlink
 * people by email address. The tests then check status codes and read lists back to see what was
 * really stored. Within a test the steps build on one another, so their order matters.
 */
import { expect, it } from 'vitest';
import type { TeamCandidate, TeamMember, TeamRecord } from '../../../../src/client/records/people/team';
import { getAccountByEmail } from '../../data/backendData';
import { startTestServer } from '../../testing/testServer';

async function startAsAdministrator(email = 'beatriz@sabia.example') {
  const { backend, call, signIn } = await startTestServer();
  const as = await signIn(email);
  const idOf = (address: string) => getAccountByEmail(backend.data, address).id;
  // The list is fetched anew at every call, so the record shows the changes made so far. A missing
  // team throws, which the first test uses to prove that a deletion worked.
  const team = async (name: string) => {
    const { data } = await call<TeamRecord[]>('GET /equipes', { as });
    const found = data.find(({ nome }) => nome === name);
    if (!found) throw new Error(`There is no team "${name}".`);
    return found;
  };
  // The defaults describe an active top-level team; a test passes just the fields that matter to
  // it, and these override the defaults.
  const create = (nome: string, body: object) =>
    call('POST /equipes', { as, body: { nome, descricao: null, equipe_pai_id: null, ativo: true, ...body } });
  const link = (person: string, equipe_id: string) =>
    call(`POST /usuarios/${idOf(person)}/equipes`, { as, body: { equipe_id } });
  const move = (person: string, equipe_origem_id: string, equipe_destino_id: string) =>
    call(`POST /usuarios/${idOf(person)}/equipes/transferir`, {
      as,
      body: { equipe_origem_id, equipe_destino_id },
    });
  const unlink = (person: string, teamId: string) =>
    call(`DELETE /usuarios/${idOf(person)}/equipes/${teamId}`, { as });
  return { call, as, idOf, team, create, link, move, unlink };
}

const fine = { status: 204 };

it('refuses to create a top-level team without a member, or to move a team below itself', async () => {
  const { call, as, idOf, team, create } = await startAsAdministrator();
  expect(await create('Auditoria', {})).toMatchObject({ status: 422 });
  // João is accepted below although he already has a team, so having one is not what rules Wagner
  // out. Wagner is listed among the inactive users in the last test.
  expect(await create('Auditoria', { usuario_inicial_id: idOf('wagner@sabia.example') })).toMatchObject({
    status: 422,
  });
  expect(await create('Auditoria', { usuario_inicial_id: idOf('joao@sabia.example') })).toMatchObject({
    status: 204,
  });
  const root = await team('Auditoria');
  expect(root.usuarios_vinculados_count).toBe(1);
  // A team with a parent needs no first user, so this one starts out empty and can be deleted
  // later.
  await create('Campo', { equipe_pai_id: root.id });

  // PUT expects the full set of fields, so the record as read is sent back with the changes laid
  // over it. Surplus fields such as the member count are ignored by the route.
  const save = ({ id, ...node }: TeamRecord, changes: object) =>
    call(`PUT /equipes/${id}`, { as, body: { ...node, ...changes } });
  const below = await team('Campo');
  // Both ways of closing a loop are tried: the root below its own child, and the root directly
  // below itself.
  expect(await save(root, { equipe_pai_id: below.id })).toMatchObject({ status: 422 });
  expect(await save(root, { equipe_pai_id: root.id })).toMatchObject({ status: 422 });
  expect(await save(root, { ativo: false })).toMatchObject(fine);
  // The first refusal comes while Campo still hangs below the root. Campo, with no members and no
  // children, can go, and the second refusal is then due to the member alone.
  expect(await call(`DELETE /equipes/${root.id}`, { as })).toMatchObject({ status: 409 });
  expect(await call(`DELETE /equipes/${below.id}`, { as })).toMatchObject(fine);
  // the team still has its first member
  expect(await call(`DELETE /equipes/${root.id}`, { as })).toMatchObject({ status: 409 });
  expect((await team('Auditoria')).ativo).toBe(false);
  await expect(team('Campo')).rejects.toThrow();
});

it('a user is in one team at most, and can’t leave it while responsible for targets', async () => {
  const { call, as, team, link, move, unlink } = await startAsAdministrator();
  const [capital, south] = [await team('Capital'), await team('Regional Sul')];
  // João is already in Capital, so a second link is a conflict, whereas Sônia has no team yet.
  expect(await link('joao@sabia.example', south.id)).toMatchObject({ status: 409 });
  expect(await link('sonia@sabia.example', south.id)).toMatchObject(fine);

  // Being responsible for targets blocks leaving the structure but not changing teams, so the move
  // succeeds where the unlinking failed.
  expect(await unlink('joao@sabia.example', capital.id)).toMatchObject({ status: 409 });
  expect(await move('joao@sabia.example', capital.id, south.id)).toMatchObject(fine);
  // The same move can't be repeated, since João is no longer in the team of origin.
  expect(await move('joao@sabia.example', capital.id, south.id)).toMatchObject({ status: 409 });
  const members = (await call<TeamMember[]>(`GET /equipes/${south.id}/usuarios`, { as })).data;
  expect(members.find(({ email }) => email === 'joao@sabia.example')).toMatchObject({
    desvinculacao_bloqueada_por_alvos: true,
  });
  expect(await unlink('sonia@sabia.example', south.id)).toMatchObject(fine);
  expect(await unlink('sonia@sabia.example', south.id)).toMatchObject({
    status: 404,
    code: 'USER_TEAM_LINK_NOT_FOUND',
  });
});

it('users can’t move themselves to another team or leave their own', async () => {
  const { team, link, move, unlink } = await startAsAdministrator();
  const [capital, south] = [await team('Capital'), await team('Regional Sul')];
  await link('beatriz@sabia.example', capital.id);
  // The routes compare the ids before they look up the member or the teams, so the answer is 403
  // rather than 404 or 409.
  expect(await move('beatriz@sabia.example', capital.id, south.id)).toMatchObject({ status: 403 });
  expect(await unlink('beatriz@sabia.example', capital.id)).toMatchObject({ status: 403 });
});

it('the list of available members for a team contains only users without a team', async () => {
  const { call, as, team } = await startAsAdministrator();
  const { id } = await team('Capital');
  // The limit of 50 is meant to get the candidates in a single page, as the assertions look at the
  // whole result.
  const find = async (query: string) =>
    (await call<TeamCandidate[]>(`GET /equipes/${id}/usuarios-disponiveis?limit=50&${query}`, { as })).data;
  const available = await find('vinculo=DISPONIVEIS&situacao=TODOS');
  expect(available.map(({ email }) => email)).toContain('sonia@sabia.example');
  expect(available.every(({ vinculos_operacionais_total }) => vinculos_operacionais_total === 0)).toBe(true);
  expect((await find('situacao=BLOQUEADOS')).map(({ nome }) => nome)).toEqual(['Leandro Pires']);
  // Without the vinculo filter, people who have a team are listed too. The search word matches
  // Wagner's team here, not his name or email.
  expect(await find('busca=capital&situacao=INATIVOS')).toMatchObject([
    { nome: 'Wagner Dias', estrutura_atual_nome: 'Capital', superior_atual_label: 'Patrícia Nogueira' },
  ]);
});
