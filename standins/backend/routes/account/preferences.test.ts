/*
 * Saves, reads and deletes one setting through the HTTP routes, with a second Portal and a
 * colleague as controls that must see nothing of it.
 */
import { expect, it } from 'vitest';
import { BUILDINGS, SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

it('a setting that a user saves applies only to this user, and only in the current Portal', async () => {
  const { call, signIn } = await startTestServer();
  const here = await signIn('fernanda@sabia.example', SUPERMARKETS);
  const elsewhere = await signIn('fernanda@sabia.example', BUILDINGS);
  const colleague = await signIn('thiago@sabia.example');
  // The names contain a slash, a colon and a space; encoded as `alvos%2Fgrid`, the first one fills
  // a single path parameter instead of two.
  const path =
    `/ui-preferences/${encodeURIComponent('alvos/grid')}/${encodeURIComponent('colunas: ordem')}` as const;
  const read = async (as: typeof here) => (await call(`GET ${path}`, { as })).data;

  expect(await read(here)).toBeNull();
  await call(`PUT ${path}`, { as: here, body: { valor: [] } });
  expect(await read(here)).toEqual({ valor: [] });
  expect([await read(elsewhere), await read(colleague)]).toEqual([null, null]);
  await call(`DELETE ${path}`, { as: here });
  expect(await read(here)).toBeNull();
});
