/** Takes over the executions that the server prepared for this phone, and gives back those nobody has touched. */
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import type { PreparationBlock, WorkPackageManifest } from '../../../form/records/workPackageRecords';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { errorCodeOf, throwCoded } from '../../../text/data/codedErrors';
import { purgeMedia } from '../../media/spareMedia';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { ifDamaged } from '../records/errorCodes';
import type { QuestionPreparation } from '../records/prepared';
import { ANY_EXECUTION } from '../store/localFirstStore';
import { type PlannedPreparation, planPreparation } from '../store/preparing/preparationPlan';
import type { Settlement } from '../store/preparing/serverCopy';
import { frozenFormDigest } from '../values/frozenForm';
import type { LocalWork } from './localWork';

/** An execution as a page of the work package brings it. */
export interface DeliveredExecution {
  structure: ExecutionStructure;
  preparation: PreparationBlock;
  questions: QuestionPreparation[];
  /** Stored together with the execution, so that the worker's list never shows one without the other. */
  workItem: object;
}

export class Preparation {
  constructor(
    private readonly work: LocalWork,
    private readonly settledSince: (
      identity: OfflineIdentity,
      executionId: string,
      moment: number,
    ) => boolean,
  ) {}

  /**
   * Which of them the phone holds. Only a download brings any to it: as long as one is under way, those that aren't
   * among them stay away.
   */
  async ownedAmong(identity: OfflineIdentity, executionIds: readonly string[]): Promise<Set<string>> {
    return new Set(await this.work.begin(identity).store.ownedAmong(ANY_EXECUTION, executionIds));
  }

  /** What the server said before it took the worker's own execution would bring back an old state of it. */
  assertNotSettledSince(identity: OfflineIdentity, executionId: string, requestedAt: number): void {
    if (this.settledSince(identity, executionId, requestedAt)) throwCoded('WORK_PACKAGE_CHANGED_RESTART');
  }

  /**
   * The server has the execution open again although this phone had finished it and the server had processed it: a
   * correction was asked for, or something was still missing. Then the phone's copy makes room for the server's.
   */
  async makeRoomForReopened(
    identity: OfflineIdentity,
    executionId: string,
    requestedAt: number,
  ): Promise<void> {
    const { receivingStore } = this.work.begin(identity);
    const mediaIds = await receivingStore.removeProcessed(executionId, () =>
      this.assertNotSettledSince(identity, executionId, requestedAt),
    );
    if (mediaIds) await this.forgetMedia(identity, mediaIds);
  }

  /** As above, for one that was only begun here. False when the phone's copy holds more than the server. */
  async makeRoomForContinued(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const { receivingStore } = this.work.begin(identity);
    const mediaIds = await receivingStore.removeDrafted(executionId).catch(ifDamaged(null));
    if (mediaIds) await this.forgetMedia(identity, mediaIds);
    return mediaIds !== null;
  }

  private async forgetMedia(identity: OfflineIdentity, mediaIds: readonly string[]): Promise<void> {
    this.work.deps.changed(identity);
    await purgeMedia(this.work.deps.phone, identity, mediaIds);
  }

  /** Returns whether the phone held the very same preparation already. */
  async prepareFromPackage(
    identity: OfflineIdentity,
    delivered: DeliveredExecution,
    { place, isHeld }: { place: OfflineBinding; isHeld: boolean },
  ): Promise<{ reused: boolean }> {
    const job = this.work.begin(identity);
    job.assertOnline();
    const { structure, preparation } = delivered;
    const { execution_id: executionId } = preparation;
    const binding = await bindingOf(delivered, place);
    const held = isHeld ? await job.receivingStore.find(executionId) : null;
    const isSame = held?.snapshotDigest === binding.snapshotDigest;
    if (isSame && (await job.receivingStore.resumeGivenBack(executionId, structure, preparation))) {
      this.work.deps.changed(identity);
    }
    if (isSame && (await job.receivingStore.canReusePreparation(executionId, structure, preparation))) {
      return { reused: true };
    }
    const planned = await this.plan(identity, delivered, binding);
    job.assertOnline();
    await job.receivingStore.prepare(executionId, planned, { replace: held !== null });
    await this.work.deps.fetchBaseline?.(job, executionId);
    this.work.deps.changed(identity);
    return { reused: false };
  }

  /**
   * Prepares executions that the phone doesn't hold: all of them or none, in one transaction. A phone takes some
   * milliseconds to end one, and a day's work has a thousand executions.
   */
  async prepareNew(
    identity: OfflineIdentity,
    delivered: readonly DeliveredExecution[],
    place: OfflineBinding,
  ): Promise<void> {
    const job = this.work.begin(identity);
    job.assertOnline();
    const planned = await Promise.all(
      delivered.map(async (execution) => this.plan(identity, execution, await bindingOf(execution, place))),
    );
    job.assertOnline();
    await job.receivingStore.prepareAll(ANY_EXECUTION, planned);
    for (const { plan } of planned) await this.work.deps.fetchBaseline?.(job, plan.binding.executionId);
    this.work.deps.changed(identity);
  }

