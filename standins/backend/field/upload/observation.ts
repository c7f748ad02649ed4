import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Execution } from '../../data/executions';
import { readObservation } from '../../executions/filling/answers';

export type TreatedObservation = NonNullable<DbFirstReceipt['final_observation']>;

/** Null when the phone says nothing about the closing remark, not even that there is none. */
export function treatObservation({ record }: Execution, request: DbFirstRequest): TreatedObservation | null {
  const { observacao_final: mobile } = request.original_package;
  if (mobile === undefined) return null;
  const server = record.observacao_final;
  // only a check: the phone compares its text with the one that comes back
  readObservation(mobile);
  return { decision: decide(server, mobile, request.draft_sync !== undefined), server, mobile };
}

function decide(server: string | null, mobile: string | null, isDraft: boolean) {
  if (server === mobile) return 'EQUIVALENT';
  if (isDraft) return 'APPLY_DRAFT';
  return server === null ? 'APPLY_MISSING' : 'KEEP_DATABASE';
}

export function applyObservation({ record }: Execution, treated: TreatedObservation | null): void {
  if (treated?.decision.startsWith('APPLY_')) record.observacao_final = treated.mobile;
}
