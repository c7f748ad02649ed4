/**
 * Caches the images that forms show beside their questions, for use without a connection. Each is stored encrypted,
 * once for all executions that show it, and counts as available only if its bytes are intact.
 */
import { isAxiosError } from 'axios';
import type { RawFormSnapshot } from '../../form/records/formRecords';
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { base64ToBytes } from '../../text/data/base64';
import { canonicalJson, digestCanonicalJson } from '../../text/data/canonicalJson';
import { CodedError, errorCodeOf, throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex, sha256Hex } from '../../text/data/digests';
import { randomUuid } from '../../text/data/identifiers';
import { isRecord } from '../../text/data/records';
import { assertGrantBinding, bindingFromGrant } from '../localFirst/binding';
import { bindingScopeTuple } from '../localFirst/records/keys';
import { assertVaultEntryLimits } from '../localFirst/vaultEntries';
import { stageNativeMedia } from '../media/nativeStaging';
import type { downloadIllustration, IllustrationResponse } from '../transports/mediaTransports';
import type { VaultSession } from '../vault/authorization/guard';
import type { nativeMediaBridge } from '../vault/nativeMediaBridge';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { pickOwnerIds } from '../vault/transactions/offlineScope';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import {
  type IllustrationAsset,
  type IllustrationManifest,
  IMAGE_TYPES,
  illustrationAssetKey,
  illustrationManifestKey,
  MAX_IMAGE_BYTES,
  type ManifestEntry,
  type ManifestImage,
  parseIllustrationManifest,
  parseImageRecord,
} from './illustrationRecords';
import {
  extractIllustrationReferences,
  type IllustrationReference,
  illustrationReferencesDigest,
} from './illustrationReferences';

interface CacheDeps {
  /**
   * Preparations share downloads only while this returns the same session object, as they are
   * looked up by it.
   */
  vaultSession(identity: OfflineIdentity): VaultSession;
  phone: typeof nativeMediaBridge;
  download: typeof downloadIllustration;
}

/**
 * `bytes` and `mime` are either both set or, with `missing`, both null.
 */
export interface CachedIllustration {
  /** Null if the image is missing on the server. */
  bytes: Uint8Array<ArrayBuffer> | null;
  mime: string | null;
  /** Until when the phone may show the image: seconds since the epoch, unless the shell uses another format. */
  expiresAt: unknown;
  missing?: true;
}

/**
 * Applies to the different images of one form together. An image that two questions show counts
 * once.
 */
const ILLUSTRATION_TOTAL_BYTES_LIMIT = 64 * 1024 * 1024;
/**
 * The most bytes requested from the phone in one read.
 */
const CHUNK_BYTES = 524_288;
/** Error codes of missing or damaged bytes: the next preparation checks the image, and downloads it if necessary. */
const LOST_BYTES_CODES = [
  'ILLUSTRATION_INTEGRITY_FAILED',
  'MEDIA_CORRUPT',
  'MEDIA_DECRYPT_FAILED',
  'MEDIA_NOT_FOUND',
];

/** One execution whose images are prepared or read, within one vault session. */
interface IllustrationJob {
  identity: OfflineIdentity;
  /**
   * Fetched once per job, so that all checks and transactions of the job concern the same session.
   */
  vaultSession: VaultSession;
  binding: OfflineBinding;
}

/**
 * Keeps three things per image: the bytes in the phone's media storage, a record in the vault with
 * their digest, size and state, and an entry in the manifest of each execution that shows it.
 * Preparing goes from bytes to record to manifest; reading goes the other way and checks each step
 * against the one before. A record is SEALED_PENDING until its bytes have been read back, and
 * again after a read finds them lost or damaged.
 */
export class IllustrationCache {
  /** Images that are being prepared, by digest: simultaneous preparations share one download. */
  private readonly runningPreparations = new WeakMap<
    VaultSession,
    Map<string, Promise<IllustrationAsset | null>>
  >();

