/** Vault records of the images in forms: one for each image, and for each execution a manifest of its images. */
import type { OfflineBinding } from '../../form/records/uploadRecords';
import { canonicalJson, digestCanonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { isRecord } from '../../text/data/records';
import { bindingScopeTuple, type ScopeTuple } from '../localFirst/records/keys';
import { requireRecord } from '../localFirst/vaultEntries';

/**
 * Equals 25 × 1024 × 1024, so 25 MiB. The limit is inclusive: parseImageRecord accepts a record of
 * exactly this size and rejects one byte more.
 */
export const MAX_IMAGE_BYTES = 26_214_400;
export const IMAGE_TYPES: readonly string[] = ['image/jpeg', 'image/png', 'image/webp'];

export interface IllustrationAsset {
  kind: 'tovalin.illustration.asset';
  version: 1;
  /** READY once the bytes were read back intact. */
  state: 'SEALED_PENDING' | 'READY';
  scope: ScopeTuple;
  /**
   * Digest of the image's path on the server. It ends the asset key, so it must equal the
   * reference that the record is looked up by.
   */
  reference: string;
  mediaId: string;
  sha256: string;
  size: number;
  mime: string;
}

export type ManifestImage =
  | { questionId: string; reference: string; sha256: string; missing?: undefined }
  /** An image that is missing on the server. */
  | { questionId: string; reference: string; missing: true };

export interface IllustrationManifest {
  kind: 'tovalin.illustrations.manifest';
  version: 1;
  binding: OfflineBinding;
  /**
   * parseIllustrationManifest checks only that this looks like a SHA-256 digest, not that it
   * matches a particular form.
   */
  referencesDigest: string;
  images: ManifestImage[];
}

/** An execution's manifest, with its key in the vault. */
export interface ManifestEntry {
  key: string;
  value: IllustrationManifest;
}

/**
 * Hashes the scope tuple instead of the whole binding, so bindings with equal scopes share one
 * record for each reference.
 */
export async function illustrationAssetKey(binding: OfflineBinding, reference: string): Promise<string> {
  return `illustration:1:asset:${await digestCanonicalJson(bindingScopeTuple(binding))}:${reference}`;
}

/**
 * Hashes the whole binding, including execution and snapshot digest, so another snapshot of the
 * same execution gets another manifest key.
 */
export async function illustrationManifestKey(binding: OfflineBinding): Promise<string> {
  return `illustration:1:manifest:${await digestCanonicalJson(binding)}`;
}

/**
 * Null means that nothing is stored, while a damaged or foreign record throws. A SEALED_PENDING
 * record is returned too, so callers that need readable bytes must look at the state.
 */
export function parseImageRecord(
  stored: unknown,
  binding: OfflineBinding,
  reference: string,
): IllustrationAsset | null {
  if (stored === null) return null;
  const asset = requireRecord(stored);
  // The converted number serves only the range checks. Number.isInteger tests the raw value, so a
  // stored '5' is rejected although it converts to 5.
  const size = Number(asset.size);
  const isSound =
    asset.kind === 'tovalin.illustration.asset' &&
    asset.version === 1 &&
    (asset.state === 'SEALED_PENDING' || asset.state === 'READY') &&
    canonicalJson(asset.scope) === canonicalJson(bindingScopeTuple(binding)) &&
    asset.reference === reference &&
    isUuid(asset.mediaId) &&
    isSha256Hex(asset.sha256) &&
    Number.isInteger(asset.size) &&
    size >= 1 &&
    size <= MAX_IMAGE_BYTES &&
    IMAGE_TYPES.includes(String(asset.mime));
  return isSound ? (asset as unknown as IllustrationAsset) : throwCoded('ILLUSTRATION_METADATA_INVALID');
}

export function parseIllustrationManifest(
  stored: unknown,
  binding: OfflineBinding,
): IllustrationManifest | null {
  if (stored === null) return null;
  // The order matters: each image is validated before its questionId is read, as destructuring a
  // null entry would throw a TypeError instead of the coded error. Two images for one question
  // give a set of size 1 against a length of 2 and are rejected, but two questions may share a
  // reference.
  const isSound =
    isRecord(stored) &&
    stored.kind === 'tovalin.illustrations.manifest' &&
    stored.version === 1 &&
    canonicalJson(stored.binding) === canonicalJson(binding) &&
    isSha256Hex(stored.referencesDigest) &&
    Array.isArray(stored.images) &&
    stored.images.every(isValidManifestImage) &&
    new Set(stored.images.map(({ questionId }) => questionId)).size === stored.images.length;
  return isSound ? (stored as unknown as IllustrationManifest) : throwCoded('ILLUSTRATION_METADATA_INVALID');
}

/**
 * A missing image must carry no sha256, and any other image must have one. A `missing` of false is
 * rejected, as only true and undefined are valid.
 */
const isValidManifestImage = (image: unknown) =>
  isRecord(image) &&
  isUuid(image.questionId) &&
  isSha256Hex(image.reference) &&
  (image.missing === true
    ? image.sha256 === undefined
    : image.missing === undefined && isSha256Hex(image.sha256));
