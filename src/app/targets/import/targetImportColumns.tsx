import { Chip, type ChipProps, Typography } from '@mui/material';
import type { TargetImportRow } from '../../../client/records/targetImport';
import { textOrDash } from '../../../text/cells';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { ImportedCell } from '../../core/grid/import/ImportedCell';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { importedResponsibles } from './targetImport';

const ACTIONS: Record<string, Pick<ChipProps, 'label' | 'color' | 'variant'>> = {
  CRIAR: { label: 'Criar', color: 'success' },
  ATUALIZAR: { label: 'Atualizar', color: 'info' },
  SEM_ALTERACAO: { label: 'Sem alteração', variant: 'outlined' },
  ERRO: { label: 'Com erro', color: 'error' },
};

function readCell(
  key: 'codigo' | 'alvo' | 'classificacoes' | 'status',
  label: string,
  minWidth: number,
): GridColumn<TargetImportRow> {
  return {
    key,
    label,
    minWidth,
    wraps: true,
    text: (row) => textOrDash(row[key]),
    cell: (row) => <ImportedCell value={row[key]} />,
  };
}

export function targetImportColumns(words: PortalWords): GridColumn<TargetImportRow>[] {
  return [
    { key: 'linha', label: 'Linha', minWidth: 76, align: 'right', text: (row) => String(row.linha) },
    {
      key: 'acao',
      label: 'Ação',
      minWidth: 142,
      text: (row) => row.acao,
      cell: ({ acao }) => <Chip size="small" {...(ACTIONS[acao] ?? { label: acao })} />,
    },
    readCell('codigo', 'Código', 100),
    readCell('alvo', words.Target, 144),
    {
      key: 'responsaveis',
      label: words.Responsibles,
      minWidth: 208,
      wraps: true,
      text: (row) => textOrDash(importedResponsibles(row).principal),
      cell: (row) => <ImportedResponsibles row={row} words={words} />,
    },
    readCell('classificacoes', words.Classifications, 142),
    readCell('status', 'Status', 142),
    {
      key: 'erros',
      label: 'Erros',
      minWidth: 194,
      wraps: true,
      text: (row) => row.erros.join(' | ') || '—',
    },
  ];
}

function ImportedResponsibles({ row, words }: { row: TargetImportRow; words: PortalWords }) {
  const { prefix, principal, others, change } = importedResponsibles(row);
  return (
    <>
      <Typography variant="body2">
        {prefix} — {words.responsible} principal: <ImportedCell value={principal} />
      </Typography>
      <Typography variant="caption" component="p">
        Demais {words.responsibles}: <ImportedCell value={others} />
      </Typography>
      {change && (
        <Typography variant="caption" component="p">
          {change}
        </Typography>
      )}
    </>
  );
}
