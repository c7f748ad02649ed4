/** A simulated worker, who checks before each change that the phone still shows everything entered. */
import { isAcceptedByServer } from '../../src/form/localFirstState';
import { isMediaQuestion } from '../../src/form/questionTypes';
import { type FormQuestion, parseFormSnapshot } from '../../src/form/records/formRecords';
import type { DisplayedExecution } from '../../src/offline/localFirst/runner/displayedExecution';
import { UnfinishedError } from '../../src/offline/localFirst/store/finishing';
import type { OfflineIdentity } from '../../src/offline/vault/offlineAvailability';
import { errorCodeOf } from '../../src/text/data/codedErrors';
import { sha256Hex } from '../../src/text/data/digests';
import type { SampleRandom } from '../../standins/backend/sample/random';
import { UnexpectedFailure } from '../expectedFailures';
import type { App } from '../phone/app';
import type { SharedPhone } from '../phone/sharedPhone';
import type { BrowserSession } from './browserSession';
import {
  answered,
  type ExecutionState,
  NotebookPage,
  readForm,
  serialiseContent,
  withMedia,
} from './notebook';
import type { PlannerAccount } from './plannerAccount';
import { mediaLimitOf, randomAnswer, randomMedia, randomPosition, randomText } from './randomAnswers';

/**
 * Changes come in pairs: a function that edits the worker's own record of the filling, and a call
 * that makes the app store the same thing, both handed to page.applyChange. openAndVerify later
 * compares that record with what the phone reads back.
 */
export class Worker {
  /**
   * Keyed by execution id. Pages stay here after a discard, marked by isDiscarded, so that an
   * execution missing from the phone can still be told from a lost one. Insertion order matters to
   * readAllLists.
   */
  readonly notebook = new Map<string, NotebookPage>();

  constructor(
    readonly email: string,
    readonly planner: PlannerAccount,
    private readonly random: SampleRandom,
    readonly browser: BrowserSession,
    readonly identity: OfflineIdentity,
  ) {}

  /** Opens an execution from the routine that can still be filled; returns null if there is none. */
  async openRandomExecution({ app }: SharedPhone): Promise<NotebookPage | null> {
    const { items } = await app.packages.readRoutine(this.identity);
    const ids = items.map(({ id }) => id);
    const progress = await app.runner.reading.batchProgress(this.identity, ids);
    const open = ids.filter((id) => progress[id]?.state === 'EM_PREENCHIMENTO_LOCAL');
    return open.length === 0 ? null : this.openAndVerify(app, this.random.pick(open));
  }

  /**
   * Fails if anything is missing that the worker has entered. Returns null if the execution can't be filled any more.
   */
  async openAndVerify({ runner }: App, executionId: string): Promise<NotebookPage | null> {
    // Recovery of pending media comes before the read, so that a photo whose storing was cut short
    // is part of what is compared below.
    const { identity, notebook, planner } = this;
    const { missing } = await runner.media.recoverPendingMedia(identity, executionId);
    if (missing.length > 0) throw new UnexpectedFailure(`The phone has lost a photo of ${executionId}.`);
    const view = await runner.reading.read(identity, executionId, 'resume');
    const known = notebook.get(executionId);
    if (!view) {
      // A missing execution is no loss if the planner reopened it or the server already held
      // everything on the page. Nor is it one if it was never opened here, is blank or was
      // discarded.
      const isElsewhere = planner.reopened.has(executionId) || (known && this.wasCompleteOnServer(known));
      const isMissed = known && !known.isBlank && !known.isDiscarded && !isElsewhere;
      if (isMissed) {
        const { status } = planner.execution(executionId).record;
        throw new UnexpectedFailure(
          `The phone has lost ${executionId}, which is ${status}. It held ${known.content}`,
        );
      }
      return null;
    }
    const { head, prepared } = view.records;
    // With an accepted execution and no preserved answers there is nothing local to compare, so
    // this returns before a page is made. Preserved answers are still checked against the
    // notebook.
    if (isAcceptedByServer(head) && !view.structure.execution._local_preserved_answers) return null;
    const page = known ?? new NotebookPage(executionId, parseFormSnapshot(prepared.plan.snapshot));
    notebook.set(executionId, page);
    const shown = toExecutionState(view);
    if (!page.matchesPhone(shown)) {
      throw new UnexpectedFailure(
        `The form shows\n${serialiseContent(page.form, shown)}\nand the worker left\n${page.content}`,
      );
    }
    // The comparison has already run for other states too; the state only decides whether the
    // caller gets a page to fill.
    return head.state === 'EM_PREENCHIMENTO_LOCAL' ? page : null;
  }

