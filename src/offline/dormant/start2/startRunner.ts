/**
 * Executions that a worker starts without a connection. They are prepared online, and then filled on the phone. With
 * the next connection, the first answer starts the execution on the server.
 */
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type { AnswerPayload, ExecutionStructure } from '../../../form/records/executionRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import type { QuestionPreparation } from '../../localFirst/records/prepared';
import { buildStart2Preparation } from '../../localFirst/store/preparing/serverPreparation';
import type { OfflineAnswerOperation, OutboxPreparation } from '../../outbox/outboxRecords';
import type { VaultAccess } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isLocalFirstPreparable } from '../eligibility';
import { fetchExecutionWithFrozenForm } from '../preparation/frozenExecution';
import { prepareOfflineStart } from './prepareStart';
import { saveAnswer } from './startAnswers';
import { type StartDeps, StartJob } from './startJob';
import { conflict } from './startProgress';
import { readStart2Execution, type StartView } from './startView';

/**
 * Keeps nothing between calls except `deps`. Each vault operation gets a new `StartJob` with its
 * own vault session, and the stored context record decides whether an execution belongs here.
 */
export class StartRunner {
  constructor(private readonly deps: StartDeps) {}

  async owns(
    identity: OfflineIdentity,
    executionId: string,
    access: VaultAccess = 'local',
  ): Promise<boolean> {
    // Unsupported identities are answered without a vault transaction.
    if (!this.deps.supported(identity)) return false;
    const held = await new StartJob(this.deps, identity).runTransaction(
      executionId,
      (tx) => tx.get(tx.keys.start2Context),
      access,
    );
    // Only the existence of the record counts, not its state. An execution in conflict is still
    // owned, so its answers don't go to the outbox.
    return held !== null;
  }

  /** Null if the execution wasn't prepared for an offline start. */
  async read(
    identity: OfflineIdentity,
    executionId: string,
    access: VaultAccess = 'local',
  ): Promise<StartView | null> {
    if (!this.deps.supported(identity)) return null;
    return new StartJob(this.deps, identity).runTransaction(executionId, readStart2Execution, access);
  }

  /** Throws if the execution can't be filled now. */
  async verify(identity: OfflineIdentity, executionId: string, access?: VaultAccess): Promise<StartView> {
    // Without an access argument, `read` applies its default 'local'.
    const view = (await this.read(identity, executionId, access)) ?? throwCoded('START2_NOT_PREPARED');
    const { state } = view.records.context;
    // Both states are refused with codes of their own, as a suspension can end but a conflict
    // can't.
    if (state === 'CONFLICT') throwCoded('START2_CONFLICT');
    if (state === 'SUSPENDED') throwCoded('START2_SUSPENDED');
    return view;
  }

  async prepare(identity: OfflineIdentity, executionId: string): Promise<void> {
    const job = new StartJob(this.deps, identity);
    job.assertOnline();
    // An execution that is already prepared skips all requests and is only verified below, so
    // preparing it again never replaces answers on the phone.
    if (!(await this.owns(identity, executionId, 'confirmed'))) {
      const place = await job.runTransaction(executionId, async (tx) => tx.binding, 'confirmed');
      // Kept as a function because it runs twice: once for the data, and once more just before
      // storing.
      const fetchUnlessBegun = () =>
        fetchExecutionWithFrozenForm(job, place, {
          server: this.deps,
          assertPreparable: (fetched) =>
            isLocalFirstPreparable(fetched) || throwCoded('OFFLINE_QUESTION_UNSUPPORTED'),
          // Runs each step directly, with nothing reported about its progress.
          stage: (_, step) => step(),
        });
      const { structure, binding } = await fetchUnlessBegun();
      const { execution } = structure;
      const preparations = await this.requestQuestionPreparations(job, structure);
      // The binding from the fetch is spread last and wins over equal fields of the identity.
      const plan = await buildStart2Preparation({ ...identity, ...binding }, { execution, preparations });
      // the worker may have begun it online while its questions were being prepared
      await fetchUnlessBegun();
      // The requests above take time, so the session and the connection are checked again before
      // anything is stored.
      job.assertOnline();
      // The plan and the structure come from the first fetch; the result of the second is dropped.
      await job.runTransaction(executionId, (tx) => prepareOfflineStart(tx, plan, structure), 'confirmed');
      this.deps.changed(identity);
    }
    await this.verify(identity, executionId);
  }

