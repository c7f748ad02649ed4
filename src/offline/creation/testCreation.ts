/** A worker's phone for tests, with a connection to the stand-in server that can fail. */
import type { RequestPattern } from '../../../standins/backend/testing/requestPattern';
import type { TestServer } from '../../../standins/backend/testing/testServer';
import { scopeNameOf } from '../../../standins/phone/memory/memoryMedia';
import { MemoryPhone } from '../../../standins/phone/memory/memoryPhone';
import { UnreliableConnection } from '../../../workday/phone/unreliableConnection';
import type { SessionRecord } from '../../client/records/account';
import type { TransactionBody } from '../vault/authorization/guard';
import { OfflineContextChangedError } from '../vault/authorization/offlineContext';
import { NativeOfflineStore } from '../vault/transactions/nativeVault';
import { createOfflineManualCreationCoordinator } from './coordinator';
import type { CreatedExecutionEvidence } from './creationDeps';
import { createRequestsForOfflineExecutions } from './creationRequests';

/** Evidence outside the vault: the execution that each photo belongs to. */
class TestEvidence implements CreatedExecutionEvidence {
  waiting = new Map<string, string>();
  refusal: string | null = null;

  /** Photos whose question the server's execution doesn't have. They are named like their questions. */
  unacceptedPhotos = new Set<string>();

  async moveToServerExecution(localId: string, executionId: string) {
    const own = [...this.waiting].filter(([, owner]) => owner === localId).map(([photo]) => photo);
    for (const photo of own) if (!this.unacceptedPhotos.has(photo)) this.waiting.set(photo, executionId);
    return own.filter((photo) => this.unacceptedPhotos.has(photo));
  }
  retry = async () => {};
  listWaitingExecutions = async () => new Set(this.waiting.values());
  findRefusalText = async () => this.refusal;
  withEvidenceLocked = <Result>(_executionId: string, work: () => Promise<Result>) => work();
  async discardEvidence(executionId: string) {
    for (const [photo, owner] of this.waiting) if (owner === executionId) this.waiting.delete(photo);
  }
}

export class TestPhone {
  /** Called before and after each request and vault operation. Can delay it, cut the connection or kill the app. */
  onStep: (name: string) => unknown = () => undefined;
  readonly requests: string[] = [];
  /** Requests that the server carries out, but answers without data. */
  emptyResponsesTo: RegExp | null = null;
  readonly evidence = new TestEvidence();
  /** Executions of which the work package has brought an empty copy. */
  readonly downloaded = new Set<string>();
  readonly identity;
  readonly line: UnreliableConnection;
  permissions = ['*'];
  isSignedIn = true;
  private memory = new MemoryPhone();

  constructor(
    server: TestServer,
    private readonly session: SessionRecord,
  ) {
    const { id: usuarioId, empresa_id: empresaId } = session.user;
    this.identity = { serverId: 'tovalin-test', usuarioId, empresaId, canOperateExecutions: true };
    this.memory.grants.add(scopeNameOf(this.identity));
    const passes = async (name: string) => {
      await this.onStep(name);
    };
    this.line = new UnreliableConnection(server, passes, {} as never);
  }

  /** Kills the app, and starts it again with what the phone has stored. */
  async open() {
    this.memory = this.memory.killAndReopen();
    this.memory.beforeOperation = (operation) => this.onStep(`before ${operation}`);
    this.memory.beforeResult = (operation) => this.onStep(`after ${operation}`);
    const vault = new NativeOfflineStore(this.memory);
    const { identity, line, evidence } = this;
    const transaction = async <Result>(_access: unknown, work: TransactionBody<Result>) => {
      const unlock = await vault.unlockPreviouslyAuthorized(identity);
      return vault.transaction(identity, (entries) =>
        work(entries, { ...unlock, permissions: this.permissions }),
      );
    };
    const vaultSession = {
      context: { ...identity, key: '' },
      transaction,
      isCurrent: () => true,
      assertCurrent() {},
    };
    const request = (method: string) => async (path: string, body?: unknown) => {
      this.requests.push(`${method} ${path.replace(/[\da-f-]{36}/g, '…')}`);
      const call = `${method} ${path}` as RequestPattern;
      const response = await line.request(call, { session: this.session }, body);
      return this.emptyResponsesTo?.test(call) ? { ...response, data: {} } : response;
    };
    const get = request('GET');
    const http = { get: (path: string) => get(path), post: request('POST'), put: request('PUT') };
    return createOfflineManualCreationCoordinator({
      vaultSession: () => {
        if (!this.isSignedIn) throw new OfflineContextChangedError();
        return vaultSession;
      },
      isOffline: () => !line.isConnected,
      server: createRequestsForOfflineExecutions(http as never),
      evidence,
      downloadTargets: async () => {},
      removeDownloadedCopy: async (_, executionId) => this.downloaded.delete(executionId),
      changed: () => this.onStep('changed'),
    });
  }
}
