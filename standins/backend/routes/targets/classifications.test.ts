/*
 * Covers the life of a classification from creation to deletion, the separation between Portals,
 * and the permission behind each changing request. Item categories are checked alongside in the
 * last two. The tests send requests as sample users, and reach into the server's data to work out
 * expected counts or to take a permission away.
 */
import { expect, it } from 'vitest';
import type { ClassificationRecord } from '../../../../src/client/records/target';
import { BUILDINGS, SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

it('refuses a second classification with the same name, and deactivates a deleted one instead of removing it', async () => {
  const { backend, call, signIn } = await startTestServer();
  const as = await signIn('beatriz@sabia.example');
  const list = async (query = '') =>
    (await call<ClassificationRecord[]>(`GET /alvos/classificacoes${query}`, { as })).data;
  const [first] = await list();
  if (!first) throw new Error('The sample has classifications.');
  // Works out the expected counts from the stored targets, so the test doesn't depend on how many
  // the sample has.
  const targets = [...(backend.data.portals.get(as.user.empresa_id)?.alvos.values() ?? [])];
  const carrying = targets.filter(({ classificacao_ids }) => classificacao_ids.includes(first.id));
  expect(first).toMatchObject({
    alvos_ativos: carrying.filter(({ ativo }) => ativo).length,
    alvos_vinculados: carrying.length,
  });

  const create = (body: object) => call<ClassificationRecord>('POST /alvos/classificacoes', { as, body });
  const fine = { nome: 'Quiosque', cor: '#112233', ativo: true };
  const { data: kiosk } = await create(fine);
  // Differs from the first name only in case and outer spaces, and still conflicts.
  expect(await create({ ...fine, nome: ' quiosque ' })).toMatchObject({ status: 409 });
  expect(await create({ ...fine, nome: 'Banca', cor: 'red' })).toMatchObject({
    status: 422,
    details: { fieldErrors: { cor: [expect.any(String)] } },
  });
  // Apart from the space at the end, this is the name the classification already has. It must not
  // conflict with itself, and the space must be gone from the result.
  const rename = { ...fine, nome: 'Quiosque ', cor: '#445566' };
  expect((await call(`PUT /alvos/classificacoes/${kiosk.id}`, { as, body: rename })).data).toMatchObject({
    nome: 'Quiosque',
    cor: '#445566',
  });

  // The second round finds the classification again, because the first only made it inactive, so
  // deleting it twice succeeds.
  for (let round = 0; round < 2; round++) {
    expect((await call(`DELETE /alvos/classificacoes/${kiosk.id}`, { as })).status).toBeLessThan(300);
  }
  expect((await list()).map(({ nome }) => nome)).toContain('Quiosque');
  expect((await list('?ativo=true')).map(({ nome }) => nome)).not.toContain('Quiosque');
});

it('a user can’t change the classifications or item categories of another Portal', async () => {
  const { call, signIn } = await startTestServer();
  const here = await signIn('fernanda@sabia.example', BUILDINGS);
  const elsewhere = await signIn('fernanda@sabia.example', SUPERMARKETS);
  for (const path of ['/alvos/classificacoes', '/itens/categorias'] as const) {
    // The same person is signed in to both Portals, so the id is real but belongs to the other
    // one. It must look unknown from here.
    const { data } = await call<{ id: string }[]>(`GET ${path}`, { as: elsewhere });
    const body = { nome: 'Tomada', cor: '#112233', ativo: true };
    expect(await call(`PUT ${path}/${data[0]?.id}`, { as: here, body })).toMatchObject({ status: 404 });
  }
});

it.each([
  ['POST /itens/categorias', 'FORMULARIOS_CRIAR'],
  ['PUT /itens/categorias/x', 'FORMULARIOS_EDITAR'],
  ['DELETE /itens/categorias/x', 'FORMULARIOS_EXCLUIR'],
  ['POST /alvos/classificacoes', 'TIPOS_LOCAIS_CRIAR'],
  ['PUT /alvos/classificacoes/x', 'TIPOS_LOCAIS_EDITAR'],
  ['DELETE /alvos/classificacoes/x', 'TIPOS_LOCAIS_EXCLUIR'],
] as const)('the request %s requires the permission %s', async (request, code) => {
  const { backend, call, signIn } = await startTestServer();
  const as = await signIn('thiago@sabia.example');
  // The empty body and the id `x` needn't lead to success. The first request only has to get past
  // the permission check, which shows that the later 403 comes from the missing permission.
  const body = request.startsWith('DELETE') ? undefined : {};
  expect((await call(request, { as, body })).status).not.toBe(403);
  // Takes the permission out of every profile of the Portal, whichever the user has. The session
  // stays the same, so the change must take effect without a new sign-in.
  for (const profile of backend.data.portals.get(as.user.empresa_id)?.perfis.values() ?? []) {
    profile.permissoes = profile.permissoes.filter((held) => held !== code);
  }
  expect(await call(request, { as, body })).toMatchObject({ status: 403 });
});
