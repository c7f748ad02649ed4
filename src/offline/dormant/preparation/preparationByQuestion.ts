/**
 * Prepares single executions for offline use, with a request for each question, in builds without the work package.
 * Errors name the stage that failed.
 */
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import type { PreparationBlock } from '../../../form/records/workPackageRecords';
import { canonicalJson, sameJsonContent } from '../../../text/data/canonicalJson';
import { errorCodeOf, throwCoded } from '../../../text/data/codedErrors';
import { isDamagedRecordsErrorCode } from '../../localFirst/records/errorCodes';
import type { HeadRecord } from '../../localFirst/records/head';
import type { PreparedRecord, QuestionPreparation } from '../../localFirst/records/prepared';
import type { LocalWork, StoreAccess } from '../../localFirst/runner/localWork';
import type { ExecutionPreparation } from '../../localFirst/runner/preparation';
import type { ExecutionReading } from '../../localFirst/runner/reading';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { freeze, getStructure, prepareQuestion } from '../../transports/executionTransports';
import type { preflight } from '../../transports/packageTransports';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isLocalFirstPreparable, isReconciliationEligible } from '../eligibility';
import type { BaselinePreparation } from '../reconciliation/baselines';
import { runExecutionTransaction } from '../runExecutionTransaction';
import {
  type FrozenExecution,
  fetchExecutionWithFrozenForm,
  requireFinishPermission,
} from './frozenExecution';
import { runPreparationStage as stage } from './preparationFailure';

/**
 * The calls are injected so that a caller can supply its own server. `getStructure` and `freeze`
 * are used by `fetchExecutionWithFrozenForm`, the other two directly by the class below.
 */
export interface PreparationServer {
  getStructure: typeof getStructure;
  freeze: typeof freeze;
  preflight: typeof preflight;
  prepareQuestion: typeof prepareQuestion;
}

/**
 * The copy found on the phone before this preparation asked the server for anything. Null in its
 * place means that there was none. It rules out a baseline, and its content decides whether the
 * questions are requested again.
 */
interface HeldExecution {
  head: HeadRecord;
  prepared: PreparedRecord;
}

export class PreparationByQuestion {
  constructor(
    private readonly work: LocalWork,
    private readonly reading: Pick<ExecutionReading, 'verify'>,
    private readonly copies: Pick<
      ExecutionPreparation,
      'prepareExecution' | 'removeExecutionCopyUnlessBegun'
    >,
    private readonly server: PreparationServer,
    /** Missing if the build doesn't reconcile conflicts. */
    private readonly baselines?: BaselinePreparation,
  ) {}

  /** Replaces a copy that is outdated or damaged, unless the worker has begun it: then it stays as a conflict. */
  async prepare(identity: OfflineIdentity, executionId: string): Promise<void> {
    // Taken before the first attempt, so that the removal below gets the time of the request, not
    // that of the failure.
    const requestedAt = performance.now();
    const prepare = () => this.prepareOrUpdateExecution(identity, executionId);
    await prepare().catch(async (failure: Error) => {
      // `LocalFirstPreparationFailure` has the same code for every stage, so the decision needs
      // the code of the error it wraps.
      const code = errorCodeOf(failure.cause);
      const isCopyUnusable = code === 'WORK_PACKAGE_LOCAL_CONFLICT' || isDamagedRecordsErrorCode(code);
      // The order of the conditions matters: the removal is attempted only for an unusable copy. A
      // network failure, for example, leaves the local copy alone.
      const hasMadeRoom =
        isCopyUnusable &&
        (await this.copies.removeExecutionCopyUnlessBegun(identity, executionId, requestedAt));
      // A copy that wasn't removed keeps the first failure as the result. Otherwise there is
      // exactly one more attempt, whose failure goes to the caller unhandled.
      if (!hasMadeRoom) throw failure;
      await prepare();
    });
  }

  private async prepareOrUpdateExecution(identity: OfflineIdentity, executionId: string): Promise<void> {
    const job = this.work.getStoreAccess(identity);
    job.assertOnline();
    // Read before the execution is requested, as the result chooses between the two ways of
    // preparing it below.
    const held = await stage('LOCAL_ACCESS', () => job.receivingStore.findPreparedExecution(executionId));
    const place = await stage('GRANT', () =>
      runExecutionTransaction(job, executionId, requireFinishPermission, 'confirmed'),
    );
    const frozen = await fetchExecutionWithFrozenForm(job, place, {
      server: this.server,
      // Runs on the fetched structure. It lets more forms pass than
      // `prepareExecutionWithoutBaseline`, which checks again.
      assertPreparable: (structure) => this.assertFormSupportedOffline(structure),
      stage,
    });
    // A held copy skips the baseline. Without one, the baseline is tried first, and `true` means
    // that it has already stored the execution. If `baselines` is missing, the optional call gives
    // undefined, which counts as not offered.
    if (held || !(await this.baselines?.prepareExecutionFromBaselineIfOffered(job, frozen)))
      await this.prepareExecutionWithoutBaseline(job, frozen, held);
    job.assertOnline();
    // Reads the execution back after either way of preparing it, even if the held copy was current
    // and nothing was written. A damaged-records error from here reaches `prepare`, which may then
    // remove the copy and start over.
    await stage('SQLCIPHER_VERIFY', () => this.reading.verify(identity, executionId));
  }

