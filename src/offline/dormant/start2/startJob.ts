import { throwCoded } from '../../../text/data/codedErrors';
import type { freeze, getStructure, httpSend, prepareQuestion } from '../../transports/executionTransports';
import type { VaultAccess, VaultSession } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { runExecutionTransaction, type StoreOperation } from '../runExecutionTransaction';

export interface StartDeps {
  supported(identity: OfflineIdentity): boolean;
  connected(): boolean;
  vaultSession(identity: OfflineIdentity): VaultSession;
  /** Called after a change on the phone. `settled` means that a request to the server has ended. */
  changed(identity: OfflineIdentity, settled?: boolean): void;
  getStructure: typeof getStructure;
  freeze: typeof freeze;
  prepareQuestion: typeof prepareQuestion;
  httpSend: typeof httpSend;
}

/** Access to the vault and the connection for one operation. Fails once the vault session has ended. */
export class StartJob {
  readonly vaultSession: VaultSession;

  constructor(
    private readonly deps: StartDeps,
    readonly identity: OfflineIdentity,
  ) {
    this.vaultSession = deps.vaultSession(identity);
  }

  runTransaction<Result>(
    executionId: string,
    operation: StoreOperation<Result>,
    access?: VaultAccess,
  ): Promise<Result> {
    return runExecutionTransaction(this, executionId, operation, access);
  }

  readOfflineGrant(executionId: string): Promise<string> {
    return this.runTransaction(executionId, async ({ unlock }) => unlock.grant, 'confirmed');
  }

  assertOnline(): void {
    this.vaultSession.assertCurrent();
    if (!this.deps.connected()) throwCoded('NETWORK_UNAVAILABLE');
  }
}
