/** What the phone, the server and the rest of the program do for executions that are created without a connection. */
import type { OfflinePeriod } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { CreationServer } from './creationServer';

/** Photos, files and signatures lie beside the vault, under the id that the execution had when they were taken. */
export interface CreatedEvidence {
  /**
   * Hands what waits under the local id to the server's execution, which it is uploaded to from then on. Returns the
   * questions whose evidence stays here, as the execution has no place for it.
   */
  handOver(localId: string, executionId: string): Promise<string[]>;
  /** Sends again at once what the server has refused of it. By itself, that happens ever more seldom. */
  retry(executionId: string): Promise<void>;
  /** The executions, by either id, of which the server lacks something. */
  waitingExecutions(): Promise<ReadonlySet<string>>;
  /** Why the server refuses something of the execution, in a sentence; null while it refuses nothing. */
  refusalOf(executionId: string): Promise<string | null>;
  /** Does the work while nothing can be added to the execution. Fails when something was added meanwhile. */
  closing<Result>(executionId: string, work: () => Promise<Result>): Promise<Result>;
  discard(executionId: string): Promise<void>;
}

export interface CreationDeps {
  period(identity: OfflineIdentity): OfflinePeriod;
  isOffline(): boolean;
  server: CreationServer;
  evidence: CreatedEvidence;
  downloadTargets(): Promise<unknown>;
  /** The day's download may have brought a blank copy of it before it was begun under the phone's own id. */
  retireDownloaded(identity: OfflineIdentity, executionId: string): Promise<unknown>;
  /** `settled`: the server has taken some of them, which stand in its lists from now on. */
  changed(identity: OfflineIdentity, settled?: boolean): void;
}