  constructor(private readonly deps: CacheDeps) {}

  /** Downloads the form's images that the phone lacks. Skips images that are missing on the server. */
  async prepare(
    identity: OfflineIdentity,
    binding: OfflineBinding,
    snapshot: RawFormSnapshot,
  ): Promise<void> {
    const job = this.createIllustrationJob(identity, binding);
    const manifest = await this.downloadAndBuildManifest(identity, binding, snapshot);
    // Written last: if the preparation fails before this, the images stored so far remain, and the
    // next attempt finds them.
    await this.runTransaction(job, (vault) => storeVaultEntry(vault, manifest));
  }

  /** As `prepare`, but returns the manifest, so that the caller can store it together with the execution. */
  async downloadAndBuildManifest(
    identity: OfflineIdentity,
    binding: OfflineBinding,
    snapshot: RawFormSnapshot,
  ): Promise<ManifestEntry> {
    const job = this.createIllustrationJob(identity, binding);
    const references = extractIllustrationReferences(snapshot);
    const images: ManifestImage[] = [];
    const sizes = new Map<string, number>();
    for (const reference of references) {
      // Images are identified by the digest of their path, so questions with the same path share
      // one record.
      const digest = await digestCanonicalJson(reference.path);
      const asset = await this.downloadImageOnce(job, reference, digest);
      // The download may have taken long, so the session is checked again before its result is
      // used.
      job.vaultSession.assertCurrent();
      const image = { questionId: reference.questionId, reference: digest };
      images.push(asset ? { ...image, sha256: asset.sha256 } : { ...image, missing: true });
      // Keyed by digest: an image of 600,000 bytes that two questions show adds 600,000 to the
      // total, not 1,200,000.
      if (asset) sizes.set(digest, asset.size);
      const total = [...sizes.values()].reduce((sum, size) => sum + size, 0);
      // Checked after each image, so that no further ones are downloaded once the limit is passed.
      // The images stored up to then stay on the phone, but no manifest is returned.
      if (total > ILLUSTRATION_TOTAL_BYTES_LIMIT) throwCoded('ILLUSTRATION_PREPARATION_LIMIT');
    }
    const [key, referencesDigest] = await Promise.all([
      illustrationManifestKey(binding),
      illustrationReferencesDigest(snapshot),
    ]);
    // Checks all images together once more, as an earlier one may have been lost or marked as
    // damaged while later ones were downloading.
    if (!(await this.areImagesOnPhone(job, images))) throwCoded('ILLUSTRATIONS_NOT_READY');
    const kind = 'tovalin.illustrations.manifest';
    // `referencesDigest` ties the manifest to the images that this form names; later reads refuse
    // a manifest whose digest differs.
    return { key, value: { kind, version: 1, binding, referencesDigest, images } };
  }

  /** Whether the phone has all images of the form, except those that are missing on the server. */
  async ready(
    identity: OfflineIdentity,
    binding: OfflineBinding,
    snapshot: RawFormSnapshot,
  ): Promise<boolean> {
    const job = this.createIllustrationJob(identity, binding);
    if (extractIllustrationReferences(snapshot).length === 0) return true;
    // Null if the execution was never prepared. A manifest for other image references throws
    // instead of giving false.
    const manifest = await this.readExecutionManifest(job, snapshot);
    return manifest !== null && this.areImagesOnPhone(job, manifest.images);
  }

  private createIllustrationJob(identity: OfflineIdentity, binding: OfflineBinding): IllustrationJob {
    return { identity, binding, vaultSession: this.deps.vaultSession(identity) };
  }

