import type { UnlockRecord } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import type { AuthorizationBridge, VaultBridge } from './selectedServerCalls';
import type { OfflineScope } from './session/offlineScope';

interface OpenTransaction {
  id: string;
  scope: string;
  writes: Map<string, string>;
}

const scopeName = ({ usuarioId, empresaId }: OfflineScope) => `${usuarioId}@${empresaId}`;

/**
 * The phone's side of vault and authorization, for tests and measures of what stands on it: in memory, but as strict
 * as a real one. Where disk, encryption or media matter, `standins/phone` has the whole phone.
 */
export class MemoryPhone implements VaultBridge, AuthorizationBridge {
  /** The names of the operations in the order in which they were called. */
  readonly calls: string[] = [];
  /** Runs before each operation: it may wait, or fail in the operation's place. */
  interfere: (operation: string) => unknown = () => undefined;
  /** Whose grants the phone holds, as `person@portal`. */
  readonly grants = new Set<string>();
  /** What was committed: `person@portal/key` to JSON text. */
  readonly entries = new Map<string, string>();
  private openScope: string | null = null;
  private transaction: OpenTransaction | null = null;

  async beginAuthorization() {
    await this.called('beginAuthorization');
    return { nonce: 'nonce', audience: 'tovalin-mobile-offline-v2', devicePublicKey: 'key' };
  }

  async proveAuthorization({ challenge }: { challenge: string }) {
    await this.called('proveAuthorization');
    return { challengeId: challenge, signature: 'signature' };
  }

  /** Grants of the test's server are the names of their scopes. */
  async updateAuthorization({ grant }: { grant: string }) {
    await this.called('updateAuthorization');
    this.grants.add(grant);
  }

  async revokeLocalAuthorization(scope: OfflineScope) {
    await this.called('revokeLocalAuthorization');
    this.grants.delete(scopeName(scope));
  }

  async revokeIdentity({ usuarioId }: { usuarioId: string }) {
    await this.called('revokeIdentity');
    for (const grant of this.grants) if (grant.startsWith(`${usuarioId}@`)) this.grants.delete(grant);
  }

  async unlock(scope: OfflineScope): Promise<UnlockRecord> {
    await this.called('unlock');
    const grant = scopeName(scope);
    if (!this.grants.has(grant)) throw new CodedError('OFFLINE_AUTHORIZATION_UNAVAILABLE');
    this.openScope = grant;
    this.transaction = null;
    return { ...scope, permissions: [], grant, expiresAt: Number.MAX_SAFE_INTEGER };
  }

  async close() {
    this.calls.push('close');
    this.lock();
  }

  /** What a phone may do by itself at any time. */
  lock() {
    this.openScope = null;
    this.transaction = null;
  }

  async beginTransaction(scope: OfflineScope) {
    await this.called('beginTransaction');
    if (this.openScope !== scopeName(scope)) throw new CodedError('OFFLINE_SCOPE_LOCKED');
    if (this.transaction) throw new CodedError('OFFLINE_TRANSACTION_BUSY');
    this.transaction = { id: `transaction ${this.calls.length}`, scope: this.openScope, writes: new Map() };
    return { transactionId: this.transaction.id };
  }

  async getEntry({ transactionId, key }: { transactionId: string; key: string }) {
    await this.called('getEntry');
    const { scope, writes } = this.current(transactionId);
    return { json: writes.get(key) ?? this.entries.get(`${scope}/${key}`) ?? null };
  }

  async putEntry({ transactionId, key, json }: { transactionId: string; key: string; json: string }) {
    await this.called('putEntry');
    this.current(transactionId).writes.set(key, json);
  }

  async commitTransaction({ transactionId }: { transactionId: string }) {
    await this.called('commitTransaction');
    const { scope, writes } = this.current(transactionId);
    for (const [key, json] of writes) this.entries.set(`${scope}/${key}`, json);
    this.transaction = null;
  }

  async rollbackTransaction({ transactionId }: { transactionId: string }) {
    await this.called('rollbackTransaction');
    if (this.transaction?.id === transactionId) this.transaction = null;
  }

  private async called(operation: string) {
    this.calls.push(operation);
    await this.interfere(operation);
  }

  private current(transactionId: string): OpenTransaction {
    if (this.transaction?.id !== transactionId) throw new CodedError('OFFLINE_TRANSACTION_CLOSED');
    return this.transaction;
  }
}
