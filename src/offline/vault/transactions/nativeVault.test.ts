/*
 * Runs the store against a phone kept in memory, whose entries and calls can be inspected and
 * whose operations can be delayed or made to fail. The vault of one user and Portal is open when a
 * test begins; after it is closed, transactions are refused until the next unlock. Failures are
 * checked twice: by the code of the rejection, and by what is left in the phone or what a later
 * transaction reads.
 */
import { randomBytes } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { beforeEach, expect, test } from 'vitest';
import { MemoryPhone } from '../../../../standins/phone/memory/memoryPhone';
import { NativeOfflineStore } from './nativeVault';
import type { VaultTransaction } from './vaultTransaction';

const ana = { usuarioId: 'ana', empresaId: 'sabia' };
/**
 * 35 characters repeated 40,000 times make 1,400,000, which is over the limit for an entry but
 * compresses to very little.
 */
const LONG_TEXT = 'Loja em ordem, mas sem iluminação. '.repeat(40_000);

let phone: MemoryPhone;
let store: NativeOfflineStore;

beforeEach(async () => {
  phone = new MemoryPhone();
  // The second Portal has a grant too, so a refusal for it can't come from a missing one.
  phone.grants.add('ana@sabia').add('ana@ipe');
  store = new NativeOfflineStore(phone);
  await store.unlockPreviouslyAuthorized(ana);
  // Forgets the unlock above, so that `calls` holds only what the test itself causes.
  phone.calls.length = 0;
});

test('reads entries that the same or an earlier transaction has written, and null for missing ones', async () => {
  await store.transaction(ana, async (vault) => {
    // Not awaited: the calls of a transaction take effect in the order they are made, so the read
    // below sees this write.
    void vault.put('answer', { texto: 'ção' });
    void vault.put('gone', null);
    expect(await vault.get('answer')).toEqual({ texto: 'ção' });
  });
  const read = (vault: VaultTransaction) =>
    Promise.all(['answer', 'gone', 'never'].map((key) => vault.get(key)));
  expect(await store.transaction({ usuarioId: ' ana ', empresaId: 'sabia' }, read)).toEqual([
    { texto: 'ção' },
    null,
    null,
  ]);
});

// Every case fails after `a` has been written. `undefined` has no JSON text at all. The random
// bytes become 1,333,336 characters of base64; gzip wins back little more than the overhead of
// base64, which storing the result as base64 adds again, so the entry stays over 1,000,000.
test.each<[string, string | RegExp, (vault: VaultTransaction) => Promise<unknown>]>([
  ['the body fails', 'full', async () => Promise.reject(new Error('full'))],
  ['a value has no JSON form', 'OFFLINE_VALUE_INVALID', (vault) => vault.put('b', undefined)],
  [
    'a write fails that was not awaited',
    'disk',
    async (vault) => {
      phone.beforeOperation = async (operation) => {
        // Lets the body end before the write fails, so the transaction must wait for its open
        // writes before it commits.
        await pause();
        if (operation === 'putEntry') throw new Error('disk');
      };
      void vault.put('b', 2);
    },
  ],
  [
    'the commit fails',
    'disk',
    async () => {
      phone.beforeOperation = (operation) => {
        if (operation === 'commitTransaction') throw new Error('disk');
      };
    },
  ],
  ['a stored text is damaged', /JSON/, (vault) => vault.get('damaged')],
  [
    'an entry is too long even when compressed',
    'START2_JSON_LIMIT',
    (vault) => vault.put('b', randomBytes(1_000_000).toString('base64')),
  ],
])('stores nothing of a failed transaction, and runs the next one: %s', async (_, message, fail) => {
  // Written past the store, as `put` would store only valid JSON.
  phone.entries.set('ana@sabia/damaged', '{');
  const failing = store.transaction(ana, async (vault) => {
    await vault.put('a', 1);
    return fail(vault);
  });
  await expect(failing).rejects.toThrow(message);
  // Removes the failure, so that the next transaction shows only what the failed one left behind.
  phone.beforeOperation = () => undefined;
  expect(await store.transaction(ana, (vault) => vault.get('a'))).toBeNull();
});

test('compresses only entries of more than 1,000,000 characters, and reads them back', async () => {
  // two characters less, for the quotes in JSON
  const fitting = LONG_TEXT.slice(0, 999_998);
  // Only the last long entry is remembered in decompressed form. After both writes that is `long
  // 1`, so `long 0` must really be decompressed.
  const long = [LONG_TEXT, `${LONG_TEXT}Voltar em maio.`];
  await store.transaction(ana, async (vault) => {
    void vault.put('fitting', fitting);
    long.forEach((text, index) => void vault.put(`long ${index}`, text));
  });
  // 999,998 characters and two quotes are exactly 1,000,000, which is still stored as plain JSON.
  expect(phone.entries.get('ana@sabia/fitting')).toBe(`"${fitting}"`);
  expect(phone.entries.get('ana@sabia/long 0')?.length).toBeLessThan(1_000_000);
  const read = (vault: VaultTransaction) => Promise.all(long.map((_, index) => vault.get(`long ${index}`)));
  expect(await store.transaction(ana, read)).toEqual(long);
});

