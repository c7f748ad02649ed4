/*
 * Shows what an import would do, row by row, without carrying it out. Each row goes through the
 * given planner, and its plan supplies the action, the errors and the responsible users, while the
 * other columns repeat the cells as they were read. `buildImportPreview` then makes the whole
 * preview from these rows.
 */
import type { TargetImportPreview, TargetImportRow } from '../../../../src/client/records/targetImport';
import type { BackendData, Portal } from '../../data/backendData';
import { currentResponsibleLinks } from '../../data/targets';
import { buildImportPreview } from '../../http/recordImport';
import type { SheetRow } from '../../http/spreadsheets';
import { personRecord } from '../record';
import type { TargetMembers } from '../saving';
import type { Planner, RowPlan } from './plan';
import { COLUMNS } from './rows';

export function previewTargetImport(
  data: BackendData,
  portal: Portal,
  rows: SheetRow[],
  planRow: Planner,
): TargetImportPreview {
  const previews = rows.map((row): TargetImportRow => {
    const plan = planRow(row);
    return {
      linha: row.linha,
      acao: plan.acao,
      codigo: row.cell(COLUMNS.code),
      alvo: row.cell(COLUMNS.name),
      classificacoes: row.cell(COLUMNS.classifications),
      status: row.cell(COLUMNS.status),
      erros: plan.acao === 'ERRO' ? [plan.erro] : [],
      ...previewResponsibles(data, portal, row, plan),
    };
  });
  return buildImportPreview(previews);
}

function previewResponsibles(data: BackendData, portal: Portal, row: SheetRow, plan: RowPlan) {
  // A failed row has no resolved users, so the cells are shown as they were written.
  if (plan.acao === 'ERRO') {
    return {
      ...NO_PEOPLE,
      responsavelPrincipalInformado: row.cell(COLUMNS.principal),
      demaisResponsaveis: row.cell(COLUMNS.others),
    };
  }
  // Names each user once, even one with several roles, and skips ids without an account.
  const names = (links: TargetMembers['responsaveis']) =>
    [...new Set(links.map(({ usuario_id }) => usuario_id))].flatMap((id) => {
      const account = data.accounts.get(id);
      return account ? [personRecord(portal, account).identificacao_label] : [];
    });
  const { responsaveis } = plan.members;
  const after = names(responsaveis);
  const before = names(plan.target ? currentResponsibleLinks(plan.target) : []);
  // The list has no entry if there is no main responsible user; the default then gives null.
  const [principal = null] = names(responsaveis.filter(({ papel }) => papel === 'PRINCIPAL'));
  // People are compared by label. If A and B were responsible and B and C will be, C is added and
  // A removed. Those two lists stay empty for a new target, whose users appear only as final ones.
  return {
    ...NO_PEOPLE,
    responsavelPrincipalFinal: principal,
    demaisResponsaveisFinais: after.filter((name) => name !== principal),
    ...(plan.acao === 'ATUALIZAR' && {
      responsaveisAdicionar: after.filter((name) => !before.includes(name)),
      responsaveisRemover: before.filter((name) => !after.includes(name)),
    }),
  };
}

/**
 * Spread first, so that every row has all members. The empty arrays are shared between rows and
 * must not be changed in place.
 */
const NO_PEOPLE = {
  responsavelPrincipalInformado: null,
  demaisResponsaveis: null,
  responsavelPrincipalFinal: null,
  demaisResponsaveisFinais: [],
  responsaveisAdicionar: [],
  responsaveisRemover: [],
};
