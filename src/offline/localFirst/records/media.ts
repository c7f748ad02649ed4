/**
 * Records of an execution's photos, signatures and files. Their bytes are in the phone's media store, not in the vault.
 */
import { isMediaType } from '../../../form/questionTypes';
import type { PackageMediaItem } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord, isTextMatching } from '../../../text/data/records';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../vault/nativeMediaBridge';
import { type ExecutionEnvelope, isRecordOfExecution } from './envelope';
import type { HeadRecord } from './head';

export interface MediaIndexItem extends PackageMediaItem {
  has_preview: boolean;
  /**
   * `isMediaIndexItem` checks only ids, type, name, digest and size. Upload state such as this
   * count is taken from the record as stored.
   */
  uploaded_bytes: number;
  /** Whether the server has all bytes. */
  staged: boolean;
  session_id: string | null;
}

export interface MediaIndex extends ExecutionEnvelope<'tovalin.localfirst.media-index'> {
  items: MediaIndexItem[];
}

/** A camera photo that isn't in the phone's media store yet. */
export interface PendingCapture {
  id: string;
  question_id: string;
  tipo: 'FOTO';
  capture_name: string;
  mime: string;
  size: number;
  sha256: string;
  captured_at: string | null;
  latitude?: number | null;
  longitude?: number | null;
  /**
   * Either true or absent, never false.
   */
  replace_existing_for_question?: true;
  created_at: string;
  last_error?: string;
}

export interface MediaPending extends ExecutionEnvelope<'tovalin.localfirst.media-pending'> {
  items: PendingCapture[];
}

/**
 * `Number.isSafeInteger` is already false for text, so "12" fails and `Number` only satisfies the
 * type checker. 0 and 2.5 fail too.
 */
const isValidFileSize = (value: unknown) => Number.isSafeInteger(value) && Number(value) > 0;

const isMediaIndexItem = (item: unknown) =>
  isRecord(item) &&
  [item.media_id, item.client_upload_id, item.question_id].every(isUuid) &&
  isMediaType(item.tipo) &&
  typeof item.name === 'string' &&
  isSha256Hex(item.sha256) &&
  isValidFileSize(item.size);

/**
 * Unlike the ids in the media index, `id` needn't be a UUID: one character is enough.
 */
const isPendingCapture = (item: unknown) =>
  isRecord(item) &&
  isTextMatching(item.id, /./) &&
  isUuid(item.question_id) &&
  item.tipo === 'FOTO' &&
  isTextMatching(item.capture_name, CAMERA_CAPTURE_NAME_PATTERN) &&
  isSha256Hex(item.sha256) &&
  isValidFileSize(item.size);

/**
 * A missing record counts as an empty index that takes binding and generation from the head. A
 * single invalid item rejects the whole record, so callers never get a partly filtered list.
 */
export function loadMediaIndex(record: unknown, head: HeadRecord): MediaIndex {
  const { binding, generation } = head;
  if (record == null)
    return { kind: 'tovalin.localfirst.media-index', version: 1, binding, generation, items: [] };
  // The order matters: `every` runs only once `items` is known to be an array, so a malformed
  // record ends in the coded error instead of a TypeError.
  const isValid =
    isRecordOfExecution<MediaIndex>(record, 'tovalin.localfirst.media-index', head) &&
    Array.isArray(record.items) &&
    record.items.every(isMediaIndexItem);
  return isValid ? record : throwCoded('LOCALFIRST_MEDIA_INDEX_INVALID');
}

/**
 * Follows the same rules as `loadMediaIndex`, with its own error code: null gives an empty list,
 * one bad capture rejects all.
 */
export function loadPendingMedia(record: unknown, head: HeadRecord): MediaPending {
  const { binding, generation } = head;
  if (record == null)
    return { kind: 'tovalin.localfirst.media-pending', version: 1, binding, generation, items: [] };
  const isValid =
    isRecordOfExecution<MediaPending>(record, 'tovalin.localfirst.media-pending', head) &&
    Array.isArray(record.items) &&
    record.items.every(isPendingCapture);
  return isValid ? record : throwCoded('LOCALFIRST_MEDIA_PENDING_INVALID');
}

/** Returns what the server needs to know about a file, without the state of its upload. */
export function toPackageMediaItem(item: PackageMediaItem): PackageMediaItem {
  // Fields are picked by name because a `MediaIndexItem` also fits the parameter type: copying it
  // whole would carry along `staged`, `session_id` and the like. A new field of `PackageMediaItem`
  // has to be added here as well, and the compiler won't report a missing optional one.
  const { media_id, client_upload_id, question_id, tipo, name, mime, size, sha256 } = item;
  // Null and undefined are left out, but zero is kept: latitude 0 with longitude null yields
  // `latitude: 0` and no longitude.
  const { captured_at, latitude, longitude } = item;
  return {
    media_id,
    client_upload_id,
    question_id,
    tipo,
    name,
    mime,
    size,
    sha256,
    ...(captured_at != null && { captured_at }),
    ...(latitude != null && { latitude }),
    ...(longitude != null && { longitude }),
  };
}
