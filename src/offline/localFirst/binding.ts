/**
 * Every record about an execution on the phone belongs to one binding: server, user, Portal, phone, execution and form
 * snapshot. Stores check the binding against the open vault before they read or write, so that nothing is read, changed
 * or sent in another user's name.
 */
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { base64UrlToBytes } from '../../text/data/base64';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { memoiseByObject } from '../../text/data/memoiseByObject';
import { hasSameMemberValues, isRecord, isTextMatching } from '../../text/data/records';
import { assertRoutineOfflinePermission, mayFillExecutions } from '../routine/routinePermission';
import type { OfflineIdentity } from '../vault/offlineAvailability';

export type OfflineBindingInput = OfflineIdentity & OfflineBinding;

const SERVER_ID = /^[\w-]{1,80}$/;
const ISSUER = /^https:\/\/\S+$/;
const MAX_ISSUER_LENGTH = 255;

/** Validates the binding, and returns it without the other members of the input. */
export function requireOfflineBinding(input: OfflineBindingInput): OfflineBinding {
  const { serverId, issuer, usuarioId, empresaId, deviceId, executionId, snapshotDigest } = input;
  const isValid =
    input.canOperateExecutions === true &&
    [usuarioId, empresaId, executionId].every(isUuid) &&
    [deviceId, snapshotDigest].every(isSha256Hex) &&
    isTextMatching(serverId, SERVER_ID) &&
    isTextMatching(issuer, ISSUER) &&
    issuer.length <= MAX_ISSUER_LENGTH;
  if (!isValid) throwCoded('START2_IDENTITY_DENIED');
  return { serverId, issuer, usuarioId, empresaId, deviceId, executionId, snapshotDigest };
}

/**
 * Returns the payload of a grant without verifying it: the phone checked signature and expiry when it opened the vault.
 */
export function parseOfflineGrant(grant: string): Record<string, unknown> {
  let content: unknown;
  try {
    const [, payload = ''] = grant.split('.');
    content = JSON.parse(new TextDecoder().decode(base64UrlToBytes(payload)));
  } catch {
    // `content` stays undefined, which throws below
  }
  return isRecord(content) ? content : throwCoded('START2_GRANT_BINDING_INVALID');
}

/** Memoised, as a download runs thousands of store operations that each read the grant. */
const getGrantPayload = memoiseByObject(({ grant }: UnlockRecord) => parseOfflineGrant(grant));

/** Throws unless the open vault and its grant match the binding and allow the user to fill executions. */
export function assertGrantBinding(input: OfflineBindingInput, unlock: UnlockRecord): void {
  const { issuer, usuarioId, empresaId, deviceId } = requireOfflineBinding(input);
  const isAllowed =
    unlock.usuarioId === usuarioId && unlock.empresaId === empresaId && mayFillExecutions(unlock.permissions);
  if (!isAllowed) throwCoded('START2_PERMISSION_DENIED');

  const granted = getGrantPayload(unlock);
  const expected = {
    v: 2,
    aud: 'tovalin-mobile-offline-v2',
    authorized: true,
    iss: issuer,
    sub: usuarioId,
    empresa_id: empresaId,
    device_id: deviceId,
  };
  if (!hasSameMemberValues(granted, expected)) throwCoded('START2_GRANT_BINDING_INVALID');
}

/**
 * Placeholder digest for bindings that don't depend on a form, such as that of an execution that isn't on this phone
 * yet.
 */
export const NO_SNAPSHOT = '0'.repeat(64);

/** Builds the binding of an execution, without its form, from the user's identity and the grant of the open vault. */
export function bindingFromGrant(
  identity: OfflineIdentity,
  unlock: UnlockRecord,
  executionId: string,
): OfflineBinding {
  const { iss, device_id } = getGrantPayload(unlock);
  return requireOfflineBinding({
    ...identity,
    issuer: String(iss),
    deviceId: String(device_id),
    executionId,
    snapshotDigest: NO_SNAPSHOT,
  });
}

/** Throws unless the grant matches the binding and the user may fill or view executions. */
export function assertMayReadExecutions(input: OfflineBindingInput, unlock: UnlockRecord): void {
  if (mayFillExecutions(unlock.permissions)) assertGrantBinding(input, unlock);
  else assertConsultationGrant(input, unlock);
}

/** Throws unless the grant matches the binding and the user may view executions. */
export function assertConsultationGrant(input: OfflineBindingInput, unlock: UnlockRecord): void {
  assertRoutineOfflinePermission(input, unlock, 'execucoes');
  const { iss, device_id, sub, empresa_id } = getGrantPayload(unlock);
  const isBound =
    iss === input.issuer &&
    device_id === input.deviceId &&
    sub === input.usuarioId &&
    empresa_id === input.empresaId;
  if (!isBound) throwCoded('LOCALFIRST_GRANT_BINDING_INVALID');
}
