/**
 * Decides for each downloaded execution whether it can be filled on this phone, can only be read, or conflicts with
 * what the worker has already entered. If one can't be prepared, the others still are.
 */
import { activeSectionsAndQuestions, canonicalId } from '../../form/formItems';
import { type ExecutionStructure, executionRecord } from '../../form/records/executionRecords';
import {
  parseFormSnapshot,
  parseSnapshotSections,
  type RawFormSnapshot,
} from '../../form/records/formRecords';
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type { WorkPackageItem, WorkPackagePage } from '../../form/records/workPackageRecords';
import { errorCodeOf, throwCoded } from '../../text/data/codedErrors';
import { parse } from '../../text/data/schema';
import { fallbackIfDamaged, isDamagedRecordsErrorCode } from '../localFirst/records/errorCodes';
import type { QuestionPreparation } from '../localFirst/records/prepared';
import type { DownloadedExecution, ExecutionPreparation } from '../localFirst/runner/preparation';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { buildWorkItem, type WorkItem } from './workPackageRecords';
import type { WorkPackageStore } from './workPackageStore';

/** Error codes of preparations that may succeed later, as an image or the phone's storage was at fault. */
const WORK_PACKAGE_DEFERRED_PREPARATION_CODES = [
  'LOCALFIRST_STRUCTURE_UNSUPPORTED',
  'ILLUSTRATIONS_UNSUPPORTED',
  'ILLUSTRATIONS_NOT_READY',
  'ILLUSTRATION_REFERENCE_INVALID',
  'ILLUSTRATION_PREPARATION_LIMIT',
  'ILLUSTRATION_DOWNLOAD_INVALID',
  'ILLUSTRATION_DOWNLOAD_FAILED',
  'ILLUSTRATION_REFERENCE_CONTENT_CHANGED',
  'ILLUSTRATION_INTEGRITY_FAILED',
  'ILLUSTRATION_METADATA_INVALID',
  'ILLUSTRATION_SNAPSHOT_CHANGED',
  'MEDIA_INTEGRITY_MISMATCH',
  'MEDIA_CORRUPT',
  'MEDIA_DECRYPT_FAILED',
  'MEDIA_NOT_FOUND',
];

/** Error codes of executions that can only be read offline, as a retry wouldn't help. */
const EXECUTION_ERROR_CODES =
  /^(START2_(\w+_INVALID|INVALID_RECORD|SNAPSHOT_MISMATCH|FORM_UNSUPPORTED|PREPARATION_INCOMPLETE|JSON_LIMIT)|LOCALFIRST_(PREFLIGHT_MISMATCH|PREPARATION_INVALIDATED|FINISH_DENIED|STRUCTURE_INVALID|GEO_UNSUPPORTED|LEGACY_START2_PRESENT|LEGACY_OUTBOX_PRESENT))$/;

/** The phone's copy contradicts the server's, or is too damaged to compare. */
const LOCAL_CONFLICT = { conflict: 'WORK_PACKAGE_LOCAL_CONFLICT' };

interface Deps {
  store: WorkPackageStore;
  executions: Pick<
    ExecutionPreparation,
    | 'assertExecutionNotAcceptedSince'
    | 'removeReopenedExecutionCopy'
    | 'updateExecutionCopyAfterServerChange'
    | 'prepareNewExecutions'
    | 'prepareExecution'
    | 'downloadMissingFormImages'
    | 'removeExecutionCopyUnlessBegun'
  >;
}

export interface ReceivedItem {
  item: WorkPackageItem;
  page: Pick<WorkPackagePage, 'snapshots' | 'structures'>;
  binding: OfflineBinding;
  /** Whether the phone already had the execution when the page arrived. */
  isHeld: boolean;
  /**
   * Time of the request, by `performance.now()`. Executions that the server has accepted since are outdated on this
   * page.
   */
  requestedAt: number;
}

/**
 * Stores all executions that are new to the phone and can be filled offline, usually most of a page, in one
 * transaction. If one fails, stores none and returns an empty list: the caller then stores each by itself, which shows
 * the one that fails.
 */
export async function storeNewExecutions(
  identity: OfflineIdentity,
  arrived: readonly ReceivedItem[],
  { executions }: Deps,
): Promise<WorkItem[]> {
  const fresh = arrived.filter(({ item, isHeld }) => !isHeld && item.operational.state === 'READY');
  const [first] = fresh;
  if (!first) return [];
  try {
    const delivered = fresh.map((received) => {
      executions.assertExecutionNotAcceptedSince(identity, received.item.id, received.requestedAt);
      return buildExecutionToPrepare(received, buildExecutionStructure(received));
    });
    await executions.prepareNewExecutions(identity, delivered, first.binding);
    return delivered.map(({ workItem }) => workItem);
  } catch {
    return [];
  }
}

/** Stores the execution. Null if the worker has discarded it on this phone. */
export async function storeDownloadedExecution(
  identity: OfflineIdentity,
  received: ReceivedItem,
  deps: Deps,
): Promise<WorkItem | null> {
  const structure = buildExecutionStructure(received);
  const { id } = received.item;
  deps.executions.assertExecutionNotAcceptedSince(identity, id, received.requestedAt);
  if (received.item.operational.state === 'READY') {
    return prepareDownloadedExecution(identity, received, structure, deps);
  }
  const item = await buildReadOnlyWorkItem(identity, received, structure, deps);
  await deps.store.writeItem(identity, item);
  return item;
}

