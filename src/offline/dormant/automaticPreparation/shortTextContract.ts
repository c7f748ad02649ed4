import { isOfflineStartEligible } from '../../../form/offlineEligibility';
import type { ExecutionStructure, RoutineRow } from '../../../form/records/executionRecords';
import type { RawFormSnapshot } from '../../../form/records/formRecords';

/**
 * Whether the execution could be started without a connection once its form is frozen: its only question is a short
 * text, and the start needs no GPS position.
 */
export function fitsPendingShortTextContract(
  { execution, sections }: ExecutionStructure,
  { geolocalizacao_modo_efetivo }: Pick<RoutineRow, 'geolocalizacao_modo_efetivo'>,
): boolean {
  const frozen = {
    ...execution.formulario_snapshot,
    formulario: { geolocalizacao_modo: geolocalizacao_modo_efetivo },
  } as RawFormSnapshot;
  const { status } = execution;
  const asFrozen = { status, snapshot_criado_em: 'soon', formulario_snapshot: frozen };
  return isOfflineStartEligible({ execution: asFrozen, sections });
}
