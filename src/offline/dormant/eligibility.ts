/**
 * Decides which executions the upload protocols of this folder support. Excludes executions that are a step of a
 * process.
 */
import type { ExecutionStatus, ExecutionStructure } from '../../form/records/executionRecords';
import { parseFormSnapshot } from '../../form/records/formRecords';
import { formHasActiveRules } from '../../form/rules/offlineSupport';
import { canFillFormOffline, hasSupportedGeolocationMode } from '../localFirst/values/formSnapshot';

/** If the form isn't frozen yet, checks its current version. */
function canFillExecutionOnPhone(
  { execution, sections }: ExecutionStructure,
  statuses: readonly ExecutionStatus[],
): boolean {
  const { formulario_snapshot: snapshot, processo_id, processo_revisao_id, processo_etapa_id } = execution;
  const form = snapshot ?? { formulario: {} };
  return (
    statuses.includes(execution.status) &&
    [processo_id, processo_revisao_id, processo_etapa_id].every((part) => !part) &&
    hasSupportedGeolocationMode(form) &&
    canFillFormOffline(form, { sections })
  );
}

/** Returns false if the test throws, as the form can't be read. */
function returnFalseOnError(test: () => boolean): boolean {
  try {
    return test();
  } catch {
    return false;
  }
}

export const isLocalFirstPreparable = (structure: ExecutionStructure) =>
  returnFalseOnError(() => canFillExecutionOnPhone(structure, ['PENDENTE']));

/** Excludes forms with rules that hide questions, as the server compares the answers question by question. */
export const isReconciliationEligible = (structure: ExecutionStructure) =>
  returnFalseOnError(
    () =>
      canFillExecutionOnPhone(structure, ['PENDENTE', 'EM_ANDAMENTO']) &&
      !formHasActiveRules(parseFormSnapshot(structure.execution.formulario_snapshot), structure.sections),
  );