/** Adds the form and its sections, which a page contains only once for all executions that share them. */
export function buildExecutionStructure({
  item,
  page,
}: Pick<ReceivedItem, 'item' | 'page'>): ExecutionStructure {
  const ref = item.snapshot_ref ?? '';
  const sent = { ...item.structure.execution, formulario_snapshot: page.snapshots[ref] };
  const execution = parse(executionRecord, sent) ?? throwCoded('WORK_PACKAGE_ENTRY_INVALID');
  return { execution, sections: parseSnapshotSections(page.structures[ref]) };
}

async function prepareDownloadedExecution(
  identity: OfflineIdentity,
  received: ReceivedItem,
  structure: ExecutionStructure,
  { store, executions }: Deps,
): Promise<WorkItem | null> {
  const { item, binding, isHeld, requestedAt } = received;
  const storeAsReadOnly = async (
    restriction: { conflict?: string; eligibilityCode?: string },
    failed = false,
  ) => {
    const kept = buildWorkItem(item, binding, { structure, ...restriction });
    const stored = failed ? { ...kept, preparation_failed: true as const } : kept;
    await store.writeItem(identity, stored);
    return stored;
  };
  try {
    if (isHeld) await executions.removeReopenedExecutionCopy(identity, item.id, requestedAt);
    const delivered = buildExecutionToPrepare(received, structure);
    const { reused } = await executions.prepareExecution(identity, delivered, { binding, isHeld });
    // if the execution was prepared anew, the item was stored together with it
    if (!reused) return delivered.workItem;
    const kept = await restoreLostImages(identity, delivered.workItem, executions);
    await store.writeItem(identity, kept);
    return kept;
  } catch (failure) {
    const code = errorCodeOf(failure);
    if (code === 'LOCALFIRST_DISCARDED') return null;
    if (WORK_PACKAGE_DEFERRED_PREPARATION_CODES.includes(code))
      return storeAsReadOnly({ eligibilityCode: code }, true);
    if (isHeld && (code === LOCAL_CONFLICT.conflict || isDamagedRecordsErrorCode(code))) {
      const hasMadeRoom = await executions.removeExecutionCopyUnlessBegun(identity, item.id, requestedAt);
      if (!hasMadeRoom) return storeAsReadOnly(LOCAL_CONFLICT);
      return prepareDownloadedExecution(identity, { ...received, isHeld: false }, structure, {
        store,
        executions,
      });
    }
    if (isDamagedRecordsErrorCode(code) || EXECUTION_ERROR_CODES.test(code))
      return storeAsReadOnly({ eligibilityCode: code });
    throw failure;
  }
}

function buildExecutionToPrepare(
  { item, binding }: ReceivedItem,
  structure: ExecutionStructure,
): DownloadedExecution & { workItem: WorkItem } {
  const { preparation } = item.operational;
  if (!preparation) throwCoded('WORK_PACKAGE_PREPARATION_INVALID');
  const questions = buildPreparationPayloads(item, structure.execution.formulario_snapshot, binding);
  return { structure, preparation, questions, workItem: buildWorkItem(item, binding) };
}

/**
 * Builds the item of an execution that the server offers only for reading. If the worker has begun it on this phone, it
 * may stay fillable, or become a conflict.
 */
async function buildReadOnlyWorkItem(
  identity: OfflineIdentity,
  { item, binding, isHeld, requestedAt }: ReceivedItem,
  structure: ExecutionStructure,
  { executions }: Deps,
): Promise<WorkItem> {
  const received = buildWorkItem(item, binding, { structure });
  const settleLocalCopy = async () =>
    (await executions
      .updateExecutionCopyAfterServerChange(identity, structure, requestedAt)
      .catch(fallbackIfDamaged(null))) ??
    ((await executions.removeExecutionCopyUnlessBegun(identity, item.id, requestedAt))
      ? 'GONE'
      : LOCAL_CONFLICT);
  const outcome = isHeld ? await settleLocalCopy() : 'GONE';
  if (outcome === 'GONE') return received;
  if (outcome === 'STAYS') {
    return restoreLostImages(
      identity,
      { ...received, operational: 'READY', eligibility_code: null },
      executions,
    );
  }
  return buildWorkItem(item, binding, { structure, ...outcome });
}

/** Downloads lost images of the phone's copy, or marks the item for another try. */
async function restoreLostImages(
  identity: OfflineIdentity,
  item: WorkItem,
  executions: Deps['executions'],
): Promise<WorkItem> {
  const isWhole = await executions.downloadMissingFormImages(identity, item.id);
  return isWhole ? item : { ...item, preparation_failed: true };
}

/** Builds what the server would return for each question, to save one request per question. */
export function buildPreparationPayloads(
  { id, operational }: WorkPackageItem,
  snapshot: RawFormSnapshot | null,
  { issuer, deviceId }: OfflineBinding,
): QuestionPreparation[] {
  const { preparation } = operational;
  if (!preparation) throwCoded('WORK_PACKAGE_PREPARATION_INVALID');
  if (!snapshot) throwCoded('WORK_PACKAGE_SNAPSHOT_INVALID');
  const questions = activeSectionsAndQuestions(parseFormSnapshot(snapshot).secoes).flatMap(
    (section) => section.questions,
  );
  if (questions.length !== preparation.question_ids.length) throwCoded('WORK_PACKAGE_PREPARATION_INVALID');
  const { base_revision, snapshot_digest, receipt_budget } = preparation;
  return questions.map((question) => ({
    protocol: 2,
    pending_start: true,
    start_contract: 1,
    answer_type: question.tipo_pergunta_codigo,
    execution_id: id,
    question_id: canonicalId(question),
    server_issuer: issuer,
    device_id: deviceId,
    base_revision,
    snapshot_digest,
    receipt_budget,
    formulario_snapshot: snapshot,
    respostas: [],
    question,
    answer: null,
  }));
}
