/*
 * Asks the phone's stores for unsent work as a user who lacks the permission for executions. The
 * session and the server catalogue are set up first.
 */
import { expect, test } from 'vitest';
import { loadServerCatalogue } from '../boot/selectedServer';
import { fakeShell } from '../boot/testShell';
import { SessionStore } from '../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../client/testBrowser';
import { loadOfflineStores, localFirstRunnerCoordinator } from './offlineStores';

test('reports no unsent executions for a user who may not see executions', async () => {
  stubBrowser();
  await loadServerCatalogue(fakeShell());
  await loadOfflineStores();
  const session = sampleSession();
  const { id: usuarioId, empresa_id: empresaId } = session.user;
  SessionStore.set({ ...session, user: { ...session.user, permissoes: ['LOCAIS_VISUALIZAR'] } });

  const identity = { serverId: 'tovalin-prod', usuarioId, empresaId, canOperateExecutions: true };
  // Can't be read earlier: the export has no value until `loadOfflineStores` has assigned it. The
  // identity still allows executions, so the zeros must come from the session's permissions.
  const { queue, reading } = localFirstRunnerCoordinator;
  expect(await queue.sync(identity)).toMatchObject({ total: 0, suspended: false });
  expect(await reading.pendingWorkCount(identity)).toBe(0);
});
