/**
 * Finishes an execution on the phone: checks required answers and photos, and stores everything in one package that
 * waits for the server and is never changed again. If a check fails, the execution stays open.
 */
import { findPhotoCountViolations, type PhotoViolation } from '../../../form/photoRequirements';
import { normalizeGeolocationCapture } from '../../../form/positions/geolocation';
import { acceptsPhotosOrFiles } from '../../../form/questionTypes';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import { parseFormSnapshot } from '../../../form/records/formRecords';
import type { LocalPackage } from '../../../form/records/uploadRecords';
import { evaluateRulesForAnswers } from '../../../form/rules/evaluation';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { CodedError, throwCoded } from '../../../text/data/codedErrors';
import type { AnswerRecord } from '../records/answer';
import type { DraftCheckpoint } from '../records/draftCheckpoint';
import type { HeadRecord } from '../records/head';
import { addIdToList, addQueuedToFinishedIndex, loadFinishedIndex } from '../records/scopeIndexes';
import { resetBackoff } from './failures';
import { buildFinishRequest } from './sending/dbFirst';
import { loadDraftCheckpoint } from './sending/drafts';
import { buildExecutionPackage, type FilledExecution } from './sending/localPackage';
import type { StoreTransaction } from './transaction';

/** Reports each stage of finishing, to tell a slow phone from one that hangs. */
export type OnFinishStage = (stage: string, count?: number) => void;

/** Lists the questions with missing answers or photos, so that the screen can show them. */
export class UnfinishedError extends CodedError {
  readonly questionIds: string[];
  readonly violations?: PhotoViolation[];

  constructor(
    code: string,
    details: Pick<UnfinishedError, 'questionIds' | 'violations'> & { pendingCount?: number },
  ) {
    super(code);
    this.questionIds = details.questionIds;
    Object.assign(this, details);
  }
}

const MAX_PACKAGE_BYTES = 750_000;
/** Maximum characters of an upload request, as the server takes only 2 MB. */
const MAX_REQUEST_LENGTH = 1_000_000;
/**
 * Limits the index of finished executions, as it must fit into one vault entry: the oldest that were sent are dropped.
 */
const MAX_FINISHED_ROWS = 5000;

/** Only in builds with reconciliation: stores how the worker changed each answer, which is final from then on. */
export type FreezeIntents = (
  tx: StoreTransaction,
  head: HeadRecord,
  answers: readonly AnswerRecord[],
  packet: LocalPackage,
) => Promise<void>;

export async function finalize(
  tx: StoreTransaction,
  onStage: OnFinishStage = () => {},
  position: GeolocationCapture | null = null,
  freezeIntents?: FreezeIntents,
) {
  const finish = normalizeGeolocationCapture(position);
  onStage('SQLCIPHER_TRANSACTION_ENTERED');
  const head = await tx.readEditableExecutionHead();
  tx.assertCanFinishExecutions();
  const filled = await readFilledExecution(tx, head);
  onStage('SQLCIPHER_ANSWERS_READ', filled.answers.length);
  assertFormComplete(filled);

  const finished: HeadRecord = {
    ...head,
    started: true,
    ...(finish && { geolocalizacao_fim: head.geolocalizacao_fim ?? finish }),
  };
  // the server's receipt for the last draft may be missing. It isn't fetched now, as finishing must work without a
  // connection, but before the finish is sent (`getFinishRequest`)
  const draft = await loadDraftCheckpoint(tx, head);
  const packet = buildExecutionPackage({ ...filled, head: finished }, draft || canHaveMedia(filled) ? 2 : 1);
  const isEmpty = packet.answers.length === 0 && !packet.media_items?.length;
  // an execution that came with answers from the server can be finished without a change
  const hasBegun = head.started || (await tx.get(tx.keys.recState)) !== null;
  if (isEmpty || !hasBegun) throwCoded('LOCALFIRST_NOT_STARTED');
  await assertUploadSizeAllowed(tx, head, packet, draft);
  await freezeIntents?.(tx, head, filled.answers, packet);

  const package_digest = await digestCanonicalJson(packet);
  await addFinishedExecutionToQueue(tx);
  tx.put(tx.keys.packet, packet);
  const { package_id, finalized_at } = packet;
  const state = 'AGUARDANDO_SINCRONIZACAO';
  tx.put(tx.keys.head, { ...finished, state, finalized_at, package_id, package_digest } satisfies HeadRecord);
  await tx.addExecutionToActiveIndex();
  onStage('SQLCIPHER_WRITES_ISSUED');
  return {
    packageId: package_id,
    digest: package_digest,
    answered: head.answered,
    total: head.question_ids.length,
  };
}