  /**
   * Compares the vault's records with the phone's list of media. It doesn't read the bytes, so
   * damage shows only after a read has marked the record.
   */
  private async areImagesOnPhone(job: IllustrationJob, images: readonly ManifestImage[]): Promise<boolean> {
    const existing = images.filter(existsOnServer);
    // Images missing on the server need nothing on the phone, so neither the vault nor the media
    // list is read.
    if (existing.length === 0) return true;
    const assets = await this.runTransaction(job, (vault) =>
      Promise.all(existing.map(({ reference }) => readImageRecordFromVault(vault, job.binding, reference))),
    );
    const mediaIds = await this.listStoredMediaIds(job.identity);
    // `assets` has the order of `existing`, so the index pairs each image with its record.
    return existing.every((image, index) => isImageOnPhone(image, assets[index], mediaIds));
  }

  private async listStoredMediaIds(identity: OfflineIdentity): Promise<ReadonlySet<string>> {
    const { mediaIds } = await this.deps.phone.listMediaIds(pickOwnerIds(identity));
    return new Set(mediaIds);
  }

  /**
   * As `ready`, for a whole list of executions in one transaction. `snapshotDigests` contains the digest of each
   * execution's form.
   */
  async getReadinessByExecution(
    identity: OfflineIdentity,
    snapshotDigests: Readonly<Record<string, string>>,
  ): Promise<Record<string, boolean>> {
    // Listed once, before the transaction, and used for all executions.
    const mediaIds = await this.listStoredMediaIds(identity);
    return this.deps.vaultSession(identity).transaction('local', async (vault, unlock) => {
      // Holds promises rather than records: executions that ask for the same image at the same
      // time share one read of the vault.
      const assets = new Map<string, Promise<IllustrationAsset | null>>();
      const isPresent = async (binding: OfflineBinding, image: ExistingImage) => {
        const { reference } = image;
        const asset = assets.get(reference) ?? readImageRecordFromVault(vault, binding, reference);
        assets.set(reference, asset);
        return isImageOnPhone(image, await asset, mediaIds);
      };
      const entries = Object.entries(snapshotDigests).map(async ([id, snapshotDigest]) => {
        // The binding comes from what the unlock record grants for this execution, but with the
        // form digest that the caller gave.
        const binding = { ...bindingFromGrant(identity, unlock, id), snapshotDigest };
        const manifest = parseIllustrationManifest(
          await vault.get(await illustrationManifestKey(binding)),
          binding,
        );
        const present = await Promise.all(
          (manifest?.images ?? []).filter(existsOnServer).map((image) => isPresent(binding, image)),
        );
        // `every` is true for an empty list, so the manifest has to be checked too. Without one
        // the result is false, even for a form without images, for which `prepare` stores a
        // manifest with an empty list.
        return [id, manifest !== null && present.every(Boolean)] as const;
      });
      return Object.fromEntries(await Promise.all(entries));
    });
  }

  /**
   * Finds the question's image through the manifest, then its record, then its bytes. Throws
   * ILLUSTRATIONS_NOT_READY if the execution has no manifest or the manifest has no image for the
   * question.
   */
  async read(
    identity: OfflineIdentity,
    binding: OfflineBinding,
    snapshot: RawFormSnapshot,
    questionId: string,
  ): Promise<CachedIllustration> {
    const job = this.createIllustrationJob(identity, binding);
    const manifest = await this.readExecutionManifest(job, snapshot);
    const image = manifest?.images.find((candidate) => candidate.questionId === questionId);
    if (!image) throw new CodedError('ILLUSTRATIONS_NOT_READY');
    const expiresAt = await this.runTransaction(job, async (_, unlock) => unlock.expiresAt);
    // Returned before the record is looked up, as a missing image may have none.
    if (image.missing) return { bytes: null, mime: null, expiresAt, missing: true };

    const asset = await this.readImageRecord(job, image.reference);
    // Also catches an absent record, whose digest is undefined here.
    if (asset?.sha256 !== image.sha256) throw new CodedError('ILLUSTRATION_METADATA_INVALID');
    try {
      // The state isn't checked first, because this compares the digest of the bytes. A record
      // marked as damaged thus gets another chance.
      const bytes = await this.readImageBytes(job, asset);
      // an earlier read has marked the image as damaged, but its bytes are intact
      if (asset.state !== 'READY') await this.replaceImageRecord(job, asset, { ...asset, state: 'READY' });
      return { bytes, mime: asset.mime, expiresAt };
    } catch (failure) {
      // Other failures, such as those of the session, say nothing about the bytes and leave the
      // record as it is. Once it is marked, `ready` returns false until a read or a preparation
      // succeeds.
      if (LOST_BYTES_CODES.includes(errorCodeOf(failure)))
        await this.replaceImageRecord(job, asset, { ...asset, state: 'SEALED_PENDING' });
      throw failure;
    }
  }

