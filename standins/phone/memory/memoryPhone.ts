/*
 * Adds offline grants and a vault with transactions to the media in memory, all on one shared
 * disk. `updateAuthorization` stores a grant, `unlock` needs it to open a scope, and
 * `beginTransaction` needs the open scope. Writes wait in the transaction until
 * `commitTransaction` copies them to the disk. One scope at most is open, with one transaction at
 * most; both belong to this object, so a restarted phone begins locked.
 */
import type { NativeTransaction, UnlockRecord } from '../../../src/native/tovalinOffline';
import type { AuthorizationBridge, VaultBridge } from '../../../src/offline/vault/selectedServerCalls';
import type { OfflineScope } from '../../../src/offline/vault/transactions/offlineScope';
import { CodedError } from '../../../src/text/data/codedErrors';
import { type MemoryDisk, MemoryMedia, scopeNameOf } from './memoryMedia';

interface OpenTransaction {
  id: string;
  scope: string;
  /**
   * JSON text by key, without the scope; the scope is added when the writes are committed.
   */
  writes: Map<string, string>;
}

/**
 * Simulates the phone's vault, authorization and media in memory, with the checks of a real phone, for unit tests and
 * benchmarks. If disk or encryption matter, use the whole phone of `standins/phone`.
 */
export class MemoryPhone extends MemoryMedia implements VaultBridge, AuthorizationBridge {
  private openScope: string | null = null;
  private transaction: OpenTransaction | null = null;

  constructor(
    disk: MemoryDisk = { grants: new Set(), entries: new Map(), media: new Map(), captures: new Map() },
  ) {
    super(disk);
  }

  get grants() {
    return this.disk.grants;
  }

  get entries() {
    return this.disk.entries;
  }

  /**
   * Kills the app, whatever it is doing, and returns the phone after a restart. Pending calls to the old phone never
   * return, as for a page that is gone.
   */
  killAndReopen(): MemoryPhone {
    // Both phones share the disk, so the old one is stopped first: an operation still waiting in
    // `beforeOperation` then never starts its work.
    this.isAlive = false;
    const { captures } = this.disk;
    // Photos that no committed entry has named are lost at a restart. A Map allows deletion while
    // it is being iterated.
    for (const [name, { custodian }] of captures) if (!custodian) captures.delete(name);
    return new MemoryPhone(this.disk);
  }

  /**
   * Creates no grant yet; that happens only in `updateAuthorization`.
   */
  beginAuthorization(_scope: OfflineScope) {
    return this.runOperation('beginAuthorization', () => ({
      nonce: 'nonce',
      audience: 'tovalin-mobile-offline-v2',
      devicePublicKey: 'key',
    }));
  }

  proveAuthorization({ challenge }: { challenge: string }) {
    return this.runOperation('proveAuthorization', () => ({
      challengeId: challenge,
      signature: 'signature',
    }));
  }

  /** In tests, a grant is just the text `user@portal`. */
  updateAuthorization({ grant }: { grant: string }) {
    return this.runOperation('updateAuthorization', () => {
      this.grants.add(grant);
    });
  }

  /**
   * Entries and media stay on the disk, but `unlock` and the media calls fail until there is a new
   * grant.
   */
  revokeLocalAuthorization(scope: OfflineScope) {
    return this.runOperation('revokeLocalAuthorization', () => {
      this.grants.delete(scopeNameOf(scope));
    });
  }

  revokeIdentity({ usuarioId }: { usuarioId: string }) {
    return this.runOperation('revokeIdentity', () => {
      // The `@` ends the user's ID, so revoking user `1` leaves `12@3` alone.
      for (const grant of this.grants) if (grant.startsWith(`${usuarioId}@`)) this.grants.delete(grant);
    });
  }

  unlock(scope: OfflineScope): Promise<UnlockRecord> {
    return this.runOperation('unlock', () => {
      const grant = scopeNameOf(scope);
      if (!this.grants.has(grant)) throw new CodedError('OFFLINE_AUTHORIZATION_UNAVAILABLE');
      this.openScope = grant;
      // Opening a scope, even the same one again, drops a running transaction with its uncommitted
      // writes.
      this.transaction = null;
      return { ...scope, permissions: [], grant, expiresAt: Number.MAX_SAFE_INTEGER };
    });
  }

  /**
   * Bypasses `runOperation`, so the hooks can't delay it and it finishes even on a killed phone.
   */
  async close() {
    this.calls.push('close');
    this.lockVault();
  }

  /** A phone may also close its vault by itself. */
  lockVault() {
    this.openScope = null;
    // Uncommitted writes are lost, and later calls with the old ID fail with
    // `OFFLINE_TRANSACTION_CLOSED`.
    this.transaction = null;
  }

  beginTransaction(scope: OfflineScope) {
    return this.runOperation('beginTransaction', () => {
      if (this.openScope !== scopeNameOf(scope)) throw new CodedError('OFFLINE_SCOPE_LOCKED');
      // A second transaction fails at once instead of waiting for the first.
      if (this.transaction) throw new CodedError('OFFLINE_TRANSACTION_BUSY');
      // `calls` already contains this call: if it is the fourth, the ID is `transaction 4`. A
      // later call gets a higher number.
      const id = `transaction ${this.calls.length}`;
      this.transaction = { id, scope: this.openScope, writes: new Map() };
      return { transactionId: id };
    });
  }

  getEntry({ transactionId, key }: NativeTransaction & { key: string }) {
    return this.runOperation('getEntry', () => {
      const { scope, writes } = this.current(transactionId);
      // The transaction sees its own writes first, then what is committed. `json` is undefined if
      // neither has the key.
      return { json: writes.get(key) ?? this.entries.get(`${scope}/${key}`) };
    });
  }

  putEntry({ transactionId, key, json }: NativeTransaction & { key: string; json: string }) {
    return this.runOperation('putEntry', () => {
      this.current(transactionId).writes.set(key, json);
    });
  }

  commitTransaction({ transactionId }: NativeTransaction) {
    return this.runOperation('commitTransaction', () => {
      const { scope, writes } = this.current(transactionId);
      // Nothing is awaited in this loop, so no other call can see half of a commit.
      for (const [key, json] of writes) {
        this.entries.set(`${scope}/${key}`, json);
        for (const [name, capture] of this.disk.captures) {
          // The first scope to name a photo keeps it: if `7@3` has committed the name, a later
          // entry of `8@3` changes nothing.
          if (json.includes(name)) capture.custodian ??= scope;
        }
      }
      // Committing again fails as closed, even if only the result of the first commit was lost.
      this.transaction = null;
    });
  }

  rollbackTransaction({ transactionId }: NativeTransaction) {
    return this.runOperation('rollbackTransaction', () => {
      // An unknown or ended transaction is no error here, so callers can roll back after any
      // failure.
      if (this.transaction?.id === transactionId) this.transaction = null;
    });
  }

  private current(transactionId: unknown): OpenTransaction {
    if (!this.transaction || this.transaction.id !== transactionId)
      throw new CodedError('OFFLINE_TRANSACTION_CLOSED');
    return this.transaction;
  }
}
