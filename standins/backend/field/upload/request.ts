/*
 * Checks the shape of an upload, and separately whether its package belongs to the phone that
 * sends it. The parsers return the object they were given under a narrower type, without copying
 * or converting members, and throw unreadableRequest for a bad shape. The ownership check needs a
 * parsed package and ends in refuseGrant instead, so malformed and foreign uploads fail
 * differently.
 */
import type { DbFirstRequest, LocalPackage } from '../../../../src/form/records/uploadRecords';
import { isUuid } from '../../../../src/text/data/identifiers';
import { isRecord } from '../../../../src/text/data/records';
import { unreadableRequest } from '../../http/failures';
import type { GrantPayload } from '../../offlineGrants';
import type { Service } from '../../service';
import { refuseGrant } from '../phoneGrant';

/** Validates everything that is needed later, so that processing can't fail halfway. */
export function parseUploadRequest(body: unknown): DbFirstRequest {
  // Each test relies on those before it, as && stops at the first false one. A bad package makes
  // parsePackage throw by itself. As that admits only versions 1 and 2, the comparison limits the
  // body's version to these too.
  const isReadable =
    isRecord(body) &&
    body.kind === 'tovalin.mobile.db-first-upload' &&
    isUuid(body.operation_id) &&
    typeof body.finish_requested === 'boolean' &&
    isRecordList(body.intents) &&
    body.intents.every(({ intent }) => isRecord(intent)) &&
    parsePackage(body.original_package).version === body.version;
  if (!isReadable) throw unreadableRequest();
  return body as unknown as DbFirstRequest;
}

export function parsePackage(value: unknown): LocalPackage {
  // The date must parse because a later conversion with toISOString would throw a RangeError.
  // Version 1 passes without media_items, version 2 needs the list even if it is empty.
  const isReadable =
    isRecord(value) &&
    value.kind === 'tovalin.localfirst.package' &&
    isUuid(value.package_id) &&
    isRecord(value.binding) &&
    isRecord(value.snapshot) &&
    isRecordList(value.snapshot.secoes) &&
    Number.isFinite(Date.parse(String(value.finalized_at))) &&
    isRecordList(value.answers) &&
    (value.version === 1 || (value.version === 2 && isRecordList(value.media_items)));
  if (!isReadable) throw unreadableRequest();
  return value as unknown as LocalPackage;
}

/**
 * An empty list passes, as every is true when there are no elements.
 */
const isRecordList = (value: unknown): value is Record<string, unknown>[] =>
  Array.isArray(value) && value.every(isRecord);

/** Refuses uploads of another user, Portal, phone, server or execution. */
export function assertPackageBelongsToPhone(
  { serverId, offline }: Service,
  phone: GrantPayload,
  executionId: string,
  { binding }: LocalPackage,
): void {
  // All six members must match; a single difference refuses the package.
  const isOwn =
    binding.serverId === serverId &&
    binding.issuer === offline.authority.issuer &&
    binding.usuarioId === phone.sub &&
    binding.empresaId === phone.empresa_id &&
    binding.deviceId === phone.device_id &&
    binding.executionId === executionId;
  if (!isOwn) refuseGrant();
}
