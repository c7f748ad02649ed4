/*
 * Runs the recovery store against an in-memory phone, a `NativeOfflineStore` on top of it and a
 * fake IndexedDB. The mocked transaction function passes the store's work to `vault`, so each test
 * decides when the vault is open. Every `visit()` is a new store object that shares only the
 * database and the vault with earlier ones, as after opening the form again.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { beforeEach, expect, test, vi } from 'vitest';
import { scopeNameOf } from '../../standins/phone/memory/memoryMedia';
import { MemoryPhone } from '../../standins/phone/memory/memoryPhone';
import { loadServerCatalogue } from '../boot/selectedServer';
import { fakeShell } from '../boot/testShell';
import { stubBrowser } from '../client/testBrowser';
import { getOrCreateRecoveryPrivateKey, openRecoveryStore } from './recoveryStore';
import type { TransactionBody, VaultAccess } from './vault/authorization/guard';
import { NativeOfflineStore } from './vault/transactions/nativeVault';
import type { OfflineScope } from './vault/transactions/offlineScope';

const worker = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia', canOperateExecutions: true };
const person = { environment: 'https://loja.example', tenant: 'sabia', user: 'ana' };
const DAY = 24 * 60 * 60_000;

let phone: MemoryPhone;
let vault: NativeOfflineStore;

vi.mock('./vault/authorizedVault', () => ({
  withAuthorizedOfflineTransaction(scope: OfflineScope, work: TransactionBody<unknown>, access: VaultAccess) {
    // Reading waits for the private key, so the store has to ask for it as `urgent`; any other
    // access fails the test here.
    if (access !== 'urgent') throw new Error('It waits behind other work.');
    return vault.transaction(scope, (entries) => work(entries, {} as never));
  },
}));

beforeEach(async () => {
  stubBrowser();
  // Each test needs an empty database: a public key left by an earlier test would let the first
  // write below succeed.
  vi.stubGlobal('indexedDB', new IDBFactory());
  await loadServerCatalogue(fakeShell());
  phone = new MemoryPhone();
  phone.grants.add(scopeNameOf(worker));
  vault = new NativeOfflineStore(phone);
  return () => void vi.useRealTimers();
});

/** Opens the store, as a form does whenever a user opens it. */
const visit = (identity: typeof worker | null = worker) => openRecoveryStore(identity, person);

test('keeps unsaved form input even while the vault is locked, and returns it only to its user', async () => {
  await expect(visit().write('audit', { text: 'Ana' })).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  await vault.unlockPreviouslyAuthorized(worker);
  // Puts the public key into the database, outside the vault, which is all that `write` needs
  // after `close`.
  await getOrCreateRecoveryPrivateKey(worker);
  await vault.close();

  expect(await visit().write('audit', { text: 'Ana' })).toBe(true);
  const second = visit();
  await expect(second.read('audit')).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  // The failed read has listed no records as known, so these writes replace only the second
  // visit's own record: `B` gives way to `Bia`, and `Ana` stays.
  await second.write('audit', { text: 'B' });
  await second.write('audit', { text: 'Bia' });
  for (const other of [
    { ...worker, usuarioId: 'bia' },
    { ...worker, empresaId: 'ipe' },
  ]) {
    phone.grants.add(scopeNameOf(other));
    await vault.unlockPreviouslyAuthorized(other);
    // User and Portal are both part of the record key, so the search doesn't reach Ana's records.
    expect(await visit(other).read('audit')).toEqual([]);
  }

  await vault.unlockPreviouslyAuthorized(worker);
  const third = visit();
  expect(await third.read('audit')).toEqual([{ text: 'Ana' }, { text: 'Bia' }]);
  // The read has made both records known, so this write deletes them and leaves a single one.
  await third.write('audit', { text: 'Ana e Bia' });
  expect(await visit().read('audit')).toEqual([{ text: 'Ana e Bia' }]);
  await third.forget('audit');
  expect(await visit().read('audit')).toEqual([]);
});

test('moves unsaved form input out of the vault if a former app version has stored it there', async () => {
  const owner = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia' };
  await vault.unlockPreviouslyAuthorized(worker);
  await vault.transaction(worker, async (entries) => {
    // The time must be recent, as the read that moves the entries then deletes whatever is older
    // than 60 days.
    await entries.put('runner:1:entries', { ...owner, writtenAt: { audit: Date.now() } });
    await entries.put('runner:1:entries:audit', { ...owner, entries: { text: 'Ana' } });
  });
  expect(await visit().read('audit')).toEqual([{ text: 'Ana' }]);
  expect([...phone.entries.values()].join()).not.toContain('Ana');
  expect(await visit().read('audit')).toEqual([{ text: 'Ana' }]);
});

test.each([
  ['on a phone with a vault', worker],
  ['on a phone without a vault', null],
])('keeps the unsaved input of each execution separately until it is too old: %s', async (_, identity) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await vault.unlockPreviouslyAuthorized(worker);
  await getOrCreateRecoveryPrivateKey(worker);
  const memory = visit(identity);
  await memory.write('audit', { text: 'Ana' });
  await memory.write('round', { text: 'Bia' });
  await memory.write('round', null);
  vi.setSystemTime(Date.now() + 50 * DAY);
  const next = visit(identity);
  expect([await next.read('audit'), await next.read('round')]).toEqual([[{ text: 'Ana' }], []]);

  // `audit` is now 100 days old and over the limit of 60, while at 50 days it was still returned.
  // The record of the public key has no `writtenAt`, so it doesn't expire, and the vault's store
  // can still encrypt the next write.
  vi.setSystemTime(Date.now() + 50 * DAY);
  await memory.write('visit', { text: 'Davi' });
  const last = visit(identity);
  expect([await last.read('audit'), await last.read('visit')]).toEqual([[], [{ text: 'Davi' }]]);
});
