/** Stores the executions that the server prepared for this phone, and removes copies that are no longer needed. */
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import type { PreparationBlock, WorkPackageManifest } from '../../../form/records/workPackageRecords';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { errorCodeOf, throwCoded } from '../../../text/data/codedErrors';
import { purgeMedia } from '../../media/mediaCleanup';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { fallbackIfDamaged } from '../records/errorCodes';
import type { QuestionPreparation } from '../records/prepared';
import { ANY_EXECUTION } from '../store/localFirstStore';
import { type PlannedPreparation, planExecutionPreparation } from '../store/preparing/preparationPlan';
import type { CopyResolution } from '../store/preparing/serverChanges';
import { digestFormSnapshot } from '../values/formSnapshot';
import type { LocalWork } from './localWork';

/** An execution from a page of the work package. */
export interface DownloadedExecution {
  structure: ExecutionStructure;
  preparation: PreparationBlock;
  questions: QuestionPreparation[];
  /** Stored in the same transaction as the execution, so that the worker's list never shows one without the other. */
  workItem?: object;
}

export class ExecutionPreparation {
  constructor(
    private readonly work: LocalWork,
    private readonly wasExecutionAcceptedSince: (
      identity: OfflineIdentity,
      executionId: string,
      moment: number,
    ) => boolean,
  ) {}

  /**
   * Returns which of the executions the phone holds. The result stays valid during a download, as only downloads add
   * executions.
   */
  async filterExecutionsOnPhone(
    identity: OfflineIdentity,
    executionIds: readonly string[],
  ): Promise<Set<string>> {
    return new Set(
      await this.work.getStoreAccess(identity).store.filterExecutionsOnPhone(ANY_EXECUTION, executionIds),
    );
  }

  /**
   * Throws if the server accepted the worker's finish after `requestedAt`: the response to that request is stale, and
   * would restore an old state.
   */
  assertExecutionNotAcceptedSince(identity: OfflineIdentity, executionId: string, requestedAt: number): void {
    if (this.wasExecutionAcceptedSince(identity, executionId, requestedAt))
      throwCoded('WORK_PACKAGE_CHANGED_RESTART');
  }

  /**
   * Removes the phone's copy of an execution that the server had processed and has reopened, for a correction or
   * because something was missing. The server's version replaces it.
   */
  async removeReopenedExecutionCopy(
    identity: OfflineIdentity,
    executionId: string,
    requestedAt: number,
  ): Promise<void> {
    const { receivingStore } = this.work.getStoreAccess(identity);
    const mediaIds = await receivingStore.removeProcessedExecutionCopy(executionId, () =>
      this.assertExecutionNotAcceptedSince(identity, executionId, requestedAt),
    );
    if (mediaIds) await this.purgeMediaOfRemovedCopy(identity, mediaIds);
  }

