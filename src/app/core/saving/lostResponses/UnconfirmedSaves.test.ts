/*
 * Checks what is left to save when the user goes back to the values that were read, after a save
 * that was lost, is pending or was refused. As the form then equals the loaded record, an edit
 * that `findUnsavedEdits` returns can only stem from what was sent. `mergeOnto` must undo just
 * that.
 */
import { AxiosError } from 'axios';
import { expect, test } from 'vitest';
import { UnconfirmedSaves } from './UnconfirmedSaves';

const read = { nome: 'Centro', ativo: true, perfis: ['LER'] };
const changed = { nome: 'Matriz', ativo: true, perfis: ['LER', 'CRIAR'] };
const byColleague = { ativo: false };

const lose = async () => {
  throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
};

test.each([
  ['has stored it', changed],
  ['has never received it', read],
])('if a save got no response, undoing the edit saves the old value (server %s)', async (_, held) => {
  const saves = new UnconfirmedSaves<typeof read>();
  await saves.sendSaveRequest(changed, lose).catch(() => {});
  // `ativo` is absent, as the sent value equals the one read.
  expect(saves.findUnsavedEdits(read, read)).toEqual({ nome: 'Centro', perfis: ['LER'] });
  expect(saves.mergeOnto({ ...held, ...byColleague }, read, read)).toEqual({ ...read, ...byColleague });

  // One answered save settles the lost one before it.
  await saves.sendSaveRequest(read, async () => {});
  expect(saves.findUnsavedEdits(read, read)).toEqual({});
});

test('saves the old value if the user undoes an edit while its save is pending', async () => {
  const saves = new UnconfirmedSaves<typeof read>();
  let respond = () => {};
  const silence = new Promise<void>((resolve) => {
    respond = resolve;
  });
  const saving = saves.sendSaveRequest({ nome: 'Matriz' }, () => silence);
  // Checked before `respond()`: the sent value counts as possibly stored while the response is
  // still to come.
  expect(saves.findUnsavedEdits(read, read)).toEqual({ nome: 'Centro' });
  respond();
  await saving;
  expect(saves.findUnsavedEdits(read, read)).toEqual({});
});

test('saves nothing if the user undoes an edit that the server has refused', async () => {
  const saves = new UnconfirmedSaves<typeof read>();
  // A plain `Error`, unlike the network error of `lose`, counts as a refusal.
  await saves.sendSaveRequest(changed, () => Promise.reject(new Error('Nome em uso.'))).catch(() => {});
  expect(saves.findUnsavedEdits(read, read)).toEqual({});
});

test('if a save got no response, undoing the edit keeps colleagues’ changes to other fields', async () => {
  const saves = new UnconfirmedSaves<typeof read>();
  await saves.sendSaveRequest({ nome: 'Matriz' }, lose).catch(() => {});
  // the form was opened again, from a newer list
  const newer = { ...read, ...byColleague };
  // Only `nome` was sent, so only it goes back, and the newer `perfis` stays.
  const now = { ...newer, nome: 'Matriz', perfis: ['LER', 'EDITAR'] };
  expect(saves.mergeOnto(now, newer, newer)).toEqual({ ...now, nome: 'Centro' });
});