  /** Whether the server had every answer when the phone lost the execution. */
  private wasCompleteOnServer(page: NotebookPage): boolean {
    const { takenContent, browserAnswers } = this.planner;
    const held = takenContent.get(page.executionId);
    return held !== undefined && page.matchesServer(held, browserAnswers.get(page.executionId));
  }

  /** Reads all lists at the same time, as screens do: each must be readable at any moment. */
  async readAllLists({ app }: SharedPhone): Promise<void> {
    const { identity, notebook } = this;
    const { reading } = app.runner;
    // One list that fails rejects the whole call. A Map keeps insertion order, so with 25 pages
    // slice(-20) asks for the 6th to the 25th; with fewer than 20 it asks for all.
    await Promise.all([
      app.packages.readRoutine(identity),
      reading.auxiliaryGridState(identity, [...notebook.keys()].slice(-20)),
      reading.pendingFinished(identity),
      reading.finished(identity),
      reading.retainedConflicts(identity),
      reading.pendingWorkCount(identity),
    ]);
  }

  /**
   * Without a question, one is picked at random from the page. finish passes isRequired as true
   * for the questions reported missing; a media question ignores it and goes to attachMedia.
   */
  async answer(
    phone: SharedPhone,
    page: NotebookPage,
    question = this.random.pick(page.questions),
    isRequired = false,
  ) {
    if (isMediaQuestion(question)) return this.attachMedia(phone, page, question);
    const answer = randomAnswer(this.random, question, isRequired);
    await page.applyChange(answered(answer), () =>
      phone.app.runner.filling.save(this.identity, page.executionId, answer),
    );
  }

  async saveFinalObservation({ app }: SharedPhone, page: NotebookPage): Promise<void> {
    const isCleared = page.confirmed.observation !== null && this.random.chance(0.2);
    const observation = isCleared ? null : randomText(this.random);
    await page.applyChange(
      (filling) => ({ ...filling, observation }),
      () => app.runner.filling.saveFinalObservation(this.identity, page.executionId, observation),
    );
  }

  /** Adds a photo or file to the existing ones; a signature replaces the last one. */
  async attachMedia({ app, native }: SharedPhone, page: NotebookPage, question: FormQuestion): Promise<void> {
    const held = page.confirmed.media[question.id] ?? [];
    const media = randomMedia(this.random, question, (photo) => native.takePhoto(photo));
    const isSignature = media.mediaType === 'ASSINATURA';
    // A signature passes even when one is held, since it replaces. With a limit of 3 and 3 files
    // held, any other kind returns here and changes nothing.
    if (!isSignature && held.length >= mediaLimitOf(question)) return;
    const digest = await sha256Hex(media.bytes);
    // Digests stand for the media on both sides of the comparison. Holding [a, b], a new photo c
    // gives [a, b, c], while a new signature c gives [c].
    const add = withMedia(question.id, (others) => (isSignature ? [digest] : [...others, digest]));
    const { identity } = this;
    const { executionId } = page;
    await page.applyChange(add, async () => {
      // A photo is registered as pending before it is attached. If the app is killed between the
      // two calls, recoverPendingMedia still has something to find at the next opening.
      if (media.mediaType === 'FOTO') {
        const { name: captureName, bytes } = media;
        const capture = { ...media, captureName, size: bytes.length, sha256: digest };
        await app.runner.media.registerPendingCameraCapture(identity, executionId, capture);
      }
      await app.runner.media.saveMediaAttachment(identity, executionId, media);
    });
  }

