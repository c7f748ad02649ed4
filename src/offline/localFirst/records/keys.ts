/**
 * Vault keys for the records of one execution, and for the indexes of all executions of a user. The keys don't depend
 * on the form, so an execution keeps them when it is prepared again with a changed form.
 */
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';

/** Owner of records: one user in one Portal of one server, on one phone. */
export type ScopeTuple = [
  serverId: string,
  issuer: string,
  usuarioId: string,
  empresaId: string,
  deviceId: string,
];

export function bindingScopeTuple(
  binding: Omit<OfflineBinding, 'executionId' | 'snapshotDigest'>,
): ScopeTuple {
  return [binding.serverId, binding.issuer, binding.usuarioId, binding.empresaId, binding.deviceId];
}

export type LocalFirstKeys = Awaited<ReturnType<typeof localFirstKeys>>;

/** Cache of one user's key digests, as lists and downloads need thousands of them. */
let known = { scope: '', digests: new Map<string, Promise<string>>() };

function getVaultKeySuffix(scope: ScopeTuple, executionId?: string): Promise<string> {
  const name = scope.join(' ');
  if (known.scope !== name) known = { scope: name, digests: new Map() };
  const { digests } = known;
  const place = executionId ?? '';
  const digest = digests.get(place) ?? digestCanonicalJson(executionId ? [...scope, executionId] : scope);
  digests.set(place, digest);
  return digest;
}

export async function localFirstKeys(binding: OfflineBinding) {
  const scope = bindingScopeTuple(binding);
  const [execution, shared] = await Promise.all([
    getVaultKeySuffix(scope, binding.executionId),
    getVaultKeySuffix(scope),
  ]);
  return {
    head: `localfirst:1:head:${execution}`,
    prepared: `localfirst:1:prepared:${execution}`,
    answer: (questionId: string) =>
      isUuid(questionId)
        ? `localfirst:1:answer:${execution}:${questionId}`
        : throwCoded('LOCALFIRST_QUESTION_INVALID'),
    packet: `localfirst:1:package:${execution}`,
    mediaIndex: `localfirst:1:media:${execution}`,
    mediaPending: `localfirst:1:media-pending:${execution}`,
    draft: `dbfirst:1:draft:${execution}`,
    draftReceipt: `dbfirst:1:draft-receipt:${execution}`,
    dbRequest: `dbfirst:1:request:${execution}`,
    dbRequestHash: `dbfirst:1:request-hash:${execution}`,
    dbReceipt: `dbfirst:1:receipt:${execution}`,
    dbLegacyHead: `dbfirst:1:legacy-head:${execution}`,
    discard: `localfirst:1:discard:${execution}`,
    cleanup: `localfirst:1:discard-cleanup:${execution}`,
    workItem: `workpackage:1:item:${execution}`,
    recBaseline: `reconciliation:1:baseline:${execution}`,
    recState: `reconciliation:1:state:${execution}`,
    recPlan: `reconciliation:1:plan:${execution}`,
    recApply: `reconciliation:1:apply:${execution}`,
    recReceipt: `reconciliation:1:receipt:${execution}`,
    recAccepted: `reconciliation:1:accepted:${execution}`,
    start2Context: `start2:1:context:${execution}`,
    /** Indexes shared by all executions of the user. */
    queue: `localfirst:1:queue:${shared}`,
    finished: `localfirst:1:finished:${shared}`,
    active: `localfirst:1:active:${shared}`,
    discardIndex: `localfirst:1:discard-index:${shared}`,
    cleanupQueue: `localfirst:1:discard-cleanup-queue:${shared}`,
    workIndex: `workpackage:1:index:${shared}`,
  };
}

/** Keys of the reconciliation records, which are removed together with the execution. */
export const listReconciliationVaultKeys = (keys: LocalFirstKeys) => [
  keys.recBaseline,
  keys.recState,
  keys.recPlan,
  keys.recApply,
  keys.recReceipt,
  keys.recAccepted,
];
