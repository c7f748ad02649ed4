/** A spreadsheet of targets in the words that people read. */
import type { TargetImportRow } from '../../../client/records/targetImport';

/** The people of a row: as they were read when it is in error, else as they will be. */
export function importedResponsibles(row: TargetImportRow) {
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
