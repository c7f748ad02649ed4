/** A field worker with the phone in hand: looks at an execution before touching it, and remembers what was done. */
import type { SampleRandom } from '../../../standins/backend/sample/random';
import { MEDIA_QUESTION_TYPES } from '../../form/answers';
import { questionTypeOf } from '../../form/formItems';
import type { FormQuestion } from '../../form/formRecords';
import type { MediaType } from '../../form/uploadRecords';
import { codeOf } from '../../text/data/codedErrors';
import { sha256Hex } from '../../text/data/digests';
import { isSettled } from '../localFirst/records/head';
import type { LocalView } from '../localFirst/runner/localView';
import { UnfinishedError } from '../localFirst/store/finishing';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { anyAnswer, anyText } from './answering';
import type { App } from './app';
import type { FieldPhone } from './fieldPhone';
import { type Filling, Page } from './notebook';
import type { Office } from './office';

/** What is wrong with the program, as opposed to a mishap of the day. */
export class Fault extends Error {}

/**
 * `Workday` passes itself, and its `app` and `phone` change with every kill. What a method has
 * taken out of its hands belongs to the app it started with.
 */
export interface Hands {
  dice: SampleRandom;
  phone: FieldPhone;
  app: App;
}

const isMedia = (question: FormQuestion) => MEDIA_QUESTION_TYPES.includes(questionTypeOf(question));

/**
 * Changes go through `page.change`, which gets the expected state together with the call that
 * saves it, so the notebook knows of a change even if the app dies in the middle. The notebook
 * belongs to the worker and outlives every app.
 */
export class Worker {
  readonly notebook = new Map<string, Page>();

  constructor(
    readonly email: string,
    readonly office: Office,
    readonly identity: OfflineIdentity,
  ) {}

  /** Opens one that can still be filled, as the list of the day shows it; null when there is none. */
  async openOne({ app, dice }: Hands): Promise<Page | null> {
    const { items } = await app.packages.readRoutine(this.identity);
    const ids = items.map(({ id }) => id);
    // The routine also lists executions that are finished or not yet started here, so the local
    // progress decides. `lookAt` may still return null for the one picked.
    const progress = await app.runner.reading.batchProgress(this.identity, ids);
    const open = ids.filter((id) => progress[id]?.state === 'EM_PREENCHIMENTO_LOCAL');
    return open.length === 0 ? null : this.lookAt(app, dice.pick(open));
  }

  /** Null once it can't be filled any more. Whatever the worker has entered must be there. */
  async lookAt(app: App, executionId: string): Promise<Page | null> {
    const { identity, notebook } = this;
    // Recovery comes before reading, so that the view already shows photos whose saving was
    // interrupted.
    const recovery = await app.runner.media.recoverPendingMedia(identity, executionId);
    if (recovery.missing.length > 0) throw new Fault(`A photo of ${executionId} is gone.`);
    const view = await app.runner.reading.read(identity, executionId, 'resume');
    const page = notebook.get(executionId);
    if (!view) {
      // A missing execution is a fault if the worker has entered something and hasn't given it up;
      // an untouched one may go.
      if (page?.isTouched && !page.isGivenUp) throw new Fault(`The phone has lost ${executionId}.`);
      return null;
    }
    const { head, prepared } = view.records;
    // Settled ones are left out of the comparison; `check` in the workday judges them against the
    // server.
    if (isSettled(head)) return null;
    // The first look starts a page from the form as it was prepared, and the comparison below
    // applies to it, too.
    const own = page ?? new Page(executionId, prepared.plan.snapshot);
    notebook.set(executionId, own);
    const difference = own.compare(shownBy(view));
    if (difference)
      throw new Fault(`The phone shows ${executionId} otherwise than it was left:\n${difference}`);
    // A finished execution that still waits to be sent is compared like the others, but can't be
    // filled any more.
    return head.state === 'EM_PREENCHIMENTO_LOCAL' ? own : null;
  }

  /**
   * Without a `question` the dice choose one; `finish` passes the one that is missing. `anyAnswer`
   * is told which of the two it is.
   */
  async answer(hands: Hands, page: Page, question?: FormQuestion): Promise<void> {
    const { app, dice } = hands;
    const chosen = question ?? dice.pick(page.questions);
    if (isMedia(chosen)) return this.attach(hands, page, chosen);
    const answer = anyAnswer(dice, chosen, !question);
    await page.change({ answers: { ...page.sure.answers, [chosen.id]: answer } }, () =>
      app.runner.filling.save(this.identity, page.executionId, answer),
    );
  }

  async remark({ app, dice }: Hands, page: Page): Promise<void> {
    // One remark in five removes the text again.
    const observation = dice.chance(0.2) ? null : anyText(dice);
    await page.change({ observation }, () =>
      app.runner.filling.saveFinalObservation(this.identity, page.executionId, observation),
    );
  }

