/** What the vault, the server and the rest of the app provide for executions created without a connection. */
import type { VaultSession } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { CreationRequests } from './creationRequests';

/**
 * Evidence of created executions. Stored outside the vault, under the local id of the execution until the server has
 * created it.
 */
export interface CreatedExecutionEvidence {
  /**
   * Moves evidence from the local id to the server's execution, so that it gets uploaded. Returns the questions whose
   * evidence stays on the phone, as the server's execution doesn't have them.
   */
  moveToServerExecution(localId: string, executionId: string): Promise<string[]>;
  /** Retries refused evidence at once, without waiting for its backoff. */
  retry(executionId: string): Promise<void>;
  /** Ids (local or the server's) of the executions with evidence that the server lacks. */
  listWaitingExecutions(): Promise<ReadonlySet<string>>;
  /** Why the server refuses evidence of the execution, as a text for the worker; null if it refuses none. */
  findRefusalText(executionId: string): Promise<string | null>;
  /** Runs `work` while no evidence can be added to the execution. Fails if some is still unsent. */
  withEvidenceLocked<Result>(executionId: string, work: () => Promise<Result>): Promise<Result>;
  discardEvidence(executionId: string): Promise<void>;
}

export interface CreationDeps {
  vaultSession(identity: OfflineIdentity): VaultSession;
  isOffline(): boolean;
  server: CreationRequests;
  evidence: CreatedExecutionEvidence;
  downloadTargets(): Promise<unknown>;
  /**
   * Removes the empty copy of the execution that the work package may have brought before the worker started it here.
   */
  removeDownloadedCopy(identity: OfflineIdentity, executionId: string): Promise<unknown>;
  /** `hasServerChanged`: executions were sent or have ended, so the server's lists are different now. */
  changed(identity: OfflineIdentity, hasServerChanged?: boolean): void;
}
