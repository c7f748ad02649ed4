/*
 * Runs `preventDuplicateCreation` against a server held in memory, whose `stored` array shows how
 * often the creation really ran. One test loses a response and saves again; the other has the
 * server refuse twice.
 */
import { AxiosError } from 'axios';
import { beforeEach, expect, test } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { preventDuplicateCreation } from './preventDuplicateCreation';

beforeEach(stubBrowser);

/** A server that stores every record, but whose responses are lost while `connection.lost` is true. */
function opened() {
  const stored: string[] = [];
  const connection = { lost: false };
  const create = preventDuplicateCreation(
    async (name: string) => {
      stored.push(name);
      // The name is already stored when this throws, so the caller sees a network error for a
      // creation that has succeeded.
      if (connection.lost) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
      return name;
    },
    async (name) => stored.find((other) => other === name),
  );
  async function lose(name: string) {
    connection.lost = true;
    await expect(create(name)).rejects.toThrow('confira na lista');
    connection.lost = false;
  }
  return { stored, create, lose };
}

test('creates no duplicate if the user saves again after the response to a creation was lost', async () => {
  const { stored, create, lose } = opened();
  await lose('Centro');
  await create('Matriz');
  await expect(create('Centro')).resolves.toBe('Centro');
  expect(stored).toEqual(['Centro', 'Matriz']);
  // The retry above was answered by the lookup, which also ended the protection for these values,
  // so this call creates a second 'Centro'.
  await create('Centro');
  expect(stored).toEqual(['Centro', 'Matriz', 'Centro']);
});

test('reports the server’s refusal to create a record, even if a colleague has created an equal one', async () => {
  const refusal = new Error('Nome em uso.');
  const create = preventDuplicateCreation<string, string>(
    async () => {
      throw refusal;
    },
    async (name) => name,
  );
  // The second round shows that a refusal isn't remembered: otherwise the lookup, which finds
  // every name, would resolve to 'Centro'.
  for (const _ of [1, 2]) await expect(create('Centro')).rejects.toBe(refusal);
});
