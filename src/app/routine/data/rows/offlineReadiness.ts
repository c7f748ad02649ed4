/** Explains why an execution can't be opened on this phone now. The texts are the same in every Portal. */
import { CORRECTION_NEEDS_CONNECTION, FAILURES, failureMessageFor } from '../../../../form/failureCodes';
import type { RoutineRow } from '../../../../form/records/executionRecords';

export const NEEDS_CONNECTION = 'Esta execução precisa de conexão para continuar neste aparelho.';
export const NOT_PREPARED = FAILURES.WORK_PACKAGE_SNAPSHOT_UNAVAILABLE.row;

export function explainWhyRowCantOpen(row: RoutineRow): string {
  if (row._work_package_conflict) {
    return 'Conflito detectado. Os dados locais foram preservados para análise.';
  }
  const code = row._work_package_eligibility_code;
  if (code === 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED' && row.status === 'CORRECAO_SOLICITADA') {
    return CORRECTION_NEEDS_CONNECTION;
  }
  return failureMessageFor(code, 'row') ?? NEEDS_CONNECTION;
}