  /**
   * Joins a running preparation of the same image or starts one. There is no `await` between
   * looking it up and entering it, so two callers can't both start one. Those who join also share
   * its failure.
   */
  private async downloadImageOnce(job: IllustrationJob, reference: IllustrationReference, digest: string) {
    // Kept per session, so that work in a new session doesn't depend on a download begun in an
    // earlier one.
    const running =
      this.runningPreparations.get(job.vaultSession) ?? new Map<string, Promise<IllustrationAsset | null>>();
    this.runningPreparations.set(job.vaultSession, running);
    const asset =
      running.get(digest) ??
      this.downloadImageIfMissing(job, reference, digest).finally(() => running.delete(digest));
    // Runs before the `finally` callback above, which is called asynchronously at the earliest.
    // The entry is therefore removed after success and failure alike, and a later call tries
    // again.
    running.set(digest, asset);
    return asset;
  }

  /** Null if the server has no such image. */
  private async downloadImageIfMissing(
    job: IllustrationJob,
    { questionId }: IllustrationReference,
    digest: string,
  ): Promise<IllustrationAsset | null> {
    const held = await this.readImageRecord(job, digest);
    if (held) {
      // Reads all the bytes, whatever the state says: a record may have stayed SEALED_PENDING
      // although its bytes were completely stored.
      const isWhole = await this.readImageBytes(job, held).then(
        () => true,
        () => false,
      );
      // The read above turns every failure into false, including that of an ended session, which
      // must not lead to a download.
      job.vaultSession.assertCurrent();
      if (isWhole) return this.replaceImageRecord(job, held, { ...held, state: 'READY' });
    }
    const response = await this.downloadAndValidateImage(job, questionId, digest, held !== null);
    if (!response) return null;
    // The manifests of other executions name the digest of the earlier content. Replacing it would
    // make their images unreadable, so new content under the same path is refused.
    if (held && held.sha256 !== response.sha256) throwCoded('ILLUSTRATION_REFERENCE_CONTENT_CHANGED');
    return this.storeImage(job, held, digest, response);
  }

  /**
   * Returns null only for an image that the server lacks and that the phone has no record of.
   * Other failures throw, and so does a response that fails one of the checks.
   */
  private async downloadAndValidateImage(
    job: IllustrationJob,
    questionId: string,
    digest: string,
    isOnPhone: boolean,
  ): Promise<IllustrationResponse | null> {
    const response = await this.deps.download(job.binding, questionId, digest).catch((failure) => {
      // Comes first, so that a session that is no longer current is reported as such and not as a
      // failed download.
      job.vaultSession.assertCurrent();
      const status = isAxiosError(failure) ? failure.response?.status : undefined;
      const code = responseErrorCode(failure);
      // Failures of sign-in or access are passed on unchanged, so that callers can tell them from
      // a failed download.
      if (status === 401 || status === 403 || /^(OFFLINE_|SESSION_|UNAUTHENTICATED)/.test(code))
        throw failure;
      // A 404 with another code, or for an image that the phone has a record of, counts as a
      // failed download.
      if (status === 404 && code === 'QUESTION_IMAGE_FILE_NOT_FOUND' && !isOnPhone) return null;
      throw new CodedError('ILLUSTRATION_DOWNLOAD_FAILED');
    });
    job.vaultSession.assertCurrent();
    if (!response) return null;
    const { bytes, mime, contract, snapshotDigest, referenceDigest, sha256 } = response;
    // The digest is calculated last, only for a response that has passed the cheaper checks,
    // including the size limit.
    const isSound =
      contract === '1' &&
      snapshotDigest === job.binding.snapshotDigest &&
      referenceDigest === digest &&
      isSha256Hex(sha256) &&
      bytes.length > 0 &&
      bytes.length <= MAX_IMAGE_BYTES &&
      IMAGE_TYPES.includes(mime) &&
      (await sha256Hex(bytes.slice())) === sha256;
    return isSound ? response : throwCoded('ILLUSTRATION_DOWNLOAD_INVALID');
  }

