import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Execution } from '../../data/executions';
import { readObservation } from '../../executions/filling/answers';

export type TreatedObservation = NonNullable<DbFirstReceipt['final_observation']>;

/** Null if the upload doesn't mention the final observation. If it is empty, the phone sends null. */
export function treatObservation({ record }: Execution, request: DbFirstRequest): TreatedObservation | null {
  const { observacao_final: mobile } = request.original_package;
  if (mobile === undefined) return null;
  const server = record.observacao_final;
  // only validated, not normalised: the phone compares the response with the text that it sent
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
