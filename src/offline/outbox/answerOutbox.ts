/**
 * Lets workers fill executions without a connection if these were opened on this phone before. Each answer is sent
 * separately. Executions of the work package are handled by `localFirst/` instead.
 */
import { assertOfflineAnswerPayload, canonicalizeAnswerOptions } from '../../form/answerChecks';
import { type OfflineProtocol, offlineProtocolFor } from '../../form/offlineEligibility';
import type {
  AnswerPayload,
  ExecutionAnswer,
  ExecutionStructure,
  MediaItem,
} from '../../form/records/executionRecords';
import type { FormQuestion } from '../../form/records/formRecords';
import { OutboxError } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import type { EvidenceQueueItem } from '../evidence/evidenceRecords';
import type { LocalExecutionView } from '../localFirst/runner/displayedExecution';
import type { SyncTotals } from '../localFirst/runner/queueSync';
import type { VaultAccess } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { AnswerDelivery, type OutboxDeps, runOutboxTransaction } from './answerDelivery';
import { isAnswerOfEndedExecution } from './answerSending';
import { addSentMediaToCache, readCachedMedia, writeCachedMedia } from './cachedMedia';
import { enqueueOutboxOperation, updateRefusalHistories } from './outboxOperations';
import {
  type OfflineAnswerOperation,
  OUTBOX_GRANT_KEY,
  type OutboxPreparation,
  runnerStructureKey,
} from './outboxRecords';
import {
  buildOfflineAnswerPreparation,
  type OfferedPreparation,
  putVaultEntry,
  readOutboxOperations,
  writeOfflineAnswerPreparation,
  writeOutbox,
} from './outboxStorage';
import { mergeCachedAndUnsentAnswers, replaceCachedAnswer } from './outboxView';
import { listRefusedAnswers, type RefusedAnswers } from './refusedAnswers';
import {
  allQuestions,
  assertOutboxPermission,
  canFillOffline,
  findCachedExecution,
  findOfflineAnswerPreparation,
  isCachedExecutionCurrent,
  isPreparationUsableForQuestion,
  type OutboxTransaction,
  readCachedStructure,
  verifyOutboxReadiness,
} from './runnerStructures';

/**
 * Must agree with the stored preparation, or assertRequestMatchesPreparation refuses it: a null
 * responseId goes with POST, an existing one with PUT. baseRevision may be left out, and then only
 * the response and the method are compared.
 */
export interface AnswerRequest {
  executionId: string;
  questionId: string;
  responseId: string | null;
  method: 'POST' | 'PUT';
  payload: AnswerPayload;
  baseRevision?: string;
}

const NOT_AVAILABLE = 'Armazenamento nativo indisponível.';
/**
 * ISO strings in UTC have a fixed layout, so comparing two of them with > also compares the times.
 * cacheRunnerStructure relies on this.
 */
const now = () => new Date().toISOString();

/** Also implemented by the wrapper that starts executions offline. */
export type AnswerOutbox = Pick<OfflineAnswerOutbox, keyof OfflineAnswerOutbox>;

/**
 * The outbox list is read and written back as a whole, so a method that changes it does both
 * within one runOutboxTransaction call. The third argument of that call is the vault access that
 * the step needs: 'local', 'unlock' or 'confirmed'. Where the phone has no supported storage, some
 * methods throw NOT_SUPPORTED, while others return an empty result or do nothing, so that online
 * use can go on.
 */
export class OfflineAnswerOutbox {
  /**
   * Shared by all methods here: the same instance loads the outbox for changes and sends it in
   * sync, and hasActiveSync asks it too.
   */
  private readonly delivery: AnswerDelivery;

  constructor(private readonly deps: OutboxDeps) {
    this.delivery = new AnswerDelivery(deps);
  }

  hasActiveSync(): boolean {
    return this.delivery.hasActiveSync();
  }

  readLocalExecutionView(identity: OfflineIdentity, executionId: string): Promise<LocalExecutionView> {
    this.assertOutboxSupported();
    return runOutboxTransaction(this.deps, identity, 'local', (tx) =>
      mergeCachedAndUnsentAnswers(tx, executionId),
    );
  }

