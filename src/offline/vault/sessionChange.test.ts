/*
 * Signs a user in and out and checks what becomes of the vault, the grant and writes begun under
 * the old session. The session store, the guard and the revocations are real, while the phone is
 * kept in memory and the server can't be reached. Before each test the vault is opened and
 * `answer` is set to 1, the value that must survive.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryPhone } from '../../../standins/phone/memory/memoryPhone';
import { loadServerCatalogue } from '../../boot/selectedServer';
import { fakeShell } from '../../boot/testShell';
import { SessionStore } from '../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../client/testBrowser';
import { GrantRevocations } from './authorization/grantRevocations';
import { OfflineAuthorizationGuard } from './authorization/guard';
import { OfflineGrantManager } from './authorization/offlineGrantManager';
import { getOfflineContextOfCurrentUser } from './currentContext';
import { closeVaultOnSessionChange } from './sessionChange';
import { NativeOfflineStore } from './transactions/nativeVault';

const scope = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'portal' };
let phone: MemoryPhone;
let revocations: GrantRevocations;
let guard: OfflineAuthorizationGuard;

/** Ana is signed in, and her vault is open. */
beforeEach(async () => {
  stubBrowser();
  await loadServerCatalogue(fakeShell());
  SessionStore.set(sampleSession());
  phone = new MemoryPhone();
  phone.grants.add('ana@portal');
  revocations = new GrantRevocations(phone);
  guard = new OfflineAuthorizationGuard({
    store: new NativeOfflineStore(phone),
    grantManager: new OfflineGrantManager({
      phone,
      post: () => Promise.reject(new Error('offline')),
      revocations,
      currentContext: getOfflineContextOfCurrentUser,
    }),
    context: getOfflineContextOfCurrentUser,
    online: () => false,
    isAppVisible: () => true,
    onUnlocked: () => {},
  });
  closeVaultOnSessionChange({ serverId: scope.serverId, guard, revocations });
  await guard.vaultSession(scope).transaction('unlock', (vault) => vault.put('answer', 1));
});

/**
 * Asks the phone itself, so that the result doesn't depend on what the guard or the store
 * believes.
 */
const isOpen = () =>
  phone.beginTransaction(scope).then(
    () => true,
    () => false,
  );

test('signing out closes the vault, revokes the offline grant, and prevents writes of the old session', async () => {
  // Taken before signing out, so it belongs to the old session.
  const vaultSession = guard.vaultSession(scope);
  SessionStore.clear();
  // Nobody can await the work that the session listener starts, so the test gives it a turn to
  // finish.
  await pause();
  expect(await isOpen()).toBe(false);
  expect([...phone.grants]).toEqual([]);

  phone.grants.add('ana@portal');
  // The same user signs in again with equal data, and still the vault session from before must not
  // write.
  SessionStore.set(sampleSession());
  await expect(vaultSession.transaction('resume', (vault) => vault.put('answer', 2))).rejects.toThrow(
    'OFFLINE_CONTEXT_CHANGED',
  );
  // The value is still 1, so the refused write of 2 left no trace.
  expect(await guard.vaultSession(scope).transaction('resume', (vault) => vault.get('answer'))).toBe(1);
});

test('signing out closes the vault even if revoking the offline grant fails', async () => {
  // Throws inside the session listener, after the guard has been told of the change.
  vi.spyOn(revocations, 'add').mockImplementation(() => {
    throw new Error('storage is gone');
  });
  const uncaught = vi.fn();
  // Node.js reports what an event listener throws as an uncaught exception, so
  // `SessionStore.clear()` itself doesn't fail. Without this handler the error would count against
  // the test run.
  process.once('uncaughtException', uncaught);
  SessionStore.clear();
  await pause();
  expect(uncaught).toHaveBeenCalled();
  expect(await isOpen()).toBe(false);
});
