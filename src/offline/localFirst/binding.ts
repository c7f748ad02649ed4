/**
 * Every record of local work belongs to one execution with one frozen form, filled by one person in one Portal of
 * one server, on this phone. Stores check this binding before they read or write, against what the vault was
 * opened with. So no record is ever read, changed or sent in another one's name.
 */
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { base64UrlToBytes } from '../../text/data/base64';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { memoiseByObject } from '../../text/data/memoiseByObject';
import { hasMemberValues, isRecord, isTextMatching } from '../../text/data/records';
import { assertRoutineOfflinePermission, mayFillExecutions } from '../routine/routinePermission';
import type { OfflineIdentity } from '../vault/offlineAvailability';

export type OfflineBindingInput = OfflineIdentity & OfflineBinding;

const SERVER_ID = /^[\w-]{1,80}$/;
const ISSUER = /^https:\/\/\S+$/;
const MAX_ISSUER_LENGTH = 255;

/** The binding itself, without whatever else the input carries. */
export function requireOfflineBinding(input: OfflineBindingInput): OfflineBinding {
  const { serverId, issuer, usuarioId, empresaId, deviceId, executionId, snapshotDigest } = input;
  const isSound =
    input.canOperateExecutions === true &&
    [usuarioId, empresaId, executionId].every(isUuid) &&
    [deviceId, snapshotDigest].every(isSha256Hex) &&
    isTextMatching(serverId, SERVER_ID) &&
    isTextMatching(issuer, ISSUER) &&
    issuer.length <= MAX_ISSUER_LENGTH;
  if (!isSound) throwCoded('START2_IDENTITY_DENIED');
  return { serverId, issuer, usuarioId, empresaId, deviceId, executionId, snapshotDigest };
}

/** What a grant says. The phone checked its signature and its expiry when it opened the vault. */
export function readOfflineGrant(grant: string): Record<string, unknown> {
  let content: unknown;
  try {
    const [, payload = ''] = grant.split('.');
    content = JSON.parse(new TextDecoder().decode(base64UrlToBytes(payload)));
  } catch {
    // no grant, as whatever else is not a record
  }
  return isRecord(content) ? content : throwCoded('START2_GRANT_BINDING_INVALID');
}

/** Every operation asks for it as long as the vault stays open, and a download has thousands. */
const grantOf = memoiseByObject(({ grant }: UnlockRecord) => readOfflineGrant(grant));

/** Whether the open vault and its grant are those of the binding, and allow to fill executions. */
export function assertGrantBinding(input: OfflineBindingInput, unlock: UnlockRecord): void {
  const { issuer, usuarioId, empresaId, deviceId } = requireOfflineBinding(input);
  const isAllowed =
    unlock.usuarioId === usuarioId && unlock.empresaId === empresaId && mayFillExecutions(unlock.permissions);
  if (!isAllowed) throwCoded('START2_PERMISSION_DENIED');

  const granted = grantOf(unlock);
  const expected = {
    v: 2,
    aud: 'tovalin-mobile-offline-v2',
    authorized: true,
    iss: issuer,
    sub: usuarioId,
    empresa_id: empresaId,
    device_id: deviceId,
  };
  if (!hasMemberValues(granted, expected)) throwCoded('START2_GRANT_BINDING_INVALID');
}

/** Stands for the form of an execution that has none on this phone yet, or none in particular. */
export const NO_SNAPSHOT = '0'.repeat(64);

/** The place of an execution among the records of this phone, as the open vault's grant tells it. */
export function bindingFromGrant(
  identity: OfflineIdentity,
  unlock: UnlockRecord,
  executionId: string,
): OfflineBinding {
  const { iss, device_id } = grantOf(unlock);
  return requireOfflineBinding({
    ...identity,
    issuer: String(iss),
    deviceId: String(device_id),
    executionId,
    snapshotDigest: NO_SNAPSHOT,
  });
}

/** Enough to look at what the phone holds of executions, and to count it: the right to fill them or to see them. */
export function assertReadingGrant(input: OfflineBindingInput, unlock: UnlockRecord): void {
  if (mayFillExecutions(unlock.permissions)) assertGrantBinding(input, unlock);
  else assertConsultationGrant(input, unlock);
}

/** For whoever may see executions. */
export function assertConsultationGrant(input: OfflineBindingInput, unlock: UnlockRecord): void {
  assertRoutineOfflinePermission(input, unlock, 'execucoes');
  const { iss, device_id, sub, empresa_id } = grantOf(unlock);
  const isBound =
    iss === input.issuer &&
    device_id === input.deviceId &&
    sub === input.usuarioId &&
    empresa_id === input.empresaId;
  if (!isBound) throwCoded('LOCALFIRST_GRANT_BINDING_INVALID');
}
