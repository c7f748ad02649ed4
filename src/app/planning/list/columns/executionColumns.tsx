import { Typography } from '@mui/material';
import type { ExecutionSummary } from '../../../../form/executionRecords';
import { formatCellValue } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { formatScheduledDateTime } from '../../../../text/time/scheduledDateTime';
import { phrase } from '../../../../text/words/agreement';
import type { GridColumn } from '../../../core/grid/columns/gridColumns';
import { formatExportDateTime } from '../../../core/grid/exports/exportTexts';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import { joinOrDash, textOrDash } from '../../../targets/targetRecord';
import {
  addressText,
  executorText,
  positionsText,
  responsibleText,
  scoreText,
  statusText,
  targetText,
} from '../executionTexts';

type ExecutionColumn = GridColumn<ExecutionSummary>;

export const DEFAULT_COLUMNS = [
  'formulario_nome',
  'alvo_nome',
  'usuario_nome',
  'executor_real',
  'status',
  'localizacao',
  'data_programada',
  'nota_final',
  'finalizado_em',
];

/** It tells executions apart: always there, and always first. */
export const NUMBER_COLUMN: ExecutionColumn = {
  key: 'numero_execucao',
  label: 'ID',
  minWidth: 104,
  sortKey: 'numero_execucao',
  text: ({ numero_execucao }) => formatExecutionNumber(numero_execucao),
};

/** A column that shows a member of the record as it is. */
function plain(key: keyof ExecutionSummary, label: string, minWidth: number): ExecutionColumn {
  return { key, label, minWidth, sortKey: key, text: (row) => textOrDash(row[key]) };
}

function instant(key: 'created_at' | 'iniciado_em' | 'finalizado_em', label: string): ExecutionColumn {
  return {
    key,
    label,
    minWidth: 140,
    sortKey: key,
    text: (row) => formatCellValue(row[key], 'datetime'),
    pdfText: (row) => formatExportDateTime(row[key]),
  };
}

/** All that people can choose from, in the order in which it is offered. */
export function executionColumns({ Form, Target }: PortalWords): ExecutionColumn[] {
  const ofTheTarget = phrase('da', Target);
  return [
    plain('formulario_nome', Form, 180),
    { key: 'alvo_nome', label: Target, minWidth: 200, sortKey: 'alvo_nome', text: targetText },
    {
      key: 'responsavel_alvo',
      label: `Responsável ${ofTheTarget}`,
      minWidth: 210,
      text: responsibleText,
    },
    {
      key: 'alvo_documento',
      label: `Documento ${ofTheTarget}`,
      minWidth: 160,
      text: (row) => textOrDash(row.alvo_cadastro_cpf_cnpj),
    },
    { key: 'alvo_endereco', label: `Endereço ${ofTheTarget}`, minWidth: 260, text: addressText },
    {
      key: 'alvo_cidade_uf',
      label: `Cidade/UF ${ofTheTarget}`,
      minWidth: 170,
      text: (row) => joinOrDash([row.alvo_cadastro_cidade, row.alvo_cadastro_estado], ' / '),
    },
    {
      key: 'alvo_contato',
      label: `Contato ${ofTheTarget}`,
      minWidth: 220,
      text: (row) => joinOrDash([row.alvo_cadastro_contato_nome, row.alvo_cadastro_contato_telefone], ' · '),
    },
    plain('equipe_nome', 'Equipe', 140),
    plain('usuario_nome', 'Designado', 170),
    { key: 'executor_real', label: 'Executor', minWidth: 190, text: executorText },
    {
      key: 'status',
      label: 'Status',
      minWidth: 130,
      sortKey: 'status',
      text: statusText,
      cell: ({ status }) => <StatusChip value={status} compact />,
    },
    { key: 'localizacao', label: 'Localização', minWidth: 145, text: positionsText },
    {
      key: 'nota_final',
      label: 'Pontuação final',
      minWidth: 120,
      sortKey: 'nota_final',
      text: scoreText,
      cell: (row) => (
        <Typography
          component="span"
          variant="inherit"
          color={row.tem_pontuacao ? 'textPrimary' : 'textSecondary'}
        >
          {scoreText(row)}
        </Typography>
      ),
    },
    {
      key: 'data_programada',
      label: 'Data programada',
      minWidth: 140,
      sortKey: 'data_programada',
      text: (row) =>
        formatScheduledDateTime(row.data_programada_data, row.data_programada_hora, row.data_programada),
    },
    instant('created_at', 'Criação'),
    instant('iniciado_em', 'Início'),
    instant('finalizado_em', 'Conclusão'),
  ];
}