  private async requestQuestionPreparations(job: StartJob, { execution, sections }: ExecutionStructure) {
    const preparations: QuestionPreparation[] = [];
    const grant = await job.readOfflineGrant(execution.id);
    // One request at a time, in the order of the form and only for active questions. The check
    // before each one stops the loop as soon as the session ends or the connection is lost. A
    // failure leaves nothing stored, as storing comes after the whole list.
    for (const { id } of activeSectionsAndQuestions(sections).flatMap((section) => section.questions)) {
      job.assertOnline();
      const preparation = await this.deps.prepareQuestion(execution.id, id, grant);
      preparations.push(preparation as QuestionPreparation);
    }
    return preparations;
  }

  /** Stores the answer on the phone, and returns the operation that will send it. */
  async save(
    identity: OfflineIdentity,
    executionId: string,
    payload: AnswerPayload,
  ): Promise<OfflineAnswerOperation> {
    const job = new StartJob(this.deps, identity);
    const view = await job.runTransaction(
      executionId,
      async (tx) => {
        // Saving and reading back share one transaction, so the view includes this answer and no
        // other change comes between them.
        await saveAnswer(tx, payload);
        return readStart2Execution(tx);
      },
      'resume',
    );
    this.deps.changed(identity);
    // Takes the latest operation of this question that still has to be sent. With a confirmed
    // operation followed by a pending one, the pending one is returned. An execution without such
    // an operation throws, so the caller never takes the answer for queued.
    const waiting = view?.operations.findLast(
      ({ question_id, state }) => question_id === payload.pergunta_id && state !== 'CONFIRMED',
    );
    return waiting ?? throwCoded('START2_LOCAL_WRITE_NOT_CONFIRMED');
  }

  /** Returns what the next answer to the question must refer to: the server's revision, and the id of its answer. */
  async preparation(
    identity: OfflineIdentity,
    executionId: string,
    questionId: string,
  ): Promise<OutboxPreparation> {
    // A suspended or conflicting execution throws here, before the caller gets a revision to
    // answer with.
    const { records } = await this.verify(identity, executionId, 'resume');
    const { context, preparation, questions } = records;
    const question = preparation.questions.find(({ id }) => id === questionId);
    const record = questions.find(({ question_id }) => question_id === questionId);
    if (!question || !record) return throwCoded('START2_INVALID_QUESTION');
    // Until the question has a revision of its own, the one from the preparation applies. A draft
    // goes before the confirmed answer, as it is what was entered but not queued yet.
    // `pending_start` is present only while there is no receipt.
    return {
      protocol: 2,
      answer_type: question.tipo_pergunta_codigo,
      execution_id: executionId,
      question_id: questionId,
      base_revision: record.revision ?? preparation.base_revision,
      response_id: record.response_id,
      answer: record.draft ?? record.confirmed ?? undefined,
      ...(!context.receipt && { pending_start: true }),
      cached_at: '',
    };
  }

  /** Stops an execution that the worker may no longer fill. Its answers stay on the phone. */
  async block(identity: OfflineIdentity, executionId: string, reason: string): Promise<void> {
    const job = new StartJob(this.deps, identity);
    // Uses `conflict`, so the block can't be undone by `resume`.
    await job.runTransaction(executionId, (tx) => conflict(tx, reason), 'resume');
    this.deps.changed(identity);
  }

  /** Returns the phone's copy if it matches the server's execution; otherwise marks a conflict and throws. */
  async reconcile(identity: OfflineIdentity, online: ExecutionStructure): Promise<ExecutionStructure> {
    const { id, status, formulario_snapshot } = online.execution;
    // Reads without `verify`, so a suspended execution can be compared too.
    const held = await this.read(identity, id, 'confirmed');
    if (!held) return online;
    // The server's execution must still be open and have the same frozen form. Any other status,
    // or a changed form, counts as a conflict. Answers aren't compared.
    const isExpected =
      ['PENDENTE', 'EM_ANDAMENTO'].includes(status) &&
      sameJsonContent(formulario_snapshot, held.records.preparation.snapshot);
    // The phone's structure is returned instead of the server's, which can't contain answers that
    // are still waiting.
    if (isExpected) return held.structure;
    // The conflict is stored before the exception, so that it still holds when the execution is
    // opened later.
    await this.block(identity, id, 'OFFLINE_REVISION_CONFLICT');
    return throwCoded('START2_CONFLICT');
  }
}
