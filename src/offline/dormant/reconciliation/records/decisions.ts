/** The user's choice between the answers of phone and server. */
import type { UnlockRecord } from '../../../../native/tovalinOffline';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isUuid } from '../../../../text/data/identifiers';
import { isRecord } from '../../../../text/data/records';
import { parseOfflineGrant } from '../../../localFirst/binding';

export const RECONCILIATION_DECISIONS = ['USE_LOCAL', 'KEEP_SERVER'] as const;

export interface ReconciliationDecision {
  question_id: string;
  decision: (typeof RECONCILIATION_DECISIONS)[number];
}

const hasReconciliationPermission = (permissions: unknown) =>
  Array.isArray(permissions) && ['*', 'EXECUCOES_RECONCILIAR'].some((code) => permissions.includes(code));

/**
 * The offline grant must contain the permission, too: the server refuses one that the user got after the grant was
 * issued.
 */
export function canDecideReconciliation({
  permissions,
  grant,
}: Pick<UnlockRecord, 'permissions' | 'grant'>): boolean {
  try {
    return (
      hasReconciliationPermission(permissions) &&
      hasReconciliationPermission(parseOfflineGrant(grant).permissions)
    );
  } catch {
    return false;
  }
}

/** Throws unless there is exactly one decision for each question whose answers differ. */
export function validateReconciliationDecisions(
  received: unknown,
  divergent: readonly string[],
): ReconciliationDecision[] {
  const decisions = Array.isArray(received) ? (received as unknown[]) : [];
  const isDecision = (entry: unknown): entry is ReconciliationDecision =>
    isRecord(entry) &&
    isUuid(entry.question_id) &&
    (RECONCILIATION_DECISIONS as readonly unknown[]).includes(entry.decision) &&
    divergent.includes(entry.question_id);
  if (!decisions.every(isDecision)) return throwCoded('RECONCILIATION_DECISION_INVALID');
  const decided = new Set(decisions.map(({ question_id }) => question_id));
  if (decided.size !== decisions.length) throwCoded('RECONCILIATION_DECISION_INVALID');
  if (decided.size !== divergent.length) throwCoded('RECONCILIATION_RESPONSE_DIVERGENT');
  return decisions;
}
