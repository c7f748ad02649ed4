import { throwCoded } from '../../../text/data/codedErrors';
import type { freeze, getStructure, httpSend, prepareQuestion } from '../../transports/executionTransports';
import type { OfflinePeriod, VaultAccess } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { type Operation, recordsOf } from '../recordsOf';

export interface StartDeps {
  supported(identity: OfflineIdentity): boolean;
  connected(): boolean;
  period(identity: OfflineIdentity): OfflinePeriod;
  /** Called after a change on the phone; `settled` if the server has accepted it. */
  changed(identity: OfflineIdentity, settled?: boolean): void;
  getStructure: typeof getStructure;
  freeze: typeof freeze;
  prepareQuestion: typeof prepareQuestion;
  httpSend: typeof httpSend;
}

/** An operation on an offline start. Fails once the vault session has ended. */
export class StartJob {
  readonly period: OfflinePeriod;

  constructor(
    private readonly deps: StartDeps,
    readonly identity: OfflineIdentity,
  ) {
    this.period = deps.period(identity);
  }

  records<Result>(executionId: string, operation: Operation<Result>, access?: VaultAccess): Promise<Result> {
    return recordsOf(this, executionId, operation, access);
  }

  grant(executionId: string): Promise<string> {
    return this.records(executionId, async ({ unlock }) => unlock.grant, 'confirmed');
  }

  assertOnline(): void {
    this.period.assertCurrent();
    if (!this.deps.connected()) throwCoded('NETWORK_UNAVAILABLE');
  }
}
