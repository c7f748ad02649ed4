/** Simulates a worker's phone in tests of the server: downloads the work package, fills executions and uploads them. */
import { createHash, randomUUID } from 'node:crypto';
import type { SessionRecord } from '../../../src/client/records/account';
import type { AnswerPayload } from '../../../src/form/records/executionRecords';
import type { FormQuestion, RawFormSnapshot } from '../../../src/form/records/formRecords';
import type {
  DbFirstReceipt,
  DbFirstRequest,
  PackageMediaItem,
  QuestionIntent,
  UploadSession,
} from '../../../src/form/records/uploadRecords';
import { type WorkPackageItem, workPackageItem } from '../../../src/form/records/workPackageRecords';
import { parse } from '../../../src/text/data/schema';
import { listQuestions } from '../executions/filling/answers';
import type { GrantPayload } from '../offlineGrants';
import type { RequestPattern } from '../testing/requestPattern';
import { createTestPhone } from '../testing/testPhone';
import { startTestServer, type TestServer } from '../testing/testServer';
import type { SentPage } from './workPackage/pages';

export interface DownloadedExecution {
  item: WorkPackageItem;
  form: RawFormSnapshot;
}

/**
 * What a test wants to upload. Lists left out become empty in request(), but a missing
 * observacao_final stays missing, which the server reads as not mentioned; null means that the
 * observation is empty.
 */
interface Filling {
  answers?: AnswerPayload[];
  media?: PackageMediaItem[];
  intents?: QuestionIntent[];
  observacao_final?: string | null;
}

type KnownVersions = { id: string; version: string }[];

/**
 * Holds one session and the offline grant of one enrolled phone, and sends both with its calls. A
 * test gets an instance from start(), picks work with ready(), builds a request with request(),
 * draft() or finishAfter() and passes it to send(). Building a request doesn't contact the server,
 * so a test can alter it first or send the same one twice.
 */
export class TestWorker {
  private constructor(
    readonly server: TestServer,
    readonly session: SessionRecord,
    readonly grant: string,
  ) {}

  /**
   * Pass a server to let several workers share its data; without one, each call starts another
   * server. The sign-in has to come first because enrolling the phone needs the session.
   */
  static async start(email = 'joao@sabia.example', server?: TestServer): Promise<TestWorker> {
    const at = server ?? (await startTestServer());
    const session = await at.signIn(email);
    return new TestWorker(at, session, await createTestPhone(at).enroll(session));
  }

  call<T>(request: RequestPattern, body?: unknown, headers: object = {}) {
    const credentials = {
      'x-tovalin-offline-grant': this.grant,
      'x-tovalin-mobile-server': 'tovalin-test',
    };
    // The caller's headers are spread last, so a test can replace the grant or the server name for
    // a single call.
    return this.server.call<T>(request, {
      as: this.session,
      body,
      headers: { ...credentials, ...headers },
    });
  }

  page(known: KnownVersions = [], cursor?: string) {
    return this.call<SentPage>('POST /execucoes/minha-rotina/pacote', { version: 1, known, cursor });
  }

  /**
   * Collects all pages by passing each page's cursor to the next call, with the same known
   * versions each time. At least one page is fetched, since the first request has no cursor yet.
   */
  async download(known: KnownVersions = []): Promise<SentPage[]> {
    const pages: SentPage[] = [];
    let next: string | null | undefined;
    do {
      // The loop has ended before a null could get here, so the fallback only fits the type of the
      // optional cursor.
      const { data } = await this.page(known, next ?? undefined);
      pages.push(data);
      next = data.next;
    } while (next);
    return pages;
  }

  /** Returns the first execution of this form that can be filled offline. */
  async ready(formName: string): Promise<DownloadedExecution> {
    for (const { items, snapshots } of await this.download()) {
      // An item for which parse gives no result drops out here and can't be chosen.
      const item = items
        .flatMap((sent) => parse(workPackageItem, sent) ?? [])
        .find(
          ({ operational, routine }) => operational.state === 'READY' && routine.formulario_nome === formName,
        );
      // The form is looked up on the item's own page. If the item or its form is missing there,
      // the search goes on with the next page.
      const form = snapshots[item?.snapshot_ref ?? ''];
      if (item && form) return { item, form };
    }
    throw new Error(`There is nothing ready of "${formName}".`);
  }