async function readFilledExecution(tx: StoreTransaction, head: HeadRecord): Promise<FilledExecution> {
  const [prepared, answers, media, pending] = await Promise.all([
    tx.readPreparedRecord(head),
    tx.readAnswers(head),
    tx.readMediaIndex(head),
    tx.readPendingCaptures(head),
  ]);
  if (pending.items.length > 0) {
    const questionIds = [...new Set(pending.items.map(({ question_id }) => question_id))];
    throw new UnfinishedError('LOCALFIRST_MEDIA_PENDING_CUSTODY', {
      questionIds,
      pendingCount: pending.items.length,
    });
  }
  if (answers.filter(({ answered }) => answered).length !== head.answered)
    throwCoded('LOCALFIRST_PROGRESS_INVALID');
  return { head, prepared, answers, media };
}

/** Throws if a required answer or photo is missing. Questions that are hidden by a rule don't count. */
function assertFormComplete({ prepared, answers, media }: FilledExecution): void {
  const given = new Map(
    answers.map(({ question, payload, answered }) => [question.id, answered ? payload : null]),
  );
  const rules = evaluateRulesForAnswers(parseFormSnapshot(prepared.plan.snapshot), given);
  const { applicableQuestionIds: applicable, effectiveRequiredIds: required } = rules;
  const missing = answers.filter(({ question, answered }) => required.has(question.id) && !answered);
  if (missing.length > 0) {
    const questionIds = missing.map(({ question }) => question.id);
    throw new UnfinishedError('LOCALFIRST_REQUIRED_MISSING', { questionIds });
  }
  const violations = findPhotoCountViolations(
    answers.map(({ question }) => question),
    { applicable, required },
    (id) => media.items.filter(({ question_id, tipo }) => question_id === id && tipo === 'FOTO').length,
  );
  if (violations.length > 0) {
    const questionIds = violations.map(({ pergunta_id }) => pergunta_id);
    throw new UnfinishedError('LOCALFIRST_PHOTO_REQUIREMENTS_NOT_MET', { questionIds, violations });
  }
}

const canHaveMedia = ({ answers, media }: FilledExecution) =>
  media.items.length > 0 || answers.some(({ question }) => acceptsPhotosOrFiles(question));

/**
 * Checked while the worker can still shorten answers: in the queue, an execution that is too large would block all
 * others.
 */
async function assertUploadSizeAllowed(
  tx: StoreTransaction,
  head: HeadRecord,
  packet: LocalPackage,
  draft: DraftCheckpoint | null,
): Promise<void> {
  const bytes = new TextEncoder().encode(JSON.stringify(packet)).length;
  if (bytes > MAX_PACKAGE_BYTES) throwCoded('LOCALFIRST_PACKAGE_LIMIT');
  const request = await buildFinishRequest(tx, head, packet, draft);
  if (JSON.stringify(request).length > MAX_REQUEST_LENGTH) throwCoded('LOCALFIRST_PACKAGE_LIMIT');
}

async function addFinishedExecutionToQueue(tx: StoreTransaction): Promise<void> {
  const { executionId } = tx.binding;
  const queue = await tx.readExecutionQueue();
  const index = addQueuedToFinishedIndex(
    loadFinishedIndex(await tx.get(tx.keys.finished), tx.binding),
    queue,
  );
  if (index.rows.some(({ id }) => id === executionId)) throwCoded('LOCALFIRST_ALREADY_FINALIZED');
  const waiting = new Set(queue.ids);
  const surplus = index.rows.length + 1 - MAX_FINISHED_ROWS;
  const kept = index.rows.filter(({ id }, place) => place >= surplus || waiting.has(id));
  const rows = [...kept, { id: executionId, sequence: index.next }];
  tx.put(tx.keys.finished, { ...index, next: index.next + 1, rows });
  tx.put(tx.keys.queue, addIdToList(queue, executionId));
  // refused executions are retried now, as the new one can't be sent before them
  await resetBackoff(tx, queue.ids);
}
