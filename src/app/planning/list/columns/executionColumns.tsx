import { Typography } from '@mui/material';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { formatScheduledDateTime } from '../../../../text/time/scheduledDateTime';
import { phrase } from '../../../../text/words/agreement';
import { buildTargetColumns } from '../../../core/executions/buildTargetColumns';
import { formatFinishingWorker } from '../../../core/executions/formatFinishingWorker';
import {
  createDateTimeColumn,
  createTextColumn,
  type GridColumn,
} from '../../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import {
  formatRecordedLocations,
  formatScore,
  formatStatus,
  formatTarget,
  formatTargetResponsible,
} from './executionTexts';
import type { ExecutionSortKey } from './sortExecutions';

type ExecutionColumn = GridColumn<ExecutionSummary, ExecutionSortKey>;

export const DEFAULT_COLUMNS = [
  'formulario_nome',
  'alvo_nome',
  'usuario_nome',
  // due date and status come early, to be visible on small screens: planners need them most
  'data_programada',
  'status',
  'executor_real',
  'localizacao',
  'nota_final',
  'finalizado_em',
];

/** Always visible and always first, as it identifies the execution. */
export const NUMBER_COLUMN: ExecutionColumn = {
  key: 'numero_execucao',
  label: 'ID',
  minWidth: 76,
  sortKey: 'numero_execucao',
  text: ({ numero_execucao }) => formatExecutionNumber(numero_execucao),
  cell: ({ numero_execucao }) => (
    <span style={{ fontVariantNumeric: 'tabular-nums' }}>{formatExecutionNumber(numero_execucao)}</span>
  ),
};

/** Column with an unformatted field of the record, by which the list can be sorted. */
function createSortableColumn(
  key: ExecutionSortKey & keyof ExecutionSummary,
  label: string,
  minWidth: number,
): ExecutionColumn {
  return { ...createTextColumn(key, label, minWidth), sortKey: key };
}

function createTimeColumn(
  key: 'created_at' | 'iniciado_em' | 'finalizado_em',
  label: string,
): ExecutionColumn {
  return { ...createDateTimeColumn(key, label, 140), sortKey: key };
}

/** All columns that users can choose, in the order of the menu. */
export function buildExecutionColumns({ Form, Target }: PortalWords): ExecutionColumn[] {
  return [
    createSortableColumn('formulario_nome', Form, 180),
    { key: 'alvo_nome', label: Target, minWidth: 190, sortKey: 'alvo_nome', text: formatTarget },
    {
      key: 'responsavel_alvo',
      label: `Responsável ${phrase('da', Target)}`,
      minWidth: 210,
      text: formatTargetResponsible,
    },
    ...buildTargetColumns(Target, ['alvo_documento', 'alvo_endereco', 'alvo_cidade_uf', 'alvo_contato']),
    createSortableColumn('equipe_nome', 'Equipe', 140),
    createSortableColumn('usuario_nome', 'Designado', 162),
    { key: 'executor_real', label: 'Executor', minWidth: 162, text: formatFinishingWorker },
    {
      key: 'status',
      label: 'Status',
      minWidth: 130,
      sortKey: 'status',
      text: formatStatus,
      cell: ({ status }) => <StatusChip value={status} compact />,
    },
    { key: 'localizacao', label: 'Localização', minWidth: 145, text: formatRecordedLocations },
    {
      key: 'nota_final',
      label: 'Pontuação final',
      minWidth: 160,
      sortKey: 'nota_final',
      text: formatScore,
      cell: (row) => (
        <Typography
          component="span"
          variant="inherit"
          color={row.tem_pontuacao ? 'textPrimary' : 'textSecondary'}
        >
          {formatScore(row)}
        </Typography>
      ),
    },
    {
      key: 'data_programada',
      label: 'Data programada',
      minWidth: 168,
      sortKey: 'data_programada',
      text: (row) =>
        formatScheduledDateTime(row.data_programada_data, row.data_programada_hora, row.data_programada),
    },
    createTimeColumn('created_at', 'Criação'),
    createTimeColumn('iniciado_em', 'Início'),
    createTimeColumn('finalizado_em', 'Conclusão'),
  ];
}