  /** Leaves out executions that can't be shown. */
  async listLocalExecutionViews(identity: OfflineIdentity, executionIds: readonly string[]) {
    const views: Record<string, LocalExecutionView> = {};
    // An empty request returns before a transaction is opened, so the vault isn't touched for
    // nothing.
    if (!this.deps.isSupported() || executionIds.length === 0) return views;
    return runOutboxTransaction(this.deps, identity, 'local', async (tx) => {
      for (const id of executionIds) {
        // The catch belongs to the single execution: one copy that can't be read is skipped, and
        // the views of the others are still returned.
        const view = await mergeCachedAndUnsentAnswers(tx, id).catch(() => null);
        if (view) views[id] = view;
      }
      return views;
    });
  }

  async getActiveGrant(identity: OfflineIdentity): Promise<string | null> {
    if (!this.deps.isSupported()) return null;
    // An empty grant is reported as null, so callers have one value to check for.
    return runOutboxTransaction(this.deps, identity, 'confirmed', async ({ unlock }) => unlock.grant || null);
  }

  /** The grant is used if the vault is later opened without a new one. */
  async saveGrant(identity: OfflineIdentity, grant: string): Promise<void> {
    if (!this.deps.isSupported()) return;
    await runOutboxTransaction(this.deps, identity, 'unlock', ({ vault }) =>
      vault.put(OUTBOX_GRANT_KEY, { grant, savedAt: now() }),
    );
  }

  async hasCurrentExecutionCopy(identity: OfflineIdentity, structure: ExecutionStructure): Promise<boolean> {
    if (!this.deps.isSupported()) return false;
    return runOutboxTransaction(this.deps, identity, 'confirmed', (tx) =>
      isCachedExecutionCurrent(tx, structure),
    );
  }

