/**
 * Plans what the import does with each row. The preview uses the same plan, so that the import does what it has shown.
 */
import type { Caller } from '../../access';
import type { Target } from '../../data/targets';
import { findDuplicates, formatRowError } from '../../http/recordImport';
import type { SheetRow } from '../../http/spreadsheets';
import type { Service } from '../../service';
import { FIELD_LABELS } from '../fields';
import { changeTarget, createTarget, previewTargetChange, type TargetMembers } from '../saving';
import { COLUMNS, type ImportModes, readTargetRow } from './rows';

/**
 * `acao` decides what else a plan has: a failed row has no members, and a new target is null until
 * `importTarget` creates it.
 */
export type RowPlan =
  | { acao: 'ERRO'; erro: string }
  | { acao: 'CRIAR'; target: null; members: TargetMembers }
  | { acao: 'ATUALIZAR' | 'SEM_ALTERACAO'; target: Target; members: TargetMembers };

export type Planner = (row: SheetRow) => RowPlan;

export function createTargetImportPlanner(
  service: Service,
  caller: Caller,
  rows: SheetRow[],
  modes: ImportModes,
): Planner {
  // Looks at all rows once, before any is planned, because a single row can't show that its code
  // is repeated.
  const repeated = findDuplicates(rows.map((row) => row.cell(COLUMNS.code)));
  return (row) => {
    const code = row.cell(COLUMNS.code);
    // Applies to each row with that code, the first one included.
    if (repeated.has(code)) return { acao: 'ERRO', erro: 'O código está repetido na planilha.' };
    try {
      const { target, members } = readTargetRow(service, caller, row, modes);
      if (!target) return { acao: 'CRIAR', target, members };
      // Only previews the change, so planning a row doesn't alter the target; no changes makes the
      // row SEM_ALTERACAO.
      const { alteracoes } = previewTargetChange(service, caller, target, members);
      return { acao: alteracoes.length > 0 ? 'ATUALIZAR' : 'SEM_ALTERACAO', target, members };
    } catch (failure) {
      // A failure becomes the error of its own row, and the other rows are still planned.
      return { acao: 'ERRO', erro: formatRowError(failure, FIELD_LABELS) };
    }
  };
}

/**
 * Plans with ERRO or SEM_ALTERACAO pass through without effect.
 */
export function importTarget(service: Service, caller: Caller, plan: RowPlan): void {
  if (plan.acao === 'CRIAR') createTarget(service, caller, plan.members, 'IMPORTACAO');
  if (plan.acao === 'ATUALIZAR') changeTarget(service, caller, plan.target, plan.members);
}