test('later calls of a transaction wait until an earlier entry has been compressed', async () => {
  const read = await store.transaction(ana, async (vault) => {
    // Compression is asynchronous, and the two calls below are made before it ends. If they
    // overtook it, the read would miss the long text, or the long text would replace `short`.
    void vault.put('a', LONG_TEXT);
    const long = vault.get('a');
    void vault.put('a', 'short');
    return [await long, await vault.get('a')];
  });
  expect(read).toEqual([LONG_TEXT, 'short']);
  expect(await store.transaction(ana, (vault) => vault.get('a'))).toBe('short');
});

test('stores nothing if the phone closes the vault while an entry is being compressed', async () => {
  const writing = store.transaction(ana, async (vault) => {
    void vault.put('a', LONG_TEXT);
    // The entry is still being compressed, so its write reaches the phone only after the vault has
    // closed.
    phone.lockVault();
  });
  await expect(writing).rejects.toThrow('OFFLINE_TRANSACTION_CLOSED');
  expect(phone.entries.size).toBe(0);
});

test('refuses a transaction for another Portal than the one whose vault is open', async () => {
  const other = { ...ana, empresaId: 'ipe' };
  await expect(store.transaction(other, async () => {})).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  await expect(store.transaction({ ...ana, usuarioId: 'a'.repeat(129) }, async () => {})).rejects.toThrow(
    'Identidade ou Portal inválido para armazenamento offline',
  );
  // Both were refused by the store itself, before the phone was asked.
  expect(phone.calls).toEqual([]);
  expect(store.activeUnlock(other)).toBeNull();
});

test('closing the vault aborts all running and waiting transactions without storing anything', async () => {
  let late: VaultTransaction | undefined;
  const idle = store.transaction(ana, async (vault) => {
    late = vault;
    await vault.put('a', 1);
    // Closing can't wait for its turn behind the transactions, as this one waits for it.
    await store.close();
  });
  // Queued behind `idle`; when its turn comes, the vault is already closed.
  const waiting = store.transaction(ana, (vault) => vault.put('a', 2));
  // Requested before the vault was closed, so it must not open it again afterwards: the phone
  // never gets the call.
  const waitingUnlock = store.unlockPreviouslyAuthorized(ana);
  await expect(idle).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  await expect(waiting).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  await expect(waitingUnlock).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  expect(phone.calls).not.toContain('unlock');

  await store.unlockPreviouslyAuthorized(ana);
  // Unlike `idle`, this one uses the vault after closing it, and so fails at that call with
  // another code.
  const busy = store.transaction(ana, async (vault) => {
    await store.close();
    await vault.get('a');
  });
  await expect(busy).rejects.toThrow('OFFLINE_TRANSACTION_CLOSED');
  await expect(late?.get('a')).rejects.toThrow('OFFLINE_TRANSACTION_CLOSED');
  expect(phone.entries.size).toBe(0);
  expect(phone.calls).not.toContain('commitTransaction');
});

test.each<[string, (phone: MemoryPhone) => void]>([
  [
    'the app closed it during the unlock',
    () => {
      phone.beforeOperation = async (operation) => {
        // Not awaited, so the vault is closed while the unlock is still under way.
        if (operation === 'unlock') void store.close();
      };
    },
  ],
  [
    'the phone opened it for another Portal',
    () => {
      const unlock = phone.unlock.bind(phone);
      // The phone reports success, but for another Portal than the one asked for.
      phone.unlock = (scope) => unlock({ ...scope, empresaId: 'ipe' });
    },
  ],
])('the vault stays closed after a failed unlock: %s', async (_, interfere) => {
  interfere(phone);
  await expect(store.unlockPreviouslyAuthorized(ana)).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
  expect(store.activeUnlock(ana)).toBeNull();
  // Asks the phone for the Portal that it may have opened: the store must have closed the vault
  // there, not merely forgotten it.
  await expect(phone.beginTransaction({ ...ana, empresaId: 'ipe' })).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
});

test('no longer treats the vault as open after the phone has closed it', async () => {
  // Closes the vault on the phone's side, without `store.close()`. After the refused transaction,
  // the unlock made before the test must no longer be reported.
  phone.lockVault();
  await expect(store.transaction(ana, async () => {})).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  expect(store.activeUnlock(ana)).toBeNull();
});