  /**
   * Fails if the phone's copy is newer: if answers wait in the outbox (protocol 2), or if one was sent after `askedAt`,
   * the time when the structure was requested.
   */
  async cacheRunnerStructure(
    identity: OfflineIdentity,
    structure: ExecutionStructure,
    preparations: readonly OfferedPreparation[] = [],
    askedAt = now(),
  ): Promise<void> {
    if (!this.deps.isSupported()) return;
    const { execution } = structure;
    const isKept = await runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      // The checks from here on throw before anything is written, so a structure that is refused
      // leaves the earlier copy as it was.
      assertOutboxPermission(tx, execution.status);
      if (!canFillOffline(structure))
        throwOutboxError('OFFLINE_EXECUTION_UNSUPPORTED', 'Estado sem suporte offline.');
      const protocol = offlineProtocolFor(structure);
      if (!protocol)
        throwOutboxError('OFFLINE_QUESTION_UNSUPPORTED', 'Formulário sem contrato offline para este APK.');
      // An execution that names no empresa_id passes; only a different one is refused.
      if (execution.empresa_id && execution.empresa_id !== identity.empresaId) {
        throwOutboxError('OFFLINE_IDENTITY_MISMATCH', 'Estrutura pertence a outro Portal.');
      }
      // A confirmed answer counts by its time, an unsent one by protocol, whether the new
      // structure or the waiting answer uses 2. For a structure requested at 10:00:00, an answer
      // confirmed at 10:00:03 is newer and keeps the phone's copy, while one confirmed at 09:59:50
      // doesn't. Without askedAt, the time of the call is used. An unsent answer of protocol 1
      // doesn't prevent replacement by a structure of protocol 1.
      const isNewer = ({ state, updated_at, ...operation }: OfflineAnswerOperation) =>
        state === 'CONFIRMED' ? updated_at > askedAt : protocol === 2 || operation.protocol === 2;
      // One newer answer is enough to keep the whole copy, as structures are replaced only as a
      // unit. Answers of other executions don't matter.
      const isKept = (await this.delivery.loadOutbox(tx)).some(
        (operation) => operation.execution_id === execution.id && isNewer(operation),
      );
      if (isKept) {
        // the server has just sent the execution, so this user has access to it again
        await setCachedExecutionBlocked(tx, execution.id, false);
        // Returned rather than thrown, so that the transaction ends normally with the block
        // lifted. The error follows outside, once the transaction is over.
        return true;
      }
      // Replaces the whole entry, so a block that was set on the earlier copy ends here as well.
      // The identity is stored beside the structure.
      await putVaultEntry(tx, runnerStructureKey(execution.id), { ...identity, structure, blocked: false });
      // Goes through the questions of the form, not through the offers, so that a question without
      // a matching offer is handled too. Offers for questions that the form doesn't have are
      // ignored.
      for (const question of allQuestions(structure)) {
        const offer = preparations.find((offered) =>
          isServerPreparationForQuestion(offered, question, protocol),
        );
        const preparation =
          offer &&
          buildOfflineAnswerPreparation(execution.id, protocol, offer, execution.status === 'PENDENTE');
        // Null is written where the server offered nothing usable. Otherwise a preparation from
        // the earlier structure could stay and give the next answer an outdated base revision.
        await writeOfflineAnswerPreparation(tx, execution.id, question.id, protocol, preparation ?? null);
      }
      return false;
    });
    if (isKept) {
      throw new OutboxError(
        'OFFLINE_PENDING_OPERATIONS',
        'Respostas locais preservadas; sincronize antes de substituir o snapshot.',
      );
    }
  }

  async readRunnerStructure(identity: OfflineIdentity, executionId: string): Promise<ExecutionStructure> {
    this.assertOutboxSupported();
    return runOutboxTransaction(this.deps, identity, 'unlock', (tx) => readCachedStructure(tx, executionId));
  }

  async readPreparedRunnerStructureLocally(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<ExecutionStructure> {
    this.assertOutboxSupported();
    // Unlike readRunnerStructure, this asks only for 'local' access, and it returns the structure
    // only if verifyOutboxReadiness accepts it; a copy that isn't ready rejects.
    return runOutboxTransaction(this.deps, identity, 'local', (tx) => verifyOutboxReadiness(tx, executionId));
  }

  async verifyRunnerOfflineReady(identity: OfflineIdentity, executionId: string): Promise<void> {
    // Readiness is told by the promise alone: it resolves if the execution can be filled offline
    // and otherwise rejects with the reason. The structure itself is dropped.
    await runOutboxTransaction(this.deps, identity, 'unlock', (tx) => verifyOutboxReadiness(tx, executionId));
  }

  /** Stores the photos, files and signatures that the server has just listed. */
  async cacheMedia(
    identity: OfflineIdentity,
    executionId: string,
    media: readonly MediaItem[],
  ): Promise<void> {
    if (!this.deps.isSupported()) return;
    await runOutboxTransaction(this.deps, identity, 'local', (tx) =>
      writeCachedMedia(tx, executionId, media),
    );
  }

  /** Adds a file that was uploaded from this phone, so that the form also shows it without a connection. */
  async cacheSentMedia(identity: OfflineIdentity, item: EvidenceQueueItem, media: MediaItem): Promise<void> {
    if (!this.deps.isSupported()) return;
    await runOutboxTransaction(this.deps, identity, 'local', (tx) => addSentMediaToCache(tx, item, media));
  }

  async readMedia(identity: OfflineIdentity, executionId: string): Promise<MediaItem[] | undefined> {
    if (!this.deps.isSupported()) return undefined;
    return runOutboxTransaction(this.deps, identity, 'local', (tx) => readCachedMedia(tx, executionId));
  }

  /** With `statusById`, returns only executions that have the same status on the phone. */
  async listReadyExecutionIds(
    identity: OfflineIdentity,
    executionIds: readonly string[],
    statusById?: Readonly<Record<string, string>>,
  ): Promise<string[]> {
    if (!this.deps.isSupported() || executionIds.length === 0) return [];
    return runOutboxTransaction(this.deps, identity, 'unlock', async (tx) => {
      const ready: string[] = [];
      // The set checks an id given twice only once and keeps the order of first appearance: ['a',
      // 'b', 'a'] gives at most ['a', 'b'].
      for (const id of new Set(executionIds)) {
        // A failed check means "not ready" for this id and must not end the loop for the others.
        const structure = await verifyOutboxReadiness(tx, id).catch(() => null);
        // An id that is missing from statusById has the status undefined there, which equals no
        // stored status, so the execution is left out. Without the map, being ready is enough.
        if (structure && (!statusById || statusById[id] === structure.execution.status)) ready.push(id);
      }
      return ready;
    });
  }

  async readRunnerPresentation(identity: OfflineIdentity, executionId: string) {
    this.assertOutboxSupported();
    // Both parts come from one transaction. A failed readiness check is returned as a value
    // instead of thrown, so the caller still gets the waiting answers along with the reason why
    // the form can't be filled.
    return runOutboxTransaction(this.deps, identity, 'local', async (tx) => ({
      operations: (await readOutboxOperations(tx)).filter(
        (operation) => operation.execution_id === executionId,
      ),
      readinessError: await verifyOutboxReadiness(tx, executionId).then(
        () => null,
        (failure: unknown) => failure,
      ),
    }));
  }

  /**
   * Keeps the copy and only marks it. While it is marked, getPreparation returns null; the mark
   * goes when cacheRunnerStructure next gets the execution from the server.
   */
  async blockRunnerStructure(identity: OfflineIdentity, executionId: string): Promise<void> {
    await runOutboxTransaction(this.deps, identity, 'unlock', (tx) =>
      setCachedExecutionBlocked(tx, executionId, true),
    );
  }

  async listRefusedAnswers(identity: OfflineIdentity): Promise<RefusedAnswers[]> {
    if (!this.deps.isSupported()) return [];
    return runOutboxTransaction(this.deps, identity, 'local', listRefusedAnswers);
  }

  /**
   * Returns the form of an ended execution, so that the worker can read the answers that weren't sent; null if it
   * hasn't ended. `isKnownToHaveEnded`: refused photos have shown it already.
   */
  async readEndedExecution(
    identity: OfflineIdentity,
    executionId: string,
    isKnownToHaveEnded = false,
  ): Promise<ExecutionStructure | null> {
    if (!this.deps.isSupported()) return null;
    return runOutboxTransaction(this.deps, identity, 'local', async (tx) => {
      // If the end is already known, the outbox isn't read at all. Otherwise one answer of this
      // execution that isAnswerOfEndedExecution recognizes is proof enough.
      const isEnded =
        isKnownToHaveEnded ||
        (await readOutboxOperations(tx)).some(
          (operation) => operation.execution_id === executionId && isAnswerOfEndedExecution(operation),
        );
      // Null also results if the execution has ended but no copy of it is on the phone. The
      // blocked mark isn't looked at, so the form of a blocked copy can still be read.
      return isEnded ? ((await findCachedExecution(tx, executionId))?.structure ?? null) : null;
    });
  }

  /** Discards answers that the server never accepted before the execution ended. */
  async discardUnsentAnswers(identity: OfflineIdentity, executionId: string): Promise<void> {
    await this.filterOperations(
      identity,
      ({ execution_id, state }) => execution_id !== executionId || state === 'CONFIRMED',
    );
    // Reached only after the shortened list was written; if that fails, the error goes to the
    // caller and no change is reported.
    this.deps.changed(identity);
  }

  /**
   * Called after an answer was saved online. The question can be answered offline again only when the server has sent
   * the new revision.
   */
  async cacheRunnerAnswer(
    identity: OfflineIdentity,
    executionId: string,
    answer: ExecutionAnswer,
  ): Promise<void> {
    if (!this.deps.isSupported()) return;
    // The new answer and the removal of the preparations belong in one transaction: a new answer
    // beside an old preparation would let the next offline answer start from a revision that the
    // server has already left behind.
    await runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      await replaceCachedAnswer(tx, executionId, answer);
      // Preparations are kept per protocol, so both are cleared, whichever one the form uses.
      for (const protocol of [1, 2] as const) {
        await writeOfflineAnswerPreparation(tx, executionId, answer.pergunta_id, protocol, null);
      }
    });
  }

  /**
   * Called after a newer answer was saved directly on the server. Removes all older answers to the question, even
   * confirmed ones, so that none replaces the new one.
   */
  async dropReplacedAnswers(
    identity: OfflineIdentity,
    executionId: string,
    questionId: string,
  ): Promise<void> {
    await this.filterOperations(
      identity,
      ({ execution_id, question_id }) => execution_id !== executionId || question_id !== questionId,
    );
  }

  /**
   * The condition names what stays, so callers state the opposite of what they remove. When
   * discardUnsentAnswers is called for execution A, a PENDING answer of A goes, while a CONFIRMED
   * answer of A and all answers of B stay.
   */
  private async filterOperations(
    identity: OfflineIdentity,
    isKept: (operation: OfflineAnswerOperation) => boolean,
  ) {
    return runOutboxTransaction(this.deps, identity, 'confirmed', async (tx) => {
      const operations = await this.delivery.loadOutbox(tx);
      await writeOutbox(tx, operations.filter(isKept));
    });
  }

  /** Never asks for the screen lock by default, as most callers only count. */
  async getQueue(
    identity: OfflineIdentity,
    access: VaultAccess = 'local',
  ): Promise<OfflineAnswerOperation[]> {
    if (!this.deps.isSupported()) return [];
    return runOutboxTransaction(this.deps, identity, access, (tx) => this.delivery.loadOutbox(tx));
  }

  async getOperationsForExecution(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<OfflineAnswerOperation[]> {
    // Asks for 'unlock', not for the 'local' default of getQueue, since the answers themselves are
    // wanted here and not just their number.
    const operations = await this.getQueue(identity, 'unlock');
    return operations.filter((operation) => operation.execution_id === executionId);
  }

  async registerPreparation(
    identity: OfflineIdentity,
    offer: OfferedPreparation & { executionId: string },
  ): Promise<void> {
    if (!this.deps.isSupported()) return;
    // An offer that names no protocol is stored under protocol 1, the same default that
    // getPreparation uses for reading.
    const { executionId, questionId, protocol = 1 } = offer;
    await runOutboxTransaction(this.deps, identity, 'unlock', (tx) =>
      writeOfflineAnswerPreparation(
        tx,
        executionId,
        questionId,
        protocol,
        buildOfflineAnswerPreparation(executionId, protocol, offer, false),
      ),
    );
  }

  /**
   * Returns the revision and the answer that the next answer is based on; null if the outbox can't take it, as while the
   * phone's copy is blocked.
   */
  async getPreparation(
    identity: OfflineIdentity,
    executionId: string,
    questionId: string,
    protocol: OfflineProtocol = 1,
  ): Promise<OutboxPreparation | null> {
    if (!this.deps.isSupported()) return null;
    return runOutboxTransaction(this.deps, identity, 'unlock', async (tx) => {
      const preparation = await findOfflineAnswerPreparation(tx, executionId, questionId, protocol);
      // The copy is looked up only if there is a preparation; without one, the result is null
      // anyway.
      const copy = preparation && (await findCachedExecution(tx, executionId));
      // Only an existing copy can be blocked. If none is stored, the preparation is still
      // returned, with undefined as the cached answer.
      if (copy?.blocked) return null;
      const answers = copy?.structure.execution.respostas ?? [];
      const answer = answers.find(({ pergunta_id }) => pergunta_id === questionId);
      // The preparation is spread last, so an `answer` key of its own takes precedence over the
      // answer from the cached structure.
      return preparation && { answer, ...preparation };
    });
  }

  async saveAnswerOffline(
    identity: OfflineIdentity,
    request: AnswerRequest,
  ): Promise<OfflineAnswerOperation> {
    if (!this.deps.isSupported()) throwOutboxError('NOT_SUPPORTED', 'Armazenamento offline não habilitado.');
    const { executionId, questionId, payload } = request;
    // Every check and the write share one transaction. A check that throws comes before
    // writeOutbox, so a refused answer leaves the queue unchanged.
    return runOutboxTransaction(this.deps, identity, 'unlock', async (tx) => {
      const structure = await readCachedStructure(tx, executionId);
      assertOutboxPermission(tx, structure.execution.status, true);
      const protocol = offlineProtocolFor(structure);
      const question = allQuestions(structure).find(({ id }) => id === questionId);
      // Under protocol 1 only short texts can wait in the outbox; under protocol 2 the question
      // type is left to assertAnswerSupported.
      if (!question || !protocol || (protocol === 1 && question.tipo_pergunta_codigo !== 'TEXTO_CURTO')) {
        throwOutboxError('OFFLINE_QUESTION_UNSUPPORTED', 'Pergunta sem suporte offline neste snapshot.');
      }
      assertAnswerSupported(question, payload, protocol);
      const preparation = await findOfflineAnswerPreparation(tx, executionId, questionId, protocol);
      // Also turns down a preparation that exists but no longer fits the question, the protocol or
      // the status of the execution. To the worker this is the same as having none: a connection
      // is needed first.
      if (!isPreparationUsableForQuestion(preparation, question, protocol, structure.execution.status)) {
        throwOutboxError(
          'OFFLINE_PREPARATION_MISSING',
          'Esta pergunta não possui preparação offline registrada. Conecte-se para inicializar a revisão-base.',
        );
      }
      assertRequestMatchesPreparation(request, preparation);
      // The response id and the base revision are taken from the preparation, not from the
      // request, which may omit the revision. The call returns the complete new list for writing
      // and the single operation for the caller.
      const { operations, operation } = enqueueOutboxOperation(
        await this.delivery.loadOutbox(tx),
        {
          protocol,
          answerType: question.tipo_pergunta_codigo,
          executionId,
          questionId,
          responseId: preparation.response_id,
          payload: protocol === 2 ? canonicalizeAnswerOptions(question, payload) : payload,
          baseRevision: preparation.base_revision,
          pendingStart: preparation.pending_start,
        },
        now(),
      );
      // Replaces the stored list, so the list must have been loaded in this same transaction; an
      // older one would undo changes made in between.
      await writeOutbox(tx, operations);
      return operation;
    });
  }

  /** Lets the next run retry refused answers without backoff, either of the given executions or of all. */
  async resetBackoff(identity: OfflineIdentity, executionIds?: readonly string[]): Promise<void> {
    if (!this.deps.isSupported()) return;
    await runOutboxTransaction(this.deps, identity, 'local', async (tx) => {
      // Without a list, `includes` isn't called and every execution is meant. An empty list, by
      // contrast, means none.
      const isMeant = (id: string) => executionIds?.includes(id) ?? true;
      // Returning undefined drops the refusal history of an answer, returning `refused` keeps it.
      // The answers themselves stay in the queue.
      const rested = updateRefusalHistories(
        await this.delivery.loadOutbox(tx),
        (refused, { execution_id }) => (isMeant(execution_id) ? undefined : refused),
      );
      // Without a changed list there is nothing to store, so the write is skipped.
      if (rested) await writeOutbox(tx, rested);
    });
  }

  sync(identity: OfflineIdentity, options?: { onlyNews: boolean }): Promise<SyncTotals> {
    return this.delivery.sendOutboxAnswers(identity, options);
  }

  private assertOutboxSupported(): void {
    if (!this.deps.isSupported()) throwOutboxError('NOT_SUPPORTED', NOT_AVAILABLE);
  }
}

