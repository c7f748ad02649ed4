/** Records that remain of a discarded execution: that it was discarded, and which media are still to be deleted. */
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord, isTextMatching } from '../../../text/data/records';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../vault/nativeMediaBridge';
import { type ExecutionEnvelope, isSameOfflineBinding, type ScopeEnvelope } from './envelope';
import type { MediaIndexItem } from './media';

/** While this record exists, downloads don't bring the execution back to this phone. */
export interface DiscardRecord extends ScopeEnvelope<'tovalin.localfirst.discard'> {
  execution_id: string;
  discarded_at: string;
  reason: string;
}

export interface MediaCleanupRecord extends ExecutionEnvelope<'tovalin.localfirst.discard-cleanup'> {
  media_ids: string[];
  media_items: MediaIndexItem[];
  pending_captures: string[];
  /** Whether the shell has deleted the camera originals of all photos. */
  originals_done: boolean;
}

export function validateMediaCleanupRecord(record: unknown, place: OfflineBinding): MediaCleanupRecord {
  const isValid =
    isRecord(record) &&
    record.kind === 'tovalin.localfirst.discard-cleanup' &&
    record.version === 1 &&
    isRecord(record.binding) &&
    isSameOfflineBinding({ ...record.binding, snapshotDigest: place.snapshotDigest }, place) &&
    typeof record.originals_done === 'boolean' &&
    hasValidMediaLists(record);
  return isValid
    ? (record as unknown as MediaCleanupRecord)
    : throwCoded('LOCALFIRST_DISCARD_CLEANUP_INVALID');
}

function hasValidMediaLists({
  media_ids: ids,
  media_items: items,
  pending_captures: captures,
}: Record<string, unknown>) {
  return (
    Array.isArray(ids) &&
    ids.every(isUuid) &&
    Array.isArray(items) &&
    items.every((item) => isRecord(item) && ids.includes(item.media_id as string)) &&
    Array.isArray(captures) &&
    captures.every((name) => isTextMatching(name, CAMERA_CAPTURE_NAME_PATTERN))
  );
}
