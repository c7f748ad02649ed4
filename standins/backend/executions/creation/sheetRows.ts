/** Turns rows of an uploaded spreadsheet into planned executions, both for the preview and for the import itself. */
import type { ExecutionImportRow } from '../../../../src/client/records/executionImport';
import { todayInSaoPaulo } from '../../../../src/text/time/dates';
import { type Caller, findPortalLink } from '../../access';
import { Failure } from '../../http/failures';
import type { SheetRow } from '../../http/spreadsheets';
import type { Service } from '../../service';
import { targetAccessOf } from '../../targets/targetAccess';
import { type Assignment, findAssignment } from './assignment';
import { type PlannedTime, parsePlannedTime } from './plannedTime';

/**
 * Headings by which the cells of a row are looked up.
 */
const COLUMNS = {
  form: 'Código do Formulário',
  target: 'Código do Alvo',
  executor: 'Código do Executor',
  day: 'Data programada',
  time: 'Hora programada',
};

export const IMPORT_HEADINGS = Object.values(COLUMNS);
/**
 * The time may be left out, as parsePlannedTime accepts null for it.
 */
export const REQUIRED_HEADINGS = IMPORT_HEADINGS.filter((heading) => heading !== COLUMNS.time);

export interface RowPlan {
  report: ExecutionImportRow;
  /** Null if the row has an error. */
  order: { assignment: Assignment; plan: PlannedTime } | null;
}

/**
 * The lookup tables are built once and serve all rows, so create a new planner after forms,
 * targets or people have changed.
 */
export function createImportRowPlanner(service: Service, caller: Caller): (row: SheetRow) => RowPlan {
  const { data, clock } = service;
  const { portal } = caller;
  const { maySee } = targetAccessOf(data, caller);
  // If two items share a code, the later one wins. People without a code in this portal fall under
  // undefined, which no row can match, since lookups use text.
  const idsByCode = {
    form: new Map([...portal.formularios.values()].map(({ codigo, id }) => [codigo, id])),
    target: new Map([...portal.alvos.values()].map(({ codigo_externo, id }) => [codigo_externo, id])),
    executor: new Map(
      [...data.accounts.values()].map((account) => [
        findPortalLink(account, portal)?.codigo_identificacao,
        account.id,
      ]),
    ),
  };
  return (row) => {
    // Repeats the cells as read, so that a row with errors can still be shown.
    const told: ExecutionImportRow = {
      linha: row.linha,
      status: 'PRONTA',
      codigo_formulario: row.cell(COLUMNS.form),
      codigo_alvo: row.cell(COLUMNS.target),
      codigo_executor: row.cell(COLUMNS.executor),
      data_programada_data: toIsoDate(row.cell(COLUMNS.day)),
      data_programada_hora: row.cell(COLUMNS.time),
      numero_execucao: '',
      mensagens: [],
      erros: [],
    };
    try {
      const ids = {
        formulario_id: idsByCode.form.get(told.codigo_formulario ?? ''),
        alvo_id: idsByCode.target.get(told.codigo_alvo ?? ''),
        executor_id: idsByCode.executor.get(told.codigo_executor ?? ''),
      };
      // An unknown code has left its id undefined, which is refused here. As the first error ends
      // the attempt, a row with a wrong form and a wrong date reports just the form.
      const assignment = findAssignment(data, portal, ids, maySee);
      const plan = parsePlannedTime(told.data_programada_data, told.data_programada_hora);
      // ISO dates sort correctly as text: 2025-03-05 is less than 2025-03-06. A past day only
      // gives a warning, and the row still has an order.
      if (plan.data_programada_data < todayInSaoPaulo(new Date(clock.now()))) {
        told.status = 'AVISO';
        told.mensagens.push('A data programada já passou.');
      }
      return { report: told, order: { assignment, plan } };
    } catch (failure) {
      // Errors other than refusals aren't the row's fault and end the whole run.
      if (!(failure instanceof Failure)) throw failure;
      return { report: { ...told, status: 'ERRO', erros: [failure.message] }, order: null };
    }
  };
}

/** Also accepts dates that were typed as text, such as 05/03/2025. */
function toIsoDate(text: string | null): string | null {
  // 05/03/2025 is read as day 05, month 03, and becomes 2025-03-05. Text in another format is
  // returned as it is and left to parsePlannedTime to judge.
  const [, day, month, year] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(text ?? '') ?? [];
  return year ? `${year}-${month}-${day}` : text;
}
