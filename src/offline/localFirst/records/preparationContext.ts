/**
 * The preparation context identifies the form, target and worker for which the server prepared an execution. Until it
 * changes, the phone's copy stays valid.
 */
import type { ExecutionRecord } from '../../../form/records/executionRecords';
import type { OfflineBinding, PreparationContext } from '../../../form/records/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord } from '../../../text/data/records';

/** Undefined if there is no context, as earlier servers didn't send one. */
export function validatePreparationContext(value: unknown): PreparationContext | undefined {
  if (value === undefined) return undefined;
  const { kind, version, epoch, snapshot_digest, assignment_digest, ...others } = isRecord(value)
    ? value
    : {};
  const isValid =
    kind === 'tovalin.mobile.preparation' &&
    version === 1 &&
    Number.isSafeInteger(epoch) &&
    Number(epoch) >= 1 &&
    isSha256Hex(snapshot_digest) &&
    isSha256Hex(assignment_digest) &&
    Object.keys(others).length === 0;
  if (!isValid) throwCoded('LOCALFIRST_PREPARATION_INVALIDATED');
  return { kind, version, epoch: Number(epoch), snapshot_digest, assignment_digest };
}

/** Returns form, target, worker and team of an execution, or null if one of them is invalid. */
export function normalizeAssignment({ formulario_id, alvo_id, usuario_id, equipe_id }: ExecutionRecord) {
  const isValid =
    [formulario_id, alvo_id, usuario_id].every(isUuid) && (equipe_id === null || isUuid(equipe_id));
  return isValid ? { formulario_id, alvo_id, usuario_id, equipe_id } : null;
}

/** An execution with the context for which the server prepared it. */
export interface ExecutionWithContext {
  execution: ExecutionRecord;
  context?: PreparationContext;
}

/** Whether the phone can keep its copy of an execution that the server delivers again. */
export async function isPreparationReusable(
  binding: OfflineBinding,
  held: ExecutionWithContext,
  delivered: ExecutionWithContext,
): Promise<boolean> {
  const before = validatePreparationContext(held.context);
  const now = validatePreparationContext(delivered.context);
  const isSameContext = before ? sameJsonContent(before, now) : now?.epoch === 1;
  const isOwn = ({ id, empresa_id, usuario_id }: ExecutionRecord) =>
    id === binding.executionId && empresa_id === binding.empresaId && usuario_id === binding.usuarioId;
  if (!now || !isSameContext || now.snapshot_digest !== binding.snapshotDigest) return false;
  if (!isOwn(held.execution) || !isOwn(delivered.execution)) return false;

  const assignment = normalizeAssignment(delivered.execution);
  return (
    sameJsonContent(normalizeAssignment(held.execution), assignment) &&
    (await digestCanonicalJson(assignment)) === now.assignment_digest
  );
}