  /** Removes the latest photo, signature or file. */
  async removeMedia({ app }: SharedPhone, page: NotebookPage): Promise<void> {
    const { media } = app.runner;
    const latest = (await media.readMediaAttachments(this.identity, page.executionId)).at(-1);
    if (!latest) return;
    const { media_id: mediaId, question_id: questionId, sha256 } = latest;
    const remove = withMedia(questionId, (digests) => digests.filter((digest) => digest !== sha256));
    await page.applyChange(remove, () =>
      media.removeMediaAttachment(this.identity, page.executionId, { mediaId, questionId }),
    );
  }

  /** Answers what the phone reports as missing, and tries again. */
  async finish(phone: SharedPhone, page: NotebookPage): Promise<void> {
    for (;;) {
      // Drawn once per attempt, before the change, so that the notebook and the app get the same
      // position.
      const finish = randomPosition(this.random);
      try {
        // The await is needed: a promise returned without it would reject outside this try, and
        // the missing answers would never be filled in.
        return await page.applyChange(
          (filling) => ({ ...filling, finish, isFinished: true }),
          () => phone.app.runner.filling.finish(this.identity, page.executionId, undefined, finish),
        );
      } catch (failure) {
        // a photo is still being stored, or is recovered when the execution is opened again
        if (['LOCALFIRST_NOT_STARTED', 'LOCALFIRST_MEDIA_PENDING_CUSTODY'].includes(errorCodeOf(failure)))
          return;
        // Only UnfinishedError names questions to answer; other failures go to the caller, or the
        // loop would repeat without any progress.
        if (!(failure instanceof UnfinishedError)) throw failure;
        const missing = new Set(failure.questionIds);
        for (const question of page.questions.filter(({ id }) => missing.has(id))) {
          await this.answer(phone, page, question, true);
        }
      }
    }
  }

  /** Resolves the conflict at which the queue stopped. Returns false if there is none, as the next sync may succeed. */
  async unblockQueue(phone: SharedPhone, reason: string): Promise<boolean> {
    if (reason === 'LOCALFIRST_PREPARATION_INVALIDATED') {
      const queue = await phone.app.runner.reading.pendingFinished(this.identity);
      // another sync may have got further meanwhile
      const stuck = queue.find(({ conflictCode }) => conflictCode === reason);
      // the worker can neither send this execution nor discard it
      if (stuck) await this.planner.cancel(stuck.id);
      // True lets the caller sync again now that the planner has cancelled the execution; false
      // means that no finished execution still carries this code.
      return stuck !== undefined;
    }
    if (!reason.startsWith('LOCALFIRST_EXECUTION_')) return false;
    await this.discardEndedExecutions(phone);
    return true;
  }

  async discardEndedExecutions({ app }: SharedPhone): Promise<void> {
    const { identity } = this;
    for (const page of this.notebook.values()) {
      const store = app.runner.work.getStoreAccess(identity).savingStore;
      if (!(await store.canDiscardConfirmedCancelled(page.executionId))) continue;
      // Set before the discard starts. If the app is killed halfway, the execution may already be
      // gone, and openAndVerify must not take that for a loss.
      page.isDiscarded = true;
      await app.runner.discards.discardConfirmedCancelled(identity, page.executionId);
    }
  }
}

/**
 * Brings the phone's records into the shape of a notebook page's content, so that openAndVerify
 * can compare the two.
 */
export function toExecutionState({ records, structure }: DisplayedExecution): ExecutionState {
  const { execution, sections } = structure;
  const media: Record<string, string[]> = {};
  // Groups digests by question in record order: (q1, a), (q2, b), (q1, c) becomes q1: [a, c] and
  // q2: [b].
  for (const { question_id, sha256 } of records.mediaAttachments) {
    media[question_id] = [...(media[question_id] ?? []), sha256];
  }
  // what the server has discarded can be read until the worker discards it, too
  const preserved = execution._local_preserved_answers && {
    respostas: execution._local_preserved_answers,
    observacao_final: execution._local_preserved_observation ?? null,
  };
  // Preserved answers and observation override the execution's own, because they are spread last;
  // without them the spread adds nothing. An assigned package id is what counts as finished.
  return {
    ...readForm({ sections, execution: { ...execution, ...preserved } }),
    media,
    isFinished: records.head.package_id !== null,
  };
}
