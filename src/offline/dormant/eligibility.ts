/** Which executions the roads of this folder take: what belongs to a process is never filled on a phone. */
import { MEDIA_ENABLED } from '../../boot/buildSettings';
import { isOfflineProtocol2Eligible } from '../../form/offlineEligibility';
import type { ExecutionStatus, ExecutionStructure } from '../../form/records/executionRecords';
import { parseFormSnapshot } from '../../form/records/formRecords';
import { formHasActiveRules } from '../../form/rules/offlineSupport';
import { hasSupportedGeolocationMode } from '../localFirst/values/frozenForm';

/** Also before its form is frozen: then the form as it is now has to do. */
function isTaken({ execution, sections }: ExecutionStructure, statuses: readonly ExecutionStatus[]): boolean {
  const { formulario_snapshot: snapshot, processo_id, processo_revisao_id, processo_etapa_id } = execution;
  const filled = { status: 'EM_ANDAMENTO' as const, formulario_snapshot: snapshot ?? { formulario: {} } };
  return (
    statuses.includes(execution.status) &&
    [processo_id, processo_revisao_id, processo_etapa_id].every((part) => !part) &&
    hasSupportedGeolocationMode(filled.formulario_snapshot) &&
    isOfflineProtocol2Eligible({ execution: filled, sections }, { allowMedia: MEDIA_ENABLED })
  );
}

/** A form that can't even be read is none. */
function isTrue(test: () => boolean): boolean {
  try {
    return test();
  } catch {
    return false;
  }
}

export const isLocalFirstPreparable = (structure: ExecutionStructure) =>
  isTrue(() => isTaken(structure, ['PENDENTE']));

/** The server compares answers question by question, which rules that hide some of them would upset. */
export const isReconciliationEligible = (structure: ExecutionStructure) =>
  isTrue(
    () =>
      isTaken(structure, ['PENDENTE', 'EM_ANDAMENTO']) &&
      !formHasActiveRules(parseFormSnapshot(structure.execution.formulario_snapshot), structure.sections),
  );
