/**
 * What becomes of each execution that the work package brings: it can be filled on this phone, it can only be seen,
 * or it contradicts what the worker has already done to it here. An execution that can't be prepared for a reason of
 * its own keeps nobody from getting the others.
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
import { fallbackIfDamaged, isDamageCode } from '../localFirst/records/errorCodes';
import type { QuestionPreparation } from '../localFirst/records/prepared';
import type { DeliveredExecution, ExecutionPreparation } from '../localFirst/runner/preparation';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { WorkPackageStore } from './workPackageStore';
import { buildWorkItem, type WorkItem } from './workRecords';

/** What stopped this preparation may be gone the next time: an image, or the phone's own storage. */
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

/** Reasons that lie in the execution itself: it can be seen here, and filled with a connection. */
const OWN_REASONS =
  /^(START2_(\w+_INVALID|INVALID_RECORD|SNAPSHOT_MISMATCH|FORM_UNSUPPORTED|PREPARATION_INCOMPLETE|JSON_LIMIT)|LOCALFIRST_(PREFLIGHT_MISMATCH|PREPARATION_INVALIDATED|FINISH_DENIED|STRUCTURE_INVALID|GEO_UNSUPPORTED|LEGACY_START2_PRESENT|LEGACY_OUTBOX_PRESENT))$/;

/** What lies on the phone contradicts the server, or can't be read any more: nobody can tell whether it does. */
const LOCAL_CONFLICT = { conflict: 'WORK_PACKAGE_LOCAL_CONFLICT' };

interface Deps {
  store: WorkPackageStore;
  executions: Pick<
    ExecutionPreparation,
    | 'assertNotAcceptedSince'
    | 'removeReopenedCopy'
    | 'resolveServerChange'
    | 'prepareNewExecutions'
    | 'prepareFromPackage'
    | 'downloadMissingImages'
    | 'removeCopyUnlessBegun'
  >;
}

export interface ReceivedItem {
  item: WorkPackageItem;
  page: Pick<WorkPackagePage, 'snapshots' | 'structures'>;
  place: OfflineBinding;
  /** Whether the phone held the execution when the page came. */
  isHeld: boolean;
  /** On the page's own clock: what the server settled later isn't in it yet. */
  requestedAt: number;
}

/**
 * Stores those that can be filled here and are new to the phone, as most of a page are, all at once. Returns none of
 * them when one can't be stored: each by itself shows which one that is, and why.
 */
export async function receiveNew(
  identity: OfflineIdentity,
  arrived: readonly ReceivedItem[],
  { executions }: Deps,
): Promise<WorkItem[]> {
  const fresh = arrived.filter(({ item, isHeld }) => !isHeld && item.operational.state === 'READY');
  const [first] = fresh;
  if (!first) return [];
  try {
    const delivered = fresh.map((received) => {
      executions.assertNotAcceptedSince(identity, received.item.id, received.requestedAt);
      return deliveredExecution(received, structureOf(received));
    });
    await executions.prepareNewExecutions(identity, delivered, first.place);
    return delivered.map(({ workItem }) => workItem);
  } catch {
    return [];
  }
}

/** Stores the execution. Null for one that the worker has discarded on this phone. */
export async function receiveItem(
  identity: OfflineIdentity,
  received: ReceivedItem,
  deps: Deps,
): Promise<WorkItem | null> {
  const structure = structureOf(received);
  const { id } = received.item;
  deps.executions.assertNotAcceptedSince(identity, id, received.requestedAt);
  if (received.item.operational.state === 'READY') {
    return prepareItem(identity, received, structure, deps);
  }
  const item = await keepAsReceived(identity, received, structure, deps);
  await deps.store.writeItem(identity, item);
  return item;
}