  /**
   * A form that is eligible only for reconciliation passes here if `baselines` exists, because a
   * baseline may still be offered for it.
   */
  private assertFormSupportedOffline(structure: ExecutionStructure): void {
    const isEligible =
      isLocalFirstPreparable(structure) || (this.baselines && isReconciliationEligible(structure));
    if (!isEligible) throwCoded('LOCALFIRST_STRUCTURE_UNSUPPORTED');
  }

  private async prepareExecutionWithoutBaseline(
    job: StoreAccess,
    frozen: FrozenExecution,
    held: HeldExecution | null,
  ): Promise<void> {
    const { structure, binding } = frozen;
    const snapshot = requireRecord(structure.execution.formulario_snapshot);
    const { identity } = job;
    // Repeats the narrower half of the earlier check: a form accepted only for reconciliation
    // can't be prepared question by question when no baseline was stored.
    if (!isLocalFirstPreparable(structure)) throwCoded('LOCALFIRST_STRUCTURE_UNSUPPORTED');
    const grant = await stage('GRANT', () => job.grant());
    const preparation = await this.requestExecutionRevision(job, frozen, grant);
    // If the server still offers what the phone holds, one preflight request is enough and the
    // requests for each question are saved.
    const isCurrent = held !== null && isPreparationCurrent(held, preparation);
    const questions = isCurrent ? [] : await this.requestQuestionPreparations(job, preparation, grant);
    // Comes before the return for a current copy, so illustrations are prepared in that case too.
    await this.work.deps.illustrations.prepare(identity, binding, snapshot);
    job.assertOnline();
    if (isCurrent) return;
    const delivered = { structure, preparation, questions };
    // The copy is handed over only once the answers to all question requests are there. If the
    // third of ten fails, `prepareExecution` isn't called and an earlier copy remains as it was.
    await stage('SQLCIPHER_COMMIT', () =>
      this.copies.prepareExecution(identity, delivered, { binding, isHeld: held !== null }),
    );
  }

  /** Fetches the revision and form digest that the preparation of each question must match. */
  private async requestExecutionRevision(
    job: StoreAccess,
    { structure, binding }: FrozenExecution,
    grant: string,
  ): Promise<PreparationBlock> {
    const { executionId, serverId, snapshotDigest } = binding;
    // Only active sections and questions count; the server's list is compared with these.
    const ids = activeSectionsAndQuestions(structure.sections).flatMap((section) =>
      section.questions.map(({ id }) => id),
    );
    const preparation = await stage('PREFLIGHT', async () => {
      const block = requireRecord(await this.server.preflight(executionId, grant, serverId));
      // The ids of the form are sorted first, so the order of its questions has no influence, but
      // a question too many or too few does. Sorting in place changes only the local array.
      const isMatching =
        block.contract === 1 &&
        block.execution_id === executionId &&
        block.snapshot_digest === snapshotDigest &&
        canonicalJson(block.question_ids) === canonicalJson(ids.sort());
      return isMatching
        ? (block as unknown as PreparationBlock)
        : throwCoded('LOCALFIRST_PREFLIGHT_MISMATCH');
    });
    job.assertOnline();
    return preparation;
  }

  private async requestQuestionPreparations(
    job: StoreAccess,
    { execution_id, question_ids, base_revision, snapshot_digest }: PreparationBlock,
    grant: string,
  ): Promise<QuestionPreparation[]> {
    const questions: QuestionPreparation[] = [];
    // Requests run one after another, so the first failure or loss of connection prevents those
    // that follow. Positions count from 1: index 2 of 12 is reported as 3/12.
    for (const [index, id] of question_ids.entries()) {
      const place = { questionNumber: index + 1, totalQuestions: question_ids.length };
      const requestQuestion = async () => {
        const question = (await this.server.prepareQuestion(execution_id, id, grant)) as QuestionPreparation;
        // Each question must belong to the revision and form of the preflight. If the execution
        // changes on the server between two requests, the preparation fails instead of mixing two
        // revisions.
        const agrees =
          question.base_revision === base_revision && question.snapshot_digest === snapshot_digest;
        return agrees ? question : throwCoded('LOCALFIRST_PREFLIGHT_MISMATCH');
      };
      questions.push(await stage('QUESTION', requestQuestion, place));
      job.assertOnline();
    }
    return questions;
  }
}

/** Whether the server still offers the execution for the same form, target and worker as on the phone. */
const isPreparationCurrent = ({ head, prepared }: HeldExecution, offered: PreparationBlock) =>
  head.state !== 'CONFLITO' &&
  offered.preparation_context !== undefined &&
  sameJsonContent(prepared.preparation_context, offered.preparation_context);