/**
 * The declared return type `never` tells TypeScript that code after a call isn't reached. That is
 * why saveAnswerOffline can use `question` and `protocol` without further null checks.
 */
function throwOutboxError(code: string, message: string): never {
  throw new OutboxError(code, message, true);
}

async function setCachedExecutionBlocked(
  tx: OutboxTransaction,
  executionId: string,
  blocked: boolean,
): Promise<void> {
  const record = await findCachedExecution(tx, executionId);
  // Changes an existing record only: the structure and the identity are carried over, and nothing
  // is created for an execution that isn't on the phone.
  if (record) await putVaultEntry(tx, runnerStructureKey(executionId), { ...record, blocked });
}

/**
 * A malformed base revision counts as no offer. For a protocol 1 form, the protocol and answer
 * type stated in the offer don't matter; for protocol 2, both must match, so an offer without a
 * protocol is passed over there.
 */
const isServerPreparationForQuestion = (
  offer: OfferedPreparation,
  question: FormQuestion,
  protocol: OfflineProtocol,
) =>
  offer.questionId === question.id &&
  isSha256Hex(offer.baseRevision) &&
  (protocol === 1 || (offer.protocol === 2 && offer.answerType === question.tipo_pergunta_codigo));

function assertAnswerSupported(
  question: FormQuestion,
  payload: AnswerPayload,
  protocol: OfflineProtocol,
): void {
  // Protocol 1 is checked by key names alone: { pergunta_id, valor_texto } passes, while a third
  // key is refused even if its value is null.
  if (protocol === 2) assertOfflineAnswerPayload(question, payload);
  else if (Object.keys(payload).some((key) => key !== 'pergunta_id' && key !== 'valor_texto')) {
    throwOutboxError('OFFLINE_PAYLOAD_UNSUPPORTED', 'Resposta fora do contrato de texto curto.');
  }
}

function assertRequestMatchesPreparation(
  { baseRevision, responseId, method }: AnswerRequest,
  preparation: OutboxPreparation,
): void {
  // Guards against saving an answer that was written on top of another revision than the one the
  // phone would send it with.
  if (baseRevision && baseRevision !== preparation.base_revision) {
    throwOutboxError('OFFLINE_PREPARATION_MISMATCH', 'Revisão-base diferente da preparação local.');
  }
  // With response_id 'r1' in the preparation, only PUT with responseId 'r1' passes; with null,
  // only POST with null. A form that was opened before the response came into being is thus
  // refused instead of creating a second one.
  const expectedMethod = preparation.response_id ? 'PUT' : 'POST';
  if (responseId !== preparation.response_id || method !== expectedMethod) {
    throwOutboxError('OFFLINE_PREPARATION_MISMATCH', 'Resposta diferente da preparação local.');
  }
}