  /** Stores the record before the bytes, and marks it as READY only after reading the bytes back. */
  private async storeImage(
    job: IllustrationJob,
    held: IllustrationAsset | null,
    reference: string,
    { bytes, mime, sha256 }: IllustrationResponse,
  ): Promise<IllustrationAsset> {
    // Each attempt gets a new media id, so it doesn't write over bytes that an earlier record
    // refers to. `replaceImageRecord` also tells records apart by this id.
    const asset: IllustrationAsset = {
      kind: 'tovalin.illustration.asset',
      version: 1,
      state: 'SEALED_PENDING',
      scope: bindingScopeTuple(job.binding),
      reference,
      mediaId: randomUuid(),
      sha256,
      size: bytes.length,
      mime,
    };
    // If the work stops after this, the pending record still names the media id. The next
    // preparation reads those bytes and downloads the image again if they aren't whole.
    await this.replaceImageRecord(job, held, asset);
    await stageNativeMedia(this.deps.phone, job.identity, { mediaId: asset.mediaId, bytes: bytes.slice() });
    job.vaultSession.assertCurrent();
    // The bytes aren't needed here: the call throws if they can't be read back intact, and the
    // record then stays pending.
    await this.readImageBytes(job, asset);
    return this.replaceImageRecord(job, asset, { ...asset, state: 'READY' });
  }

  private async readExecutionManifest(
    job: IllustrationJob,
    snapshot: RawFormSnapshot,
  ): Promise<IllustrationManifest | null> {
    const key = await illustrationManifestKey(job.binding);
    const manifest = await this.runTransaction(job, async (vault) =>
      parseIllustrationManifest(await vault.get(key), job.binding),
    );
    // Null means that nothing was prepared, which callers treat as not ready. A manifest that
    // doesn't fit the form is an error.
    if (!manifest) return null;
    const isOfForm = manifest.referencesDigest === (await illustrationReferencesDigest(snapshot));
    return isOfForm ? manifest : throwCoded('ILLUSTRATION_METADATA_INVALID');
  }

  private async readImageRecord(job: IllustrationJob, reference: string): Promise<IllustrationAsset | null> {
    return this.runTransaction(job, (vault) => readImageRecordFromVault(vault, job.binding, reference));
  }

  /** Stores the record. If another preparation has stored one meanwhile, keeps and returns that one. */
  private async replaceImageRecord(
    job: IllustrationJob,
    expected: IllustrationAsset | null,
    next: IllustrationAsset,
  ): Promise<IllustrationAsset> {
    const key = await illustrationAssetKey(job.binding, next.reference);
    return this.runTransaction(job, async (vault) => {
      // Read in the same transaction as the write below, so that the comparison holds when the
      // record is stored.
      const present = parseImageRecord(await vault.get(key), job.binding, next.reference);
      // With `expected` null, any record that is present wins. Otherwise only one with the
      // expected media id is replaced.
      if (present && present.mediaId !== expected?.mediaId) return present;
      // Skips the write if nothing would change, such as when a READY record is confirmed as
      // READY.
      if (canonicalJson(present) !== canonicalJson(next)) await storeVaultEntry(vault, { key, value: next });
      return next;
    });
  }

