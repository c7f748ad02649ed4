import type { TargetImportRow } from '../../../client/records/targetImport';

/**
 * Returns a row's responsible users as they will be saved. If the row has errors, returns them as in the spreadsheet.
 */
export function describeImportedResponsibles(row: TargetImportRow) {
  const { responsaveisAdicionar: added, responsaveisRemover: removed } = row;
  const isRefused = row.acao === 'ERRO';
  const change = `Vínculos: + ${added.join('; ') || '—'} · − ${removed.join('; ') || '—'}`;
  return {
    prefix: isRefused ? 'Informado' : row.acao === 'CRIAR' ? 'Previsto' : 'Final',
    principal: isRefused ? row.responsavelPrincipalInformado : row.responsavelPrincipalFinal,
    others: isRefused ? row.demaisResponsaveis : row.demaisResponsaveisFinais.join('; '),
    change: row.acao === 'ATUALIZAR' && added.length + removed.length > 0 ? change : null,
  };
}
