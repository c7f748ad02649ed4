import type { NativeTransaction } from '../../../native/tovalinOffline';
import { CodedError, throwCoded } from '../../../text/data/codedErrors';
import type { VaultBridge } from '../selectedServerCalls';
import { compressEntry, decompressEntry, MAX_ENTRY_LENGTH } from './longEntries';
import type { OfflineScope } from './offlineScope';

/**
 * Reads and writes vault entries within a transaction. Calls need not be awaited: the commit waits for all of them, and
 * if one fails, the transaction is rolled back.
 */
export interface VaultTransaction {
  /** Null if there is no such entry. */
  get(key: string): Promise<unknown>;
  /** `value` must be serialisable as JSON. */
  put(key: string, value: unknown): Promise<void>;
  /** As `put`, for callers that have already serialised the value. */
  putJson(key: string, json: string): Promise<void>;
}

export class OpenTransaction implements VaultTransaction {
  private readonly calls: Promise<unknown>[] = [];
  /** Resolves when the last long entry is compressed and written. Later calls wait, as they must not overtake it. */
  private longEntryWritten: Promise<unknown> = Promise.resolve();
  private isBodyRunning = true;

  constructor(
    private readonly bridge: VaultBridge,
    private readonly transactionScope: OfflineScope & NativeTransaction,
    private readonly isVaultOpen: () => boolean,
  ) {}

  /** Resolves when the body has returned and all its calls, awaited or not, have succeeded. */
  async runTransactionBody<Result>(body: (vault: VaultTransaction) => Promise<Result>): Promise<Result> {
    const result = await body(this).finally(() => {
      this.isBodyRunning = false;
    });
    await Promise.all(this.calls);
    return result;
  }

  get(key: string): Promise<unknown> {
    return this.trackVaultCall(async () => {
      const { json } = await this.bridge.getEntry({ ...this.transactionScope, key });
      return JSON.parse(await decompressEntry(json ?? 'null'));
    });
  }

  put(key: string, value: unknown): Promise<void> {
    const json: string | undefined = JSON.stringify(value);
    if (json !== undefined) return this.putJson(key, json);
    return this.trackVaultCall(() => throwCoded('OFFLINE_VALUE_INVALID'));
  }

  putJson(key: string, json: string): Promise<void> {
    const isLong = json.length > MAX_ENTRY_LENGTH;
    const written = this.trackVaultCall(async () =>
      this.bridge.putEntry({
        ...this.transactionScope,
        key,
        json: isLong ? await compressEntry(json) : json,
      }),
    );
    if (isLong) this.longEntryWritten = written.catch(() => {});
    return written;
  }

  private trackVaultCall<Result>(call: () => Promise<Result>): Promise<Result> {
    const isOpen = this.isBodyRunning && this.isVaultOpen();
    const result = isOpen
      ? this.longEntryWritten.then(call)
      : Promise.reject(new CodedError('OFFLINE_TRANSACTION_CLOSED'));
    if (this.isBodyRunning) {
      this.calls.push(result);
      // prevents an unhandled rejection if the body doesn't await the call: `runTransactionBody` reports the failure
      result.catch(() => {});
    }
    return result;
  }
}