  async attach({ app, dice, phone }: Hands, page: Page, question: FormQuestion): Promise<void> {
    const held = page.sure.media[question.id] ?? [];
    const type = questionTypeOf(question) as MediaType;
    // Without a maximum in the form, one file is allowed. With `maximo_fotos` 2 and two photos
    // held, the worker leaves it at that; a signature has no such limit, as a new one replaces the
    // old.
    const limit = type === 'FOTO' ? (question.maximo_fotos ?? 1) : (question.maximo_arquivos ?? 1);
    if (type !== 'ASSINATURA' && held.length >= limit) return;
    const bytes = contentOf(type, dice);
    // Functions, so that the camera is used for photos alone and not for every kind of attachment.
    const names = {
      FOTO: () => phone.takePhoto(bytes),
      ASSINATURA: () => 'assinatura.png',
      ARQUIVO: () => 'lista.pdf',
    };
    const mimes = { FOTO: 'image/jpeg', ASSINATURA: 'image/png', ARQUIVO: 'application/pdf' };
    const media = { questionId: question.id, mediaType: type, name: names[type](), mime: mimes[type], bytes };
    // Computed before the change, as the page must know the digest before the app begins to save.
    const digest = await sha256Hex(bytes);
    const next = type === 'ASSINATURA' ? [digest] : [...held, digest];
    await page.change({ media: { ...page.sure.media, [question.id]: next } }, () =>
      app.runner.media.saveMediaAttachment(this.identity, page.executionId, media),
    );
  }

  async removeMedia({ app, dice }: Hands, page: Page): Promise<void> {
    const { media } = app.runner;
    const items = await media.readMediaAttachments(this.identity, page.executionId);
    if (items.length === 0) return;
    const { media_id: mediaId, question_id: questionId, sha256 } = dice.pick(items);
    // Finds the photo by its digest, as the notebook knows no media ids. This removes one entry,
    // because `contentOf` never gives two files the same content.
    const left = (page.sure.media[questionId] ?? []).filter((digest) => digest !== sha256);
    await page.change({ media: { ...page.sure.media, [questionId]: left } }, () =>
      media.removeMediaAttachment(this.identity, page.executionId, { mediaId, questionId }),
    );
  }

  /** Fills in what the phone says is missing, and tries again. */
  async finish(hands: Hands, page: Page): Promise<void> {
    // Each `UnfinishedError` names the questions to fill in before the next try. An execution that
    // isn't started on this phone ends the attempt quietly; other failures go to the caller.
    for (;;) {
      try {
        await page.change({ isFinished: true }, () =>
          hands.app.runner.filling.finish(this.identity, page.executionId),
        );
        return;
      } catch (failure) {
        if (codeOf(failure) === 'LOCALFIRST_NOT_STARTED') return;
        if (!(failure instanceof UnfinishedError)) throw failure;
        for (const id of failure.questionIds) {
          await this.answer(
            hands,
            page,
            page.questions.find((question) => question.id === id),
          );
        }
      }
    }
  }

  /** Whatever the server has ended is of no more use. */
  async giveUpWhatIsLost({ app }: Hands): Promise<void> {
    for (const page of this.notebook.values()) {
      const { identity } = this;
      const store = app.runner.work.begin(identity).savingStore;
      if (!(await store.canDiscardConfirmedCancelled(page.executionId))) continue;
      // Noted before discarding: if the app dies in between, `lookAt` may find the execution gone
      // and must not take it for lost.
      page.isGivenUp = true;
      await app.runner.discards.discardConfirmedCancelled(identity, page.executionId);
    }
  }
}

/**
 * Brings the phone's records into the form of the notebook. Questions without a payload are left
 * out, files are grouped by question in the order of the records, and a package id means finished.
 */
function shownBy({ records }: LocalView): Filling {
  const { head, answers, mediaAttachments } = records;
  const media: Record<string, string[]> = {};
  for (const { question_id, sha256 } of mediaAttachments) {
    media[question_id] = [...(media[question_id] ?? []), sha256];
  }
  return {
    answers: Object.fromEntries(
      answers.flatMap(({ question, payload }) => (payload ? [[question.id, payload]] : [])),
    ),
    media,
    observation: head.observacao_final ?? null,
    isFinished: head.package_id !== null,
  };
}

const BEGINNINGS: Record<MediaType, string> = {
  FOTO: '\xff\xd8\xff',
  ASSINATURA: '\x89PNG\r\n\x1a\n',
  ARQUIVO: '%PDF-1.7',
};

/** No two are alike, and one in ten needs a second chunk. */
function contentOf(type: MediaType, dice: SampleRandom): Uint8Array<ArrayBuffer> {
  // The id from the dice follows the beginning of the file and makes it unique; the rest stays
  // zero. `latin1` writes one byte per character, where UTF-8 would turn `\xff` into two.
  const bytes = new Uint8Array(dice.chance(0.1) ? 600_000 : dice.between(500, 5000));
  bytes.set(Buffer.from(BEGINNINGS[type] + dice.id(), 'latin1'));
  return bytes;
}
