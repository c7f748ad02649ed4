/*
 * Checks that what was entered in a form survives a locked vault and a failed write, stays with
 * its owner and expires. The tests run entryMemoryOf against a NativeOfflineStore on a
 * MemoryPhone, whose entries show what has really been stored. Only the authorisation in front of
 * the vault is replaced. Entries not yet stored are held in a map of the module that outlives a
 * single test, so the tests that delay a write also wait until it has succeeded.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue } from '../boot/selectedServer';
import { fakeShell } from '../boot/testShell';
import { stubBrowser } from '../client/testBrowser';
import { CodedError } from '../text/data/codedErrors';
import { entryMemoryOf } from './entryMemory';
import type { AuthorizedWork, VaultAccess } from './vault/authorization/guard';
import { VAULT_UNLOCKED_EVENT } from './vault/authorizedVault';
import { scopeName } from './vault/memoryMedia';
import { MemoryPhone } from './vault/memoryPhone';
import { NativeOfflineStore } from './vault/transactions/nativeVault';
import type { OfflineScope } from './vault/transactions/offlineScope';

const worker = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia', canOperateExecutions: true };
const person = { environment: 'https://loja.example', tenant: 'sabia', user: 'ana' };
const DAY = 24 * 60 * 60_000;

let phone: MemoryPhone;
let vault: NativeOfflineStore;

// Vitest moves this call above the imports. That works because the factory reads vault only when a
// transaction runs, after beforeEach has set it.
vi.mock('./vault/authorizedVault', () => ({
  VAULT_UNLOCKED_EVENT: 'unlocked',
  withAuthorizedOfflineTransaction(scope: OfflineScope, work: AuthorizedWork<unknown>, access: VaultAccess) {
    // Makes each test fail if the memory asks for any access but the urgent one.
    if (access !== 'urgent') throw new Error('It waits behind other work.');
    return vault.transaction(scope, (entries) => work(entries, {} as never));
  },
}));

// The vault starts locked, with a grant for worker only; tests that need it open unlock it
// themselves. Vitest calls the returned function after each test.
beforeEach(async () => {
  stubBrowser();
  await loadServerCatalogue(fakeShell());
  phone = new MemoryPhone();
  phone.grants.add(scopeName(worker));
  vault = new NativeOfflineStore(phone);
  return () => void vi.useRealTimers();
});

test('what a locked phone can’t store waits until it is opened, and no other person finds it', async () => {
  const memory = entryMemoryOf(worker, person);
  await memory.write('audit', { text: 'Ana' });
  expect(await memory.read('audit')).toEqual({ text: 'Ana' });
  expect(phone.entries.size).toBe(0);

  // Unlocking alone stores nothing: the event makes the memory repeat its write. That write isn't
  // awaited by anyone, hence the waitFor.
  await vault.unlockPreviouslyAuthorized(worker);
  window.dispatchEvent(new Event(VAULT_UNLOCKED_EVENT));
  await vi.waitFor(() => expect([...phone.entries.values()].join()).toContain('Ana'));
  const other = entryMemoryOf({ ...worker, usuarioId: 'bia' }, person);
  await expect(other.read('audit')).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
});

test('what the phone’s store has failed to take is stored a moment later', async () => {
  await vault.unlockPreviouslyAuthorized(worker);
  // Replaces itself before it throws, so only the first access fails and the repeated write gets
  // through.
  phone.interfere = () => {
    phone.interfere = () => undefined;
    throw new CodedError('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED');
  };
  // Must come before the write, so that its timer for the next attempt is a fake one. That attempt
  // is due after 1000 ms, within the 2000 advanced below.
  vi.useFakeTimers();
  await entryMemoryOf(worker, person).write('audit', { text: 'Ana' });
  expect(phone.entries.size).toBe(0);
  await vi.advanceTimersByTimeAsync(2000);
  expect([...phone.entries.values()].join()).toContain('Ana');
});

// Without an identity the entries go to IndexedDB, which the first import of this file provides.
test.each([
  ['the vault', worker],
  ['the browser’s storage, where a phone has no vault', null],
])('%s keeps what was entered for each execution, and not for ever', async (_, identity) => {
  // Only the date is faked, as the database needs real timers to finish its work.
  vi.useFakeTimers({ toFake: ['Date'] });
  await vault.unlockPreviouslyAuthorized(worker);
  const memory = entryMemoryOf(identity, person);
  await memory.write('audit', { text: 'Ana' });
  await memory.write('round', { text: 'Bia' });
  await memory.write('round', null);
  expect([await memory.read('audit'), await memory.read('round')]).toEqual([{ text: 'Ana' }, null]);

  // Entries are kept for 60 days, so after 100 the first one is too old. Writing clears old
  // entries, reading doesn't, so another execution has to be written before the check.
  vi.setSystemTime(Date.now() + 100 * DAY);
  await memory.write('visit', { text: 'Davi' });
  expect([await memory.read('audit'), await memory.read('visit')]).toEqual([null, { text: 'Davi' }]);
});
