/**
 * The vault, which stores the pages' data for one user in one Portal. Only one user's vault is open at a time, with at
 * most one transaction. Its writes wait in memory until the commit stores them all at once.
 */
import type { NativeScope, NativeTransaction, VaultOperations } from '../../../src/native/tovalinOffline';
import { ShellFailure } from '../failure';
import type { Authorization } from './authorization';
import { claimOriginal, findCaptureNames } from './camera';
import { type DeviceStorage, isSameScope, type ScopeKey, scopeKeyOf } from './deviceStorage';
import { fromUtf8, toUtf8 } from './encoding';
import { type DeviceKeys, decrypt, encrypt } from './encryption';
import type { ScreenLock } from './screenLock';

interface OpenScope {
  scope: ScopeKey;
  key: CryptoKey;
}

/**
 * Has its own scope and key, so a commit that is running doesn't depend on what `open` holds by
 * then.
 */
interface Transaction extends OpenScope {
  /** A number, which the pages must return unchanged, not as text. */
  id: number;
  /** Null removes the entry. */
  writes: Map<string, string | null>;
}

/**
 * Used both as the key in the database and as the place for the encryption, so an entry copied to
 * another user or name can't be decrypted.
 */
const entryKeyOf = (scope: ScopeKey, key: string): [...ScopeKey, string] => [...scope, key];
const vaultClosedError = () =>
  new ShellFailure('OFFLINE_TRANSACTION_CLOSED', 'the vault was closed meanwhile');

export function createVault(
  authorization: Authorization,
  screenLock: ScreenLock,
  storage: DeviceStorage,
  keys: DeviceKeys,
): VaultOperations {
  let open: OpenScope | null = null;
  let transaction: Transaction | null = null;
  // Never reset, not even by `close`, so a page that still holds the id of an ended transaction
  // can't reach a later one.
  let begun = 0;
  /** Aborted by `close`, which doesn't wait for running operations. */
  let access = new AbortController();

  function current(call: NativeScope & NativeTransaction): Transaction {
    if (!transaction || transaction.id !== call.transactionId) {
      throw new ShellFailure('OFFLINE_TRANSACTION_CLOSED', 'this transaction is over');
    }
    if (!isSameScope(transaction.scope, scopeKeyOf(call))) {
      throw new ShellFailure('OFFLINE_SCOPE_LOCKED', 'the transaction belongs to another scope');
    }
    return transaction;
  }

  async function commit({ scope, key, writes }: Transaction, cancel: AbortSignal) {
    // Encrypts everything before the write begins, because an IndexedDB transaction doesn't stay
    // open while encryption is awaited.
    const changes = await Promise.all(
      Array.from(writes, async ([name, json]) => {
        const place = entryKeyOf(scope, name);
        return { place, sealed: json === null ? null : await encrypt(key, toUtf8(json), place) };
      }),
    );
    const captures = findCaptureNames(writes.values());
    await storage.write(
      ['entries', 'originals'],
      (writing) => {
        // The entries and the claims on originals share one transaction, so an entry can't be
        // stored without the claims on the captures that it names, or the reverse.
        const entries = writing.objectStore('entries');
        return Promise.all([
          ...changes.map(({ place, sealed }) =>
            sealed ? entries.put(sealed, place) : entries.delete(place),
          ),
          ...captures.map((name) => claimOriginal(writing, name, scope)),
        ]);
      },
      cancel,
    );
  }

  return {
    async unlock(call) {
      // Taken before the first wait. `close` replaces `access`, so reading it later would give the
      // new signal and miss that the vault was closed meanwhile.
      const { signal } = access;
      // Cleared at once, so if unlocking fails, the vault is closed, even if it was open before.
      open = null;
      transaction = null;
      const scope = scopeKeyOf(call);
      const record = await authorization.unlock(scope);
      const key = await keys.getEncryptionKey(scope);
      // Comes last, so the user isn't asked to unlock the screen when the authorization fails
      // anyway.
      await screenLock.ensureUnlocked();
      if (signal.aborted) throw new ShellFailure('OFFLINE_SCOPE_LOCKED', 'closed while it was being opened');
      open = { scope, key };
      return record;
    },

    async close() {
      access.abort();
      // Running operations keep the aborted signal, while those that begin from now on get a fresh
      // one.
      access = new AbortController();
      open = null;
      transaction = null;
    },

    async beginTransaction(call) {
      if (!open || !isSameScope(open.scope, scopeKeyOf(call))) {
        throw new ShellFailure('OFFLINE_SCOPE_LOCKED', 'this scope is not open');
      }
      if (transaction) throw new ShellFailure('OFFLINE_TRANSACTION_BUSY', 'another transaction is open');
      begun += 1;
      transaction = { ...open, id: begun, writes: new Map() };
      return { transactionId: transaction.id };
    },

    async getEntry(call) {
      const { signal } = access;
      const { scope, key, writes } = current(call);
      const written = writes.get(call.key);
      // The transaction sees its own writes. Undefined means that it hasn't written this key, and
      // null that it has removed it, so the disk isn't asked.
      if (written !== undefined) return { json: written ?? undefined };
      const place = entryKeyOf(scope, call.key);
      const sealed = await (await storage.database).get('entries', place);
      const json = sealed && fromUtf8(await decrypt(key, sealed, place));
      // Checked after the last wait, so that nothing decrypted is returned once the vault is
      // closed.
      if (signal.aborted) throw vaultClosedError();
      return { json };
    },

    async putEntry(call) {
      current(call).writes.set(call.key, call.json === 'null' ? null : call.json);
    },

    async commitTransaction(call) {
      const { signal } = access;
      const ending = current(call);
      // Ended before anything is stored: later calls with this id fail, and another transaction
      // can begin meanwhile. If the commit fails, its writes are gone and must be made again.
      transaction = null;
      await commit(ending, signal).catch((failure) => {
        // Whatever the cancelled write reports, the pages get the same error for a closed vault.
        // Other failures pass unchanged.
        throw signal.aborted ? vaultClosedError() : failure;
      });
    },

    async rollbackTransaction({ transactionId }) {
      // An id that isn't the open transaction's is ignored, so a late or repeated rollback can't
      // end a newer transaction.
      if (transaction?.id === transactionId) transaction = null;
    },
  };
}