/** Form and sections travel once on a page, for all executions that share them. */
export function structureOf({ item, page }: Pick<ReceivedItem, 'item' | 'page'>): ExecutionStructure {
  const ref = item.snapshot_ref ?? '';
  const sent = { ...item.structure.execution, formulario_snapshot: page.snapshots[ref] };
  const execution = parse(executionRecord, sent) ?? throwCoded('WORK_PACKAGE_ENTRY_INVALID');
  return { execution, sections: parseSnapshotSections(page.structures[ref]) };
}

async function prepareItem(
  identity: OfflineIdentity,
  received: ReceivedItem,
  structure: ExecutionStructure,
  { store, executions }: Deps,
): Promise<WorkItem | null> {
  const { item, place, isHeld, requestedAt } = received;
  const onlySeen = async (fate: { conflict?: string; eligibilityCode?: string }, failed = false) => {
    const kept = buildWorkItem(item, place, { structure, ...fate });
    const stored = failed ? { ...kept, preparation_failed: true as const } : kept;
    await store.writeItem(identity, stored);
    return stored;
  };
  try {
    if (isHeld) await executions.removeReopenedCopy(identity, item.id, requestedAt);
    const delivered = deliveredExecution(received, structure);
    const { reused } = await executions.prepareFromPackage(identity, delivered, { place, isHeld });
    // a new preparation has stored it together with the execution
    if (!reused) return delivered.workItem;
    const kept = await withImages(identity, delivered.workItem, executions);
    await store.writeItem(identity, kept);
    return kept;
  } catch (failure) {
    const code = errorCodeOf(failure);
    if (code === 'LOCALFIRST_DISCARDED') return null;
    if (WORK_PACKAGE_DEFERRED_PREPARATION_CODES.includes(code))
      return onlySeen({ eligibilityCode: code }, true);
    if (isHeld && (code === LOCAL_CONFLICT.conflict || isDamageCode(code))) {
      const hasMadeRoom = await executions.removeCopyUnlessBegun(identity, item.id, requestedAt);
      if (!hasMadeRoom) return onlySeen(LOCAL_CONFLICT);
      return prepareItem(identity, { ...received, isHeld: false }, structure, { store, executions });
    }
    if (isDamageCode(code) || OWN_REASONS.test(code)) return onlySeen({ eligibilityCode: code });
    throw failure;
  }
}

function deliveredExecution(
  { item, place }: ReceivedItem,
  structure: ExecutionStructure,
): DeliveredExecution & { workItem: WorkItem } {
  const { preparation } = item.operational;
  if (!preparation) throwCoded('WORK_PACKAGE_PREPARATION_INVALID');
  const questions = buildPreparationPayloads(item, structure.execution.formulario_snapshot, place);
  return { structure, preparation, questions, workItem: buildWorkItem(item, place) };
}

/** The server says that it can only be seen. What the worker has done to it here decides what that means. */
async function keepAsReceived(
  identity: OfflineIdentity,
  { item, place, isHeld, requestedAt }: ReceivedItem,
  structure: ExecutionStructure,
  { executions }: Deps,
): Promise<WorkItem> {
  const received = buildWorkItem(item, place, { structure });
  const settle = async () =>
    (await executions.resolveServerChange(identity, structure, requestedAt).catch(fallbackIfDamaged(null))) ??
    ((await executions.removeCopyUnlessBegun(identity, item.id, requestedAt)) ? 'GONE' : LOCAL_CONFLICT);
  const outcome = isHeld ? await settle() : 'GONE';
  if (outcome === 'GONE') return received;
  if (outcome === 'STAYS') {
    return withImages(identity, { ...received, operational: 'READY', eligibility_code: null }, executions);
  }
  return buildWorkItem(item, place, { structure, ...outcome });
}

/** The worker goes on with the phone's copy, whose images may have got lost. */
async function withImages(
  identity: OfflineIdentity,
  item: WorkItem,
  executions: Deps['executions'],
): Promise<WorkItem> {
  const isWhole = await executions.downloadMissingImages(identity, item.id);
  return isWhole ? item : { ...item, preparation_failed: true };
}

/** What the server would say of each question by itself, without a request for each. */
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