  /** All that has to be there before the vault takes the execution. */
  private async plan(
    identity: OfflineIdentity,
    delivered: DeliveredExecution,
    binding: OfflineBinding,
  ): Promise<PlannedPreparation> {
    const planned = await planPreparation({ ...identity, ...binding }, delivered);
    return {
      ...planned,
      illustrations: await this.work.deps.illustrations.gather(identity, binding, planned.plan.snapshot),
    };
  }

  /**
   * Fetches the images that the phone's copy has lost. False when some can't be had now, and the worker has begun:
   * nothing stands still for them, and they are asked for again.
   */
  async completeImages(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const { period, receivingStore } = this.work.begin(identity);
    const held = await receivingStore.findPrepared(executionId);
    // what was finished needs none
    if (!held || held.head.package_id) return true;
    const { head, prepared } = held;
    try {
      await this.work.deps.illustrations.prepare(identity, head.binding, prepared.plan.snapshot);
      return true;
    } catch (failure) {
      period.assertCurrent();
      // whoever may no longer fill it needs none either
      if (errorCodeOf(failure) === 'START2_PERMISSION_DENIED') return true;
      if (await receivingStore.isBegun(executionId)) return false;
      throw failure;
    }
  }

  /** True when nothing of the execution is left on this phone that would be missed. */
  async retirePristine(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const { store } = this.work.begin(identity);
    const isGone = await store.retirePristine(executionId).catch(ifDamaged(null));
    return isGone ?? store.removeUnlisted(executionId);
  }

  /**
   * The server sends an execution of which the phone's copy contradicts it, or can't be read. A copy without work on it
   * makes room; any other stays as a conflict, and this returns false.
   */
  async makeRoomUnlessBegun(
    identity: OfflineIdentity,
    executionId: string,
    requestedAt: number,
  ): Promise<boolean> {
    const isKept = await this.markPackageConflict(identity, executionId, 'WORK_PACKAGE_LOCAL_CONFLICT');
    if (isKept) return false;
    return this.work
      .begin(identity)
      .store.removeUnlisted(executionId, () =>
        this.assertNotSettledSince(identity, executionId, requestedAt),
      );
  }

  /** Keeps what the worker did to an execution that the server has taken away or changed; false if that is nothing. */
  async markPackageConflict(identity: OfflineIdentity, executionId: string, code: string): Promise<boolean> {
    const { store } = this.work.begin(identity);
    const isMarked = await store.markPackageConflict(executionId, code).catch(ifDamaged(false));
    if (isMarked) this.work.deps.changed(identity);
    return isMarked;
  }

  /** Returns the finished work that the server had refused, and that is worth another try now that its list names it. */
  followList(identity: OfflineIdentity, { entries }: WorkPackageManifest): Promise<string[]> {
    const named = entries.map(({ id }) => id);
    return this.work.begin(identity).store.followList(ANY_EXECUTION, named);
  }

  /** What becomes of the phone's copy of an open execution that the server doesn't offer for filling here. */
  async settleWithServer(
    identity: OfflineIdentity,
    structure: ExecutionStructure,
    requestedAt: number,
  ): Promise<Settlement['outcome']> {
    const { id } = structure.execution;
    const { receivingStore } = this.work.begin(identity);
    const { outcome, mediaIds } = await receivingStore.settleWithServer(id, structure, () =>
      this.assertNotSettledSince(identity, id, requestedAt),
    );
    await this.forgetMedia(identity, mediaIds);
    return outcome;
  }

  /** Whether the phone's copy still counts although the server calls the execution started. */
  goesOnHere(identity: OfflineIdentity, structure: ExecutionStructure): Promise<boolean> {
    return this.work.begin(identity).savingStore.goesOnHere(structure.execution.id, structure);
  }
}

async function bindingOf(delivered: DeliveredExecution, place: OfflineBinding): Promise<OfflineBinding> {
  const { formulario_snapshot: form } = delivered.structure.execution;
  const snapshotDigest = form ? await frozenFormDigest(form) : '';
  assertAgreement(delivered, snapshotDigest);
  return { ...place, executionId: delivered.preparation.execution_id, snapshotDigest };
}

/** The server tells twice what it prepared: in the structure that people see, and in the preparation. */
function assertAgreement(
  { structure, preparation, questions }: DeliveredExecution,
  snapshotDigest: string,
): void {
  const ids = activeSectionsAndQuestions(structure.sections).flatMap((section) =>
    section.questions.map(({ id }) => id),
  );
  const agrees =
    preparation.contract === 1 &&
    preparation.execution_id === structure.execution.id &&
    preparation.snapshot_digest === snapshotDigest &&
    canonicalJson(preparation.question_ids) === canonicalJson(ids.sort()) &&
    questions.length === ids.length;
  if (!agrees) throwCoded('LOCALFIRST_PREFLIGHT_MISMATCH');
}
