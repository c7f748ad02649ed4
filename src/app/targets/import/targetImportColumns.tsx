import { Chip, type ChipProps, Typography } from '@mui/material';
import type { TargetImportRow } from '../../../client/records/targetImport';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { ImportedCell } from '../../core/grid/import/ImportedCell';
import { type TargetLabelSet, textOrDash } from '../targetRecord';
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

export function targetImportColumns(labels: TargetLabelSet): GridColumn<TargetImportRow>[] {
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
    readCell('alvo', labels.targetSingular, 144),
    {
      key: 'responsaveis',
      label: labels.responsiblePlural,
      minWidth: 208,
      wraps: true,
      text: (row) => textOrDash(importedResponsibles(row).principal),
      cell: (row) => <ImportedResponsibles row={row} labels={labels} />,
    },
    readCell('classificacoes', labels.classificationPlural, 142),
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

function ImportedResponsibles({ row, labels }: { row: TargetImportRow; labels: TargetLabelSet }) {
  const { prefix, principal, others, change } = importedResponsibles(row);
  return (
    <>
      <Typography variant="body2">
        {prefix} — {labels.responsibleSingularLower} principal: <ImportedCell value={principal} />
      </Typography>
      <Typography variant="caption" component="p">
        Demais {labels.responsiblePluralLower}: <ImportedCell value={others} />
      </Typography>
      {change && (
        <Typography variant="caption" component="p">
          {change}
        </Typography>
      )}
    </>
  );
}