  /**
   * Reads the bytes chunk by chunk and returns them only if their digest fits the record. For
   * 600,000 bytes it requests 524,288 at offset 0, then 75,712 at offset 524,288. A chunk may be
   * shorter than requested; the next one starts where it ended.
   */
  private async readImageBytes(
    job: IllustrationJob,
    { mediaId, size, sha256 }: IllustrationAsset,
  ): Promise<Uint8Array<ArrayBuffer>> {
    const image = { ...pickOwnerIds(job.identity), mediaId };
    const bytes = new Uint8Array(size);
    for (let offset = 0; offset < size; ) {
      // Checked before each chunk, so that a long read stops once the session is no longer
      // current.
      job.vaultSession.assertCurrent();
      const maxBytes = Math.min(CHUNK_BYTES, size - offset);
      const chunk = await this.deps.phone.readMediaChunk({ ...image, offset, maxBytes });
      const part = base64ToBytes(chunk.chunkBase64);
      // An empty chunk would keep the loop going forever, and one longer than requested might not
      // fit into `bytes`.
      const isNext = part.length > 0 && part.length <= maxBytes && chunk.nextOffset === offset + part.length;
      if (!isNext) throwCoded('ILLUSTRATION_INTEGRITY_FAILED');
      bytes.set(part, offset);
      offset = chunk.nextOffset;
      // The phone must report the end exactly at the recorded size; otherwise the stored file is
      // longer than the record says.
      if (offset === size && !chunk.eof) throwCoded('ILLUSTRATION_INTEGRITY_FAILED');
    }
    return (await sha256Hex(bytes)) === sha256 ? bytes : throwCoded('ILLUSTRATION_INTEGRITY_FAILED');
  }

  private runTransaction<Result>(
    { identity, vaultSession, binding }: IllustrationJob,
    work: (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>,
  ): Promise<Result> {
    return vaultSession.transaction('local', async (vault, unlock) => {
      // Checked in every transaction, before `work` touches the vault, as the unlock record may
      // have changed since the last one.
      assertGrantBinding({ ...identity, ...binding }, unlock);
      return work(vault, unlock);
    });
  }
}

type ExistingImage = Exclude<ManifestImage, { missing: true }>;

/**
 * Narrows the type too, so that `sha256` can be used after filtering.
 */
const existsOnServer = (image: ManifestImage): image is ExistingImage => !image.missing;

/** Whether the phone has the complete image, in the version that the execution's manifest names. */
const isImageOnPhone = (
  { sha256 }: ExistingImage,
  asset: IllustrationAsset | null | undefined,
  mediaIds: ReadonlySet<string>,
) => asset?.state === 'READY' && asset.sha256 === sha256 && mediaIds.has(asset.mediaId);

async function readImageRecordFromVault(vault: VaultTransaction, binding: OfflineBinding, reference: string) {
  return parseImageRecord(
    await vault.get(await illustrationAssetKey(binding, reference)),
    binding,
    reference,
  );
}

async function storeVaultEntry(
  vault: VaultTransaction,
  { key, value }: { key: string; value: object },
): Promise<void> {
  // The limits are checked before the write, so an entry that breaks them is never stored.
  await vault.putJson(key, assertVaultEntryLimits(key, value));
}

/** Returns the error code of a refused download, which the server sends in the response body. */
function responseErrorCode(failure: unknown): string {
  const body: unknown = isAxiosError(failure) ? failure.response?.data : null;
  // Accepts both `{ error: { code } }` and a body that has the code itself.
  const error = isRecord(body) && isRecord(body.error) ? body.error : body;
  // Without a code in the body, the failure's own code is used, such as that of an error thrown on
  // the phone.
  return errorCodeOf(error) || errorCodeOf(failure);
}