  /**
   * Builds a finishing upload without draft_sync, the kind that only fills what is still empty on
   * the server. Operation, generation and package ids are new on each call, so two calls with the
   * same filling make two different uploads; to test a repetition, send the same object again.
   */
  request(
    { item, form }: DownloadedExecution,
    { answers = [], media = [], intents = [], ...rest }: Filling,
  ): DbFirstRequest {
    const { preparation } = item.operational;
    if (!preparation) throw new Error('Only what is ready can be filled.');
    // The binding has to name the same user, company and device as the grant, so they are read
    // from the token's middle part: of "a.b.c", "b" is decoded. The signature isn't checked here.
    const claims: GrantPayload = JSON.parse(
      Buffer.from(this.grant.split('.')[1] ?? '', 'base64url').toString(),
    );
    return {
      kind: 'tovalin.mobile.db-first-upload',
      version: 2,
      operation_id: randomUUID(),
      original_package: {
        kind: 'tovalin.localfirst.package',
        version: 2,
        binding: {
          serverId: 'tovalin-test',
          issuer: claims.iss,
          usuarioId: claims.sub,
          empresaId: claims.empresa_id,
          deviceId: claims.device_id,
          executionId: item.id,
          snapshotDigest: preparation.snapshot_digest,
        },
        generation: randomUUID(),
        package_id: randomUUID(),
        finalized_at: new Date().toISOString(),
        snapshot: form,
        base_revision: preparation.base_revision,
        answers,
        media_items: media,
        preparation_context: preparation.preparation_context,
        ...rest,
      },
      finish_requested: true,
      intents,
    };
  }

  /**
   * The first draft has no base and names the revision that the work was prepared from. A later
   * draft needs the receipt of the upload before it.
   */
  draft(work: DownloadedExecution, filling: Filling, base?: DbFirstReceipt): DbFirstRequest {
    const request = { ...this.request(work, filling), finish_requested: false };
    return { ...request, draft_sync: this.draftSync(request, base) };
  }

  /**
   * Because draft_sync is set, the server lets this upload replace stored answers, and refuses it
   * instead of discarding it if the execution has ended.
   */
  finishAfter(receipt: DbFirstReceipt, work: DownloadedExecution, filling: Filling): DbFirstRequest {
    const request = this.request(work, filling);
    return { ...request, draft_sync: this.draftSync(request, receipt) };
  }

  /**
   * Links an upload to the one before. A receipt with draft_revision "r2" and operation_id "op1"
   * gives base_revision "r2" and previous_operation_id "op1"; without a receipt there is no
   * previous operation.
   */
  private draftSync({ original_package }: DbFirstRequest, last?: DbFirstReceipt) {
    if (!last) return { base_revision: original_package.base_revision };
    return { base_revision: last.draft_revision ?? '', previous_operation_id: last.operation_id };
  }

  /**
   * The path takes its id from the package's binding, so the two agree. A test in which they
   * differ has to use call() directly.
   */
  send(request: DbFirstRequest) {
    const { executionId } = request.original_package.binding;
    return this.call<DbFirstReceipt>(`POST /execucoes/${executionId}/sincronizacao-local/db-first`, request);
  }

  /**
   * Describes the file by the item's own client_upload_id, size and hash, so the same item must
   * later go into the request's media.
   */
  openUpload(executionId: string, item: PackageMediaItem) {
    return this.call<Required<UploadSession>>(`POST /execucoes/${executionId}/midias-offline/sessoes`, {
      operation_id: randomUUID(),
      package_id: randomUUID(),
      question_id: item.question_id,
      client_upload_id: item.client_upload_id,
      media_type: item.tipo,
      filename: item.name,
      mime_type: item.mime,
      total_bytes: item.size,
      sha256: item.sha256,
      captured_at: null,
      latitude: null,
      longitude: null,
    });
  }

  /**
   * The digest covers the bytes of this chunk, not the whole file. Pass another one to simulate a
   * damaged transfer.
   */
  sendChunk(executionId: string, sessionId: string, offset: number, bytes: Buffer, digest = sha256(bytes)) {
    const path = `/execucoes/${executionId}/midias-offline/sessoes/${sessionId}/chunks` as const;
    return this.call<UploadSession>(`PUT ${path}`, bytes, {
      'content-type': 'application/octet-stream',
      'x-chunk-offset': String(offset),
      'x-chunk-sha256': digest,
    });
  }

  /**
   * Sends the whole file as a single chunk. Await this before sending a request that lists the
   * item, or the server answers MEDIA_NOT_STAGED.
   */
  async sendFile(executionId: string, item: PackageMediaItem, bytes: Buffer): Promise<void> {
    const { data } = await this.openUpload(executionId, item);
    await this.sendChunk(executionId, data.session_id, 0, bytes);
  }
}

/** Throws if the form has no question with this title. */
export function getQuestionByTitle(form: RawFormSnapshot | null, titulo: string): FormQuestion {
  const question = listQuestions(form).find((candidate) => candidate.titulo === titulo);
  if (!question) throw new Error(`The form does not ask "${titulo}".`);
  return question;
}

const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

/**
 * Size and hash are computed from the bytes, so pass the same bytes to sendFile(). Each call makes
 * a new client_upload_id, and the server recognises files by that id: two items built from one
 * photo count as two files.
 */
export const buildPhotoItem = (question_id: string, bytes: Buffer): PackageMediaItem => ({
  media_id: randomUUID(),
  client_upload_id: randomUUID(),
  question_id,
  tipo: 'FOTO',
  name: 'foto.jpg',
  mime: 'image/jpeg',
  size: bytes.length,
  sha256: sha256(bytes),
});
