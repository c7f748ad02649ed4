/*
 * Checks that saving again after a lost answer makes no unwanted second record. Each test gets its
 * own in-memory server from `opened`, whose `lose` lets the server act but drops the answer, and
 * `create` then tries again. What `stored` holds at each point shows whether a record was found,
 * changed or made anew.
 */
import { AxiosError } from 'axios';
import { beforeEach, expect, test } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { makeOnce } from './makeOnce';

beforeEach(stubBrowser);

interface Shop {
  codigo: string;
  nome: string;
}

const centro = { codigo: 'N-2', nome: 'Centro' };
const matriz = { ...centro, nome: 'Matriz' };

/** A server that takes everything, and whose next answer may get lost. */
function opened({ canChange = false } = {}) {
  const stored: Shop[] = [];
  const line = { isLosing: false };
  async function answer(shop: Shop) {
    const isLost = line.isLosing;
    // Reset before the throw, so that one `lose` costs one answer and the next `create` gets
    // through.
    line.isLosing = false;
    if (isLost) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
    return shop;
  }
  const make = (shop: Shop) => {
    // A copy, as the change below writes into the stored record and would otherwise alter the
    // shared `centro`.
    stored.push({ ...shop });
    return answer(shop);
  };
  const create = makeOnce<Shop, Shop>(
    make,
    async (shop) => stored.find(({ codigo, nome }) => codigo === shop.codigo && nome === shop.nome),
    (made, shop) =>
      canChange && made.codigo === shop.codigo ? answer(Object.assign(made, shop)) : undefined,
  );
  async function lose(shop: Shop, form?: object) {
    line.isLosing = true;
    await expect(create(shop, form)).rejects.toThrow('Network Error');
  }
  return { stored, create, lose };
}

test('what was made without a word is found when the same is saved again, from whichever form, and only once', async () => {
  const { stored, create, lose } = opened();
  await lose(centro, { form: 1 });
  await create(centro, { form: 2 });
  expect(stored).toEqual([centro]);
  // The answer to the second save cleared the memory of the lost one, so this equal save makes
  // another record.
  await create(centro);
  expect(stored).toEqual([centro, centro]);
});

test('whoever has changed it first is led to the list, once; another form is another record', async () => {
  const { stored, create, lose } = opened();
  const form = {};
  await lose(centro, form);
  await expect(create(matriz, form)).rejects.toThrow('Confira');
  expect(stored).toEqual([centro]);
  await create(matriz, form);
  expect(stored).toEqual([centro, matriz]);

  await lose({ ...centro, nome: 'Norte' }, form);
  await create({ ...centro, nome: 'Sul' }, {});
  expect(stored).toHaveLength(4);
});

test('what is surely one’s own gets the changes, also when their answer gets lost; afterwards it is no longer touched', async () => {
  const { stored, create, lose } = opened({ canChange: true });
  const form = {};
  await lose(centro, form);
  await lose(matriz, form);
  // `centro` was sent before, but the stored record now reads `Matriz`: it is found by the second
  // attempt and changed back, so one record remains.
  await create(centro, form);
  expect(stored).toEqual([centro]);
  await create(matriz, {});
  expect(stored).toEqual([centro, matriz]);

  // with another code it may be the next one
  const norte = { codigo: 'N-3', nome: 'Norte' };
  await lose(norte, form);
  await expect(create({ ...norte, codigo: 'N-4' }, form)).rejects.toThrow('Confira');
  expect(stored.slice(2)).toEqual([norte]);
});
