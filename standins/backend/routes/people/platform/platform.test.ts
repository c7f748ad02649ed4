/*
 * Runs the platform routes for Portals, storage and support staff against a test server, signed in
 * as a platform owner. Each test starts its own server through startAsOwner and then works through
 * the HTTP calls in order, so later steps depend on what earlier ones saved. The stored data is
 * read directly just to find ids and profiles that the requests need. Several tests keep a second
 * session open to show that losing access ends it.
 */
import { expect, it } from 'vitest';
import type {
  PlatformPortal,
  StorageUsage,
  SupportUser,
} from '../../../../../src/client/records/people/platform';
import { getAccountByEmail, getPortalByName } from '../../../data/backendData';
import { SAMPLE_PASSWORD } from '../../../sample/people/roster';
import { BUILDINGS, SUPERMARKETS } from '../../../sample/portals';
import { startTestServer } from '../../../testing/testServer';

/**
 * The CNPJ is written with punctuation on purpose: the first test expects it back as
 * 11222333000181.
 */
const PORTAL = { nome: 'Clínicas Umbu', nome_fantasia: null, cnpj: '11.222.333/0001-81' };
/**
 * What the routes for linking and unlinking answer on success, as their handlers return no data.
 */
const fine = { status: 204 };

/**
 * Signs the owner in at the supermarkets' Portal. idOf searches at the time of the call, so it
 * also finds accounts that a test has just created.
 */
async function startAsOwner() {
  const server = await startTestServer();
  const as = await server.signIn('helena@tovalin.example', SUPERMARKETS);
  const { data } = server.backend;
  return { ...server, as, data, idOf: (email: string) => getAccountByEmail(data, email).id };
}

it('a new Portal can’t be deleted any more after its first administrator was added', async () => {
  const { call, signIn, as, data, idOf } = await startAsOwner();
  expect(await call('POST /plataforma/portais', { as, body: { ...PORTAL, cnpj: '123' } })).toMatchObject({
    status: 422,
  });
  const { data: portal } = await call<PlatformPortal>('POST /plataforma/portais', { as, body: PORTAL });
  expect(portal).toMatchObject({ ativo: true, cnpj: '11222333000181', pode_excluir: true });
  // The same number without punctuation must still be recognised as taken, so the comparison can't
  // depend on how it was typed.
  const again = { ...PORTAL, cnpj: '11222333000181' };
  expect(await call('POST /plataforma/portais', { as, body: again })).toMatchObject({ status: 409 });

  // Nobody has been added to the new Portal yet, so the owner enters it to create its first
  // person.
  const inside = await signIn('helena@tovalin.example', PORTAL.nome);
  const person = {
    nome: 'Rui Bastos',
    email: 'rui@umbu.example',
    codigo_identificacao: '1',
    telefone: null,
    ativo: true,
  };
  await call('POST /usuarios', { as: inside, body: person });
  // Takes the first profile of the new Portal. The expectation of portal_admin below holds only if
  // this is the administrators' profile.
  const [profile] = [...getPortalByName(data, PORTAL.nome).perfis.values()];
  await call(`POST /perfis/${profile?.id}/usuarios/vincular-lote`, {
    as: inside,
    body: { usuario_ids: [idOf(person.email)] },
  });
  const { data: link } = await call<{ link: string }>(
    `POST /usuarios/${idOf(person.email)}/link-primeira-senha`,
    { as: inside },
  );
  // Splits before decoding, so an equals sign inside the token, which is still encoded as %3D at
  // that point, doesn't cut it short.
  const token = decodeURIComponent(link.link.split('=')[1] ?? '');
  await call('POST /auth/definir-senha', { body: { token, nova_senha: SAMPLE_PASSWORD } });
  const first = await signIn(person.email);
  expect(first.user).toMatchObject({ portal_admin: true, perfil: 'ADMINISTRADOR' });

  // The Portal was reported with pode_excluir true at its creation; now that it has an
  // administrator, the same owner gets a conflict.
  expect(await call(`DELETE /plataforma/portais/${portal.id}`, { as })).toMatchObject({ status: 409 });
  const body = { ...portal, ativo: false };
  expect(await call(`PUT /plataforma/portais/${portal.id}`, { as, body })).toMatchObject({ status: 200 });
  // Rui's session was valid until the Portal was switched off, so the 401 shows that deactivation
  // shuts out people who are already signed in.
  expect(await call('GET /auth/me', { as: first })).toMatchObject({ status: 401 });
});

it('refuses to deactivate the last active Portal, as nobody could sign in any more', async () => {
  const { call, as, data } = await startAsOwner();
  // The PUT route reads the names and the settings from one body, so the request has to send them
  // all even though just ativo matters here.
  const switchOff = (name: string) => {
    const { id, ...portal } = getPortalByName(data, name);
    return call(`PUT /plataforma/portais/${id}`, {
      as,
      body: {
        nome: portal.nome,
        cnpj: portal.cnpj,
        ativo: false,
        alvo_anexo_tamanho_max_mb: 25,
        alvo_anexo_quantidade_max: 50,
      },
    });
  };
  // The order matters: the first Portal may go because another one is still active, and that makes
  // the second one the last.
  expect(await switchOff(BUILDINGS)).toMatchObject({ status: 200 });
  expect(await switchOff(SUPERMARKETS)).toMatchObject({ status: 409 });
});

it('the platform’s storage figures add up the files of all Portals', async () => {
  const { call, as } = await startAsOwner();
  const { totals, portals } = (await call<StorageUsage>('GET /plataforma/storage-usage', { as })).data;
  // Without this, the sums below would also hold if every figure were 0.
  expect(totals.media_bytes).toBeGreaterThan(0);
  expect(portals.reduce((sum, { total_bytes }) => sum + total_bytes, 0)).toBe(totals.total_bytes);
  expect(totals.media_bytes + totals.attachment_bytes).toBe(totals.total_bytes);
});

it('a platform owner can give and withdraw access to a Portal for support staff, but not for other users', async () => {
  const { call, signIn, as, data, idOf } = await startAsOwner();
  const body = { nome: 'Lia Torres', email: 'lia@tovalin.example', senha: SAMPLE_PASSWORD };
  expect(await call('POST /plataforma/suportes', { as, body })).toMatchObject({ status: 204 });
  // Repeats the request unchanged, so the e-mail is already in use.
  expect(await call('POST /plataforma/suportes', { as, body })).toMatchObject({ status: 422 });
  const id = idOf(body.email);
  const { id: empresa_id } = getPortalByName(data, BUILDINGS);
  const link = (person: string) =>
    call(`POST /plataforma/suportes/${person}/portais`, { as, body: { empresa_id } });
  const unlink = (person: string) =>
    call(`DELETE /plataforma/suportes/${person}/portais/${empresa_id}`, { as });
  expect(await link(id)).toMatchObject(fine);
  // Linking twice is no error: the route leaves an active link as it is.
  expect(await link(id)).toMatchObject(fine);
  expect(await link(idOf('joao@sabia.example'))).toMatchObject({ status: 422 });
  // The session has to exist before the link is withdrawn, as the test then checks that it has
  // ended.
  const session = await signIn(body.email);
  const { data: staff } = await call<SupportUser[]>('GET /plataforma/suportes', { as });
  expect(staff.find((user) => user.id === id)?.portais).toEqual([{ empresa_id, nome: BUILDINGS }]);

  expect(await unlink(id)).toMatchObject(fine);
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 401 });
  // This person's link doesn't have the origin SUPORTE, so it isn't for the platform to end.
  expect(await unlink(idOf('roberto@ipe.example'))).toMatchObject({ status: 422 });
});
