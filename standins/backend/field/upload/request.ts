import type { DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import { isUuid } from '../../../../src/text/data/identifiers';
import { isRecord } from '../../../../src/text/data/records';
import { Failure } from '../../http/failures';
import type { GrantPayload } from '../../offlineGrants';
import type { Service } from '../../service';
import { refuseGrant } from '../phoneGrant';

/** Validates everything that is needed later, so that processing can't fail halfway. */
export function parseUploadRequest(body: unknown): DbFirstRequest {
  const packet = isRecord(body) && isRecord(body.original_package) ? body.original_package : null;
  const isReadable =
    isRecord(body) &&
    body.kind === 'tovalin.mobile.db-first-upload' &&
    isUuid(body.operation_id) &&
    typeof body.finish_requested === 'boolean' &&
    isRecordList(body.intents) &&
    body.intents.every(({ intent }) => isRecord(intent)) &&
    packet?.kind === 'tovalin.localfirst.package' &&
    packet.version === body.version &&
    isRecord(packet.binding) &&
    isRecord(packet.snapshot) &&
    isRecordList(packet.snapshot.secoes) &&
    Number.isFinite(Date.parse(String(packet.finalized_at))) &&
    isRecordList(packet.answers) &&
    (body.version === 1 || (body.version === 2 && isRecordList(packet.media_items)));
  if (!isReadable) throw new Failure(400, 'INVALID_REQUEST', 'A requisição não pôde ser lida.');
  return body as unknown as DbFirstRequest;
}

const isRecordList = (value: unknown): value is Record<string, unknown>[] =>
  Array.isArray(value) && value.every(isRecord);

/** Refuses uploads of another user, Portal, phone, server or execution. */
export function assertPackageBelongsToPhone(
  { serverId, offline }: Service,
  phone: GrantPayload,
  executionId: string,
  { original_package: { binding } }: DbFirstRequest,
): void {
  const isOwn =
    binding.serverId === serverId &&
    binding.issuer === offline.authority.issuer &&
    binding.usuarioId === phone.sub &&
    binding.empresaId === phone.empresa_id &&
    binding.deviceId === phone.device_id &&
    binding.executionId === executionId;
  if (!isOwn) refuseGrant();
}
