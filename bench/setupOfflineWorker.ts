/** A worker with an in-memory phone and the stand-in server, to measure offline work. */
import { randomUUID } from 'node:crypto';
import type { DbFirstRequest } from '../src/form/records/uploadRecords';
import { IllustrationCache } from '../src/offline/illustrations/illustrationCache';
import { parseOfflineGrant } from '../src/offline/localFirst/binding';
import { createLocalFirstRunnerCoordinator } from '../src/offline/localFirst/runner/coordinator';
import { OfflineAuthorizationGuard } from '../src/offline/vault/authorization/guard';
import type { OfflineIdentity } from '../src/offline/vault/offlineAvailability';
import { NativeOfflineStore } from '../src/offline/vault/transactions/nativeVault';
import type { OfflineScope } from '../src/offline/vault/transactions/offlineScope';
import { MobileWorkPackageCoordinator } from '../src/offline/workPackage/coordinator';
import { getPortalByName } from '../standins/backend/data/backendData';
import { TestWorker } from '../standins/backend/field/testWorker';
import { SUPERMARKETS } from '../standins/backend/sample/portals';
import { startTestServer } from '../standins/backend/testing/testServer';
import { scopeNameOf } from '../standins/phone/memory/memoryMedia';
import { MemoryPhone } from '../standins/phone/memory/memoryPhone';

/**
 * Takes the place of services that the measured work has no need to reach. A call rejects at once,
 * so it can't quietly add a wait to a figure.
 */
const failIfCalled = () => Promise.reject(new Error('No figure needs this.'));

/**
 * A phone whose unlocked vault comes with the worker's grant. The grant has to arrive this way,
 * because the grant manager below rejects requests for a new one.
 */
class GrantedPhone extends MemoryPhone {
  constructor(private readonly grant: string) {
    super();
  }

  /**
   * The memory phone's result is spread first, so the grant and the permissions parsed from it
   * replace whatever it holds under these two names.
   */
  override async unlock(scope: OfflineScope) {
    const permissions = parseOfflineGrant(this.grant).permissions as string[];
    return { ...(await super.unlock(scope)), grant: this.grant, permissions };
  }
}

/**
 * Starts a server, lets the worker get one execution ready, keeps that as a sample and then
 * empties the Portal's executions. The caller decides with `assignExecutions` how many the next
 * download finds, and must call `close` at the end.
 */
export async function setupOfflineWorker(form = 'Anotação de visita') {
  // The server hands over its cleanup through `atEnd`. One function is kept, so a second
  // registration would replace the first, and the return statement reads the variable once: a
  // registration after that would not reach the caller.
  let close = async () => {};
  const atEnd = (end: typeof close) => {
    close = end;
  };
  const server = await startTestServer({ atEnd });
  const worker = await TestWorker.start('joao@sabia.example', server);
  const { id: usuarioId, empresa_id: empresaId } = worker.session.user;
  const identity = { serverId: 'tovalin-test', usuarioId, empresaId, canOperateExecutions: true };
  const phone = new GrantedPhone(worker.grant);
  phone.grants.add(scopeNameOf(identity));
  const { execucoes } = getPortalByName(server.backend.data, SUPERMARKETS);
  const { item } = await worker.ready(form);
  // Has to be read before the map is cleared. The variable then keeps the sample alive for
  // `assignExecutions`, which throws if nothing was found here.
  const sample = execucoes.get(item.id);
  execucoes.clear();

  /** Gives the worker `amount` executions of the same form, and returns their ids. */
  function assignExecutions(amount: number): string[] {
    if (!sample) throw new Error('What was downloaded is on the server.');
    return Array.from({ length: amount }, () => {
      const id = randomUUID();
      // Copies two levels only: each execution has its own `record` and id, but deeper values,
      // such as the array of answers, are shared with the sample. Changing one of those in place
      // would change it in every copy.
      execucoes.set(id, { ...sample, record: { ...sample.record, id } });
      return id;
    });
  }
  return {
    worker,
    phone,
    identity,
    assignExecutions,
    close,
    ...createOfflineServices(phone, worker, identity),
  };
}

/**
 * Puts the runner and the package coordinator on one guard, so both reach the vault through the
 * same `vaultSession`. The runner is created first, as the coordinator takes its `preparation`.
 */
function createOfflineServices(phone: MemoryPhone, worker: TestWorker, identity: OfflineIdentity) {
  const context = { ...identity, key: 'signed in' };
  const guard = new OfflineAuthorizationGuard({
    store: new NativeOfflineStore(phone),
    grantManager: {
      requestOfflineGrant: failIfCalled,
      storeOfflineGrant: failIfCalled,
      revokeRefusedGrants: failIfCalled,
      // Resolves, unlike its three neighbours, so the guard may call it: there are no revocations
      // to apply.
      applyPendingRevocations: async () => {},
    },
    context: () => context,
    // The guard is told that there is no connection, while `deps` tells the runner and the
    // packages that there is one. Authorization thus rests on the grant from the phone, yet
    // answers can be sent and pages downloaded.
    online: () => false,
    isAppVisible: () => true,
    onUnlocked: () => {},
  });
  const vaultSession = (whose: OfflineIdentity) => guard.vaultSession(whose);
  const deps = { supported: () => true, connected: () => true, vaultSession, changed: () => {} };
  const runner = createLocalFirstRunnerCoordinator({
    ...deps,
    phone,
    illustrations: new IllustrationCache({ vaultSession, phone, download: failIfCalled }),
    probeRemovedExecutionStatus: failIfCalled,
    // Ignores the first argument and puts the reply's data one level deeper, so the runner finds
    // it at `data.data`.
    sendDbFirst: async (_, request) => {
      const { status, data } = await worker.send(request as DbFirstRequest);
      return { status, data: { data } };
    },
    uploads: { initSession: failIfCalled, getSession: failIfCalled, putChunk: failIfCalled },
  });
  const packages = new MobileWorkPackageCoordinator({
    ...deps,
    download: async ({ known, cursor }) => (await worker.page(known, cursor)).data,
    probeRemovedExecutionStatus: failIfCalled,
    executions: runner.preparation,
    removeFromLists: async () => {},
  });
  return { runner, packages };
}

export type OfflineWorkerSetup = Awaited<ReturnType<typeof setupOfflineWorker>>;
