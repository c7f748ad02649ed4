/** What a row would do. Preview and takeover both ask here, so that what people confirmed is what happens. */
import { isRecord } from '../../../../src/text/data/records';
import type { Caller } from '../../access';
import type { Target } from '../../data/targets';
import { Failure } from '../../http/failures';
import type { SheetRow } from '../../http/spreadsheets';
import type { Service } from '../../service';
import { FIELD_LABELS } from '../fields';
import { changedTarget, changeTarget, createTarget, type TargetMembers } from '../saving';
import { COLUMNS, type ImportModes, readRow } from './rows';

export type RowPlan =
  | { acao: 'ERRO'; erro: string }
  | { acao: 'CRIAR'; target: null; members: TargetMembers }
  | { acao: 'ATUALIZAR' | 'SEM_ALTERACAO'; target: Target; members: TargetMembers };

export type Planner = (row: SheetRow) => RowPlan;

export function importPlanner(
  service: Service,
  caller: Caller,
  rows: SheetRow[],
  modes: ImportModes,
): Planner {
  const seen = new Set<string | null>();
  const repeated = new Set<string | null>();
  for (const row of rows) {
    const code = row.cell(COLUMNS.code);
    (seen.has(code) ? repeated : seen).add(code);
  }
  return (row) => {
    const code = row.cell(COLUMNS.code);
    // nobody can tell which of the rows counts
    if (code && repeated.has(code)) return { acao: 'ERRO', erro: 'O código está repetido na planilha.' };
    try {
      const { target, members } = readRow(service, caller, row, modes);
      if (!target) return { acao: 'CRIAR', target, members };
      const { alteracoes } = changedTarget(service, caller, target, members);
      return { acao: alteracoes.length > 0 ? 'ATUALIZAR' : 'SEM_ALTERACAO', target, members };
    } catch (failure) {
      if (!(failure instanceof Failure)) throw failure;
      return { acao: 'ERRO', erro: sentenceOf(failure) };
    }
  };
}

/** A refusal speaks of its field as if it stood beside it; in a list of rows the column has to be named. */
function sentenceOf({ message, details }: Failure): string {
  const fields = isRecord(details) && isRecord(details.fieldErrors) ? Object.keys(details.fieldErrors) : [];
  const label = Object.entries(FIELD_LABELS).find(([field]) => field === fields[0])?.[1];
  return label ? `${label}: ${message}` : message;
}

export function carryOut(service: Service, caller: Caller, plan: RowPlan): void {
  if (plan.acao === 'CRIAR') createTarget(service, caller, plan.members, 'IMPORTACAO');
  if (plan.acao === 'ATUALIZAR') changeTarget(service, caller, plan.target, plan.members);
}