  /**
   * Removes the phone's copy of an execution that was begun on this phone and continued elsewhere. False if the copy
   * has answers that the server lacks.
   */
  async removeExecutionCopyIfContinuedElsewhere(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<boolean> {
    const { receivingStore } = this.work.getStoreAccess(identity);
    const mediaIds = await receivingStore
      .removeFullySentExecutionCopy(executionId)
      .catch(fallbackIfDamaged(null));
    if (mediaIds) await this.purgeMediaOfRemovedCopy(identity, mediaIds);
    return mediaIds !== null;
  }

  private async purgeMediaOfRemovedCopy(
    identity: OfflineIdentity,
    mediaIds: readonly string[],
  ): Promise<void> {
    this.work.deps.changed(identity);
    await purgeMedia(this.work.deps.phone, identity, mediaIds);
  }

  /** `reused` tells that the phone already had the same preparation. */
  async prepareExecution(
    identity: OfflineIdentity,
    delivered: DownloadedExecution,
    { binding: place, isHeld }: { binding: OfflineBinding; isHeld: boolean },
  ): Promise<{ reused: boolean }> {
    const storeAccess = this.work.getStoreAccess(identity);
    storeAccess.assertOnline();
    const { structure, preparation } = delivered;
    const { execution_id: executionId } = preparation;
    const binding = await buildExecutionBinding(delivered, place);
    const held = isHeld ? await storeAccess.receivingStore.find(executionId) : null;
    const isSame = held?.snapshotDigest === binding.snapshotDigest;
    if (
      isSame &&
      (await storeAccess.receivingStore.resumeExecutionRestoredByPlanner(executionId, structure, preparation))
    ) {
      this.work.deps.changed(identity);
    }
    if (
      isSame &&
      (await storeAccess.receivingStore.canReusePreparation(executionId, structure, preparation))
    ) {
      return { reused: true };
    }
    const planned = await this.planPreparationWithImages(identity, delivered, binding);
    storeAccess.assertOnline();
    await storeAccess.receivingStore.prepare(executionId, planned, { replace: held !== null });
    this.work.deps.changed(identity);
    return { reused: false };
  }

  /**
   * Prepares executions that are new on this phone, all or none, in one transaction: each commit takes some
   * milliseconds, and a day may have a thousand executions.
   */
  async prepareNewExecutions(
    identity: OfflineIdentity,
    delivered: readonly DownloadedExecution[],
    place: OfflineBinding,
  ): Promise<void> {
    const storeAccess = this.work.getStoreAccess(identity);
    storeAccess.assertOnline();
    const planned = await Promise.all(
      delivered.map(async (execution) =>
        this.planPreparationWithImages(identity, execution, await buildExecutionBinding(execution, place)),
      ),
    );
    storeAccess.assertOnline();
    await storeAccess.receivingStore.prepareExecutions(ANY_EXECUTION, planned);
    this.work.deps.changed(identity);
  }

  /** Validates the execution and downloads its images before the vault transaction starts. */
  private async planPreparationWithImages(
    identity: OfflineIdentity,
    delivered: DownloadedExecution,
    binding: OfflineBinding,
  ): Promise<PlannedPreparation> {
    const planned = await planExecutionPreparation({ ...identity, ...binding }, delivered);
    return {
      ...planned,
      illustrations: await this.work.deps.illustrations.downloadAndBuildManifest(
        identity,
        binding,
        planned.plan.snapshot,
      ),
    };
  }

  /**
   * Downloads images that the phone's copy has lost. False if some are unavailable but the worker has already begun:
   * the filling goes on without them, and a later download retries.
   */
  async downloadMissingFormImages(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const { vaultSession, receivingStore } = this.work.getStoreAccess(identity);
    const held = await receivingStore.findPreparedExecution(executionId);
    // finished executions need no images
    if (!held || held.head.package_id) return true;
    const { head, prepared } = held;
    try {
      await this.work.deps.illustrations.prepare(identity, head.binding, prepared.plan.snapshot);
      return true;
    } catch (failure) {
      vaultSession.assertCurrent();
      // no images are needed if the user may no longer fill the execution
      if (errorCodeOf(failure) === 'START2_PERMISSION_DENIED') return true;
      if (await receivingStore.hasWorkerInput(executionId)) return false;
      throw failure;
    }
  }

  /**
   * Removes the phone's copy unless it holds something that the worker entered. Also returns true if there was no copy.
   */
  async retirePristine(identity: OfflineIdentity, executionId: string): Promise<boolean> {
    const { store } = this.work.getStoreAccess(identity);
    const isGone = await store.retirePristine(executionId).catch(fallbackIfDamaged(null));
    return isGone ?? store.removeExecutionCopyIfUnused(executionId);
  }

  /**
   * Removes a copy that contradicts the server's execution or is damaged. Returns false if the worker has begun the
   * execution, which then stays as a conflict.
   */
  async removeExecutionCopyUnlessBegun(
    identity: OfflineIdentity,
    executionId: string,
    requestedAt: number,
  ): Promise<boolean> {
    const isKept = await this.markPackageConflict(identity, executionId, 'WORK_PACKAGE_LOCAL_CONFLICT');
    if (isKept) return false;
    return this.work
      .getStoreAccess(identity)
      .store.removeExecutionCopyIfUnused(executionId, () =>
        this.assertExecutionNotAcceptedSince(identity, executionId, requestedAt),
      );
  }

  /**
   * If the server removed or changed an execution, keeps the worker's answers as a conflict. Returns false if there are
   * none.
   */
  async markPackageConflict(identity: OfflineIdentity, executionId: string, code: string): Promise<boolean> {
    const { store } = this.work.getStoreAccess(identity);
    const isMarked = await store.markPackageConflict(executionId, code).catch(fallbackIfDamaged(false));
    if (isMarked) this.work.deps.changed(identity);
    return isMarked;
  }

  /** Lets the next sync retry refused executions that the server lists as this worker's, and returns their ids. */
  resetBackoffOfListedExecutions(
    identity: OfflineIdentity,
    { entries }: WorkPackageManifest,
  ): Promise<string[]> {
    const named = entries.map(({ id }) => id);
    return this.work.getStoreAccess(identity).store.resetBackoffOfListedExecutions(ANY_EXECUTION, named);
  }

  /**
   * Decides what happens to the phone's copy of an open execution that the server doesn't offer for filling offline.
   */
  async updateExecutionCopyAfterServerChange(
    identity: OfflineIdentity,
    structure: ExecutionStructure,
    requestedAt: number,
  ): Promise<CopyResolution['outcome']> {
    const { id } = structure.execution;
    const { receivingStore } = this.work.getStoreAccess(identity);
    const { outcome, mediaIds } = await receivingStore.updateExecutionCopyAfterServerChange(
      id,
      structure,
      () => this.assertExecutionNotAcceptedSince(identity, id, requestedAt),
    );
    await this.purgeMediaOfRemovedCopy(identity, mediaIds);
    return outcome;
  }

  /** Whether the worker can go on with the phone's copy, although the server reports the execution as started. */
  canContinueFilling(identity: OfflineIdentity, structure: ExecutionStructure): Promise<boolean> {
    return this.work
      .getStoreAccess(identity)
      .savingStore.canContinueFilling(structure.execution.id, structure);
  }
}

async function buildExecutionBinding(
  delivered: DownloadedExecution,
  place: OfflineBinding,
): Promise<OfflineBinding> {
  const { formulario_snapshot: form } = delivered.structure.execution;
  const snapshotDigest = form ? await digestFormSnapshot(form) : '';
  assertPreparationMatchesStructure(delivered, snapshotDigest);
  return { ...place, executionId: delivered.preparation.execution_id, snapshotDigest };
}

/** The server sends the questions and the form twice, in `structure` and in `preparation`: throws unless both match. */
function assertPreparationMatchesStructure(
  { structure, preparation, questions }: DownloadedExecution,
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
