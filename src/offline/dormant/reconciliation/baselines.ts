/** Gets the server's answers for executions that are prepared, so that a later conflict can be reconciled. */
import { normaliseError } from '../../../client/errors';
import { throwCoded } from '../../../text/data/codedErrors';
import type { LocalSession, LocalWork } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import type { freeze, getStructure } from '../../transports/executionTransports';
import type { prepareReconciliation as requestBaseline } from '../../transports/reconciliationTransports';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isReconciliationEligible } from '../eligibility';
import {
  type FrozenExecution,
  fetchFrozenExecution,
  placeForFinishing,
} from '../preparation/frozenExecution';
import { recordsOf } from '../recordsOf';
import {
  buildReconciliationPrepareRequest,
  type ReconciliationBaseline,
  verifyReconciliationBaseline,
} from './records/baseline';
import { attachReconciliationBaseline, planReconciliation, prepareReconciliation } from './store/baselines';

interface BaselineServer {
  getStructure: typeof getStructure;
  freeze: typeof freeze;
  prepareReconciliation: typeof requestBaseline;
}

export class Baselines {
  constructor(
    private readonly work: LocalWork,
    private readonly server: BaselineServer,
  ) {}

  /** Also in place of a copy on this phone that nobody has touched. */
  async prepare(
    identity: OfflineIdentity,
    executionId: string,
    preparationId?: string,
  ): Promise<ReconciliationBaseline> {
    const session = this.work.begin(identity);
    session.assertOnline();
    const place = await recordsOf(session, executionId, placeForFinishing, 'confirmed');
    const frozen = await fetchFrozenExecution(session, place, {
      server: this.server,
      assertEligible: (structure) =>
        isReconciliationEligible(structure) || throwCoded('RECONCILIATION_FORM_UNSUPPORTED'),
      stage: (_, step) => step(),
    });
    const held = await recordsOf(session, executionId, (tx) => tx.findHead(), 'confirmed');
    const given = await request(this.server, session, executionId, preparationId);
    const baseline = await this.store(session, frozen, given, { replace: held !== null });
    this.work.world.changed(identity);
    return baseline;
  }

  /** False where the server gives no answers: then the execution has to be prepared without. */
  async prepareFrozen(session: LocalSession, frozen: FrozenExecution): Promise<boolean> {
    const given = await requestIfOffered(this.server, session, frozen.binding.executionId);
    if (!given) return false;
    await this.store(session, frozen, given, { replace: false });
    return true;
  }

  private async store(
    session: LocalSession,
    { structure, binding }: FrozenExecution,
    given: unknown,
    options: { replace: boolean },
  ): Promise<ReconciliationBaseline> {
    const baseline = await verifyReconciliationBaseline(given, binding);
    const planned = planReconciliation(baseline, structure);
    await this.work.world.illustrations.prepare(session.identity, binding, baseline.snapshot);
    session.assertOnline();
    await recordsOf(
      session,
      binding.executionId,
      (tx) => prepareReconciliation(tx, baseline, planned, options),
      'confirmed',
    );
    return baseline;
  }
}

type Requests = Pick<BaselineServer, 'prepareReconciliation'>;

/** For an execution that came with the day's download, which brings none of its answers. */
export async function attachBaseline(server: Requests, session: LocalSession, executionId: string) {
  try {
    const given = await request(server, session, executionId);
    await recordsOf(session, executionId, (tx) => attachReconciliationBaseline(tx, given));
  } catch {
    // without it the execution can be filled and sent all the same
    session.period.assertCurrent();
  }
}

async function request(
  server: Requests,
  session: LocalSession,
  executionId: string,
  preparationId?: string,
): Promise<unknown> {
  const body = buildReconciliationPrepareRequest(preparationId);
  const grant = await session.grant();
  session.assertOnline();
  const given = await server.prepareReconciliation(executionId, body, grant, session.identity.serverId);
  session.assertOnline();
  return given;
}

/** Null where the server doesn't reconcile, or not this execution. */
async function requestIfOffered(
  server: Requests,
  session: LocalSession,
  executionId: string,
): Promise<unknown> {
  try {
    return await request(server, session, executionId);
  } catch (failure) {
    const { status } = normaliseError(failure);
    const isOffered =
      status !== 404 && status !== 503 && localFirstErrorCode(failure) !== 'RECONCILIATION_DISABLED';
    if (isOffered) throw failure;
    return null;
  }
}
