import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Execution } from '../../data/executions';
import { parseFinalObservation } from '../../executions/filling/answers';

export type DecidedObservation = NonNullable<DbFirstReceipt['final_observation']>;

/** Null if the upload doesn't mention the final observation. If it is empty, the phone sends null. */
export function decideFinalObservation(
  { record }: Execution,
  request: DbFirstRequest,
): DecidedObservation | null {
  const { observacao_final: mobile } = request.original_package;
  if (mobile === undefined) return null;
  const server = record.observacao_final;
  // only validated, not normalised: the phone compares the response with the text that it sent
  parseFinalObservation(mobile);
  return { decision: compareObservations(server, mobile, request.draft_sync !== undefined), server, mobile };
}

function compareObservations(server: string | null, mobile: string | null, isDraft: boolean) {
  if (server === mobile) return 'EQUIVALENT';
  if (isDraft) return 'APPLY_DRAFT';
  return server === null ? 'APPLY_MISSING' : 'KEEP_DATABASE';
}

export function applyFinalObservation({ record }: Execution, treated: DecidedObservation | null): void {
  if (treated?.decision.startsWith('APPLY_')) record.observacao_final = treated.mobile;
}
