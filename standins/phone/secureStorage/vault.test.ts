/*
 * Checks that the vault separates users and Portals, deletes entries, and survives being closed in
 * the middle of an operation. Most cases start from a vault that is already unlocked with one
 * transaction open, and then misuse it or close it. Tests of stored data use the phone's
 * `transaction` helper instead, which unlocks, runs the body and commits.
 */
import { describe, expect, it } from 'vitest';
import { ana, createTestPhone } from './testPhone';

async function openVault() {
  const phone = createTestPhone()();
  await phone.enrol(ana);
  await phone.vault.unlock(ana);
  const { transactionId } = await phone.vault.beginTransaction(ana);
  return { ...phone, call: { ...ana, transactionId } };
}

describe('the vault', () => {
  it('the vault keeps each user’s data apart for each Portal, also after a restart', async () => {
    const start = createTestPhone();
    // The scopes differ from the first in the Portal, the user or both. One user id contains a
    // comma, since a separator within an id mustn't make two scopes look alike.
    const scopes = [
      ana,
      { ...ana, empresaId: 'ipe' },
      { ...ana, usuarioId: 'ana,sabia', empresaId: '' },
      { ...ana, usuarioId: 'bia' },
    ];
    const before = start();
    // All scopes write the same key before any is read, so if two shared an entry, the later
    // number would show up twice.
    for (const [index, scope] of scopes.entries()) {
      await before.enrol(scope);
      await before.transaction(scope, ({ put }) => put('answer', String(index)));
    }

    const after = start();
    const kept = [];
    for (const scope of scopes) kept.push(await after.transaction(scope, ({ get }) => get('answer')));
    expect(kept).toEqual(['0', '1', '2', '3']);
  });

  it('deletes an entry of the vault when the JSON value null is written to it', async () => {
    const { transaction, vault } = await openVault();
    await vault.close();
    await transaction(ana, ({ put }) => put('answer', '1'));
    const own = await transaction(ana, async ({ get, put }) => {
      // Read twice: within the transaction the answer comes from the waiting writes, and after the
      // commit from the disk.
      await put('answer', 'null');
      return get('answer');
    });
    expect([own, await transaction(ana, ({ get }) => get('answer'))]).toEqual([undefined, undefined]);
  });

  it('rolls back a transaction if the vault is closed during its commit', async () => {
    const { vault, call, transaction } = await openVault();
    await vault.putEntry({ ...call, key: 'answer', json: '1' });
    // Deliberately not awaited. The call runs up to its first wait, so it has already taken the
    // transaction when `close` aborts it.
    const commit = vault.commitTransaction(call);
    await vault.close();
    await expect(commit).rejects.toMatchObject({ code: 'OFFLINE_TRANSACTION_CLOSED' });
    expect(await transaction(ana, ({ get }) => get('answer'))).toBeUndefined();
  });

  it('the vault stays closed if a request to close it arrives while it is opening', async () => {
    const { vault } = await openVault();
    // As above, the unlocking has begun but can't have finished when `close` is called.
    const unlock = vault.unlock(ana);
    await vault.close();
    await expect(unlock).rejects.toMatchObject({ code: 'OFFLINE_SCOPE_LOCKED' });
    await expect(vault.beginTransaction(ana)).rejects.toMatchObject({ code: 'OFFLINE_SCOPE_LOCKED' });
  });

  type Vault = Awaited<ReturnType<typeof openVault>>;
  // Each case gets a new vault in which a transaction of `ana` is open.
  it.each<[string, (opened: Vault) => Promise<unknown>]>([
    ['OFFLINE_TRANSACTION_BUSY', ({ vault }) => vault.beginTransaction(ana)],
    ['OFFLINE_SCOPE_LOCKED', ({ vault }) => vault.beginTransaction({ ...ana, usuarioId: 'bia' })],
    [
      'OFFLINE_SCOPE_LOCKED',
      ({ vault, call }) => vault.getEntry({ ...call, usuarioId: 'bia', key: 'answer' }),
    ],
    [
      'OFFLINE_TRANSACTION_CLOSED',
      async ({ vault, call }) => {
        await vault.rollbackTransaction(call);
        // Rolling back a second time must not fail. The error has to come from the write that
        // follows.
        await vault.rollbackTransaction(call);
        return vault.putEntry({ ...call, key: 'answer', json: '1' });
      },
    ],
  ])('a vault call outside the open transaction fails with the error %s', async (code, misuse) => {
    await expect(misuse(await openVault())).rejects.toMatchObject({ code });
  });
});
