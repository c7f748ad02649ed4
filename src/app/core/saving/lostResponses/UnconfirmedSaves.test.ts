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
  ['arrived', changed],
  ['got lost itself', read],
])('a change is taken back, whether the save without a response has %s', async (_, held) => {
  const saves = new UnconfirmedSaves<typeof read>();
  await saves.sendSaveRequest(changed, lose).catch(() => {});
  expect(saves.findUnsavedEdits(read, read)).toEqual({ nome: 'Centro', perfis: ['LER'] });
  expect(saves.mergeOnto({ ...held, ...byColleague }, read, read)).toEqual({ ...read, ...byColleague });

  await saves.sendSaveRequest(read, async () => {});
  expect(saves.findUnsavedEdits(read, read)).toEqual({});
});

test('a change is taken back while its save is still under way', async () => {
  const saves = new UnconfirmedSaves<typeof read>();
  let respond = () => {};
  const silence = new Promise<void>((resolve) => {
    respond = resolve;
  });
  const saving = saves.sendSaveRequest({ nome: 'Matriz' }, () => silence);
  expect(saves.findUnsavedEdits(read, read)).toEqual({ nome: 'Centro' });
  respond();
  await saving;
  expect(saves.findUnsavedEdits(read, read)).toEqual({});
});

test('what the server has refused has changed nothing', async () => {
  const saves = new UnconfirmedSaves<typeof read>();
  await saves.sendSaveRequest(changed, () => Promise.reject(new Error('Nome em uso.'))).catch(() => {});
  expect(saves.findUnsavedEdits(read, read)).toEqual({});
});

test('what a colleague has changed since stays, where nothing was edited here', async () => {
  const saves = new UnconfirmedSaves<typeof read>();
  await saves.sendSaveRequest({ nome: 'Matriz' }, lose).catch(() => {});
  // the form was opened again, from a newer list
  const newer = { ...read, ...byColleague };
  const now = { ...newer, nome: 'Matriz', perfis: ['LER', 'EDITAR'] };
  expect(saves.mergeOnto(now, newer, newer)).toEqual({ ...now, nome: 'Centro' });
});
