import type { ReviewListRow } from '../../../../form/records/reviewRecords';
import { getStatusLabel, REVIEW_STATUSES } from '../../../../form/statuses';
import { codeAndNameOrDash } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { buildTargetColumns } from '../../../core/executions/buildTargetColumns';
import { formatExecutor } from '../../../core/executions/formatExecutor';
import {
  createDateTimeColumn,
  createTextColumn,
  type GridColumn,
} from '../../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';

type ReviewColumn = GridColumn<ReviewListRow>;

export const DEFAULT_REVIEW_COLUMNS = [
  'status',
  'formulario',
  'alvo',
  'executor',
  'executorReal',
  'revisor',
  'finalizadaEm',
  'criadaEm',
];

/** The list highlights reviews that were returned for correction, as they will come back. */
const LIST_LOOKS = Object.fromEntries(
  Object.entries(REVIEW_STATUSES).map(([status, look]) => [status, { ...look, ...look.inList }]),
);

export const reviewStatusChip = ({ status }: ReviewListRow) => (
  <StatusChip value={status} looks={LIST_LOOKS} compact />
);
export const targetText = (row: ReviewListRow) => codeAndNameOrDash(row.alvo_codigo_externo, row.alvo_nome);
export const reviewerText = ({ revisor_nome }: ReviewListRow) => revisor_nome || 'Sem revisor';
export const statusText = ({ status }: ReviewListRow) => getStatusLabel(REVIEW_STATUSES, status);

/** Always the first column, as it identifies the execution. */
export const NUMBER_COLUMN: ReviewColumn = {
  key: 'numero_execucao',
  label: 'ID',
  minWidth: 104,
  text: ({ numero_execucao }) => formatExecutionNumber(numero_execucao),
  cell: ({ numero_execucao }) => (
    <strong style={{ fontVariantNumeric: 'tabular-nums' }}>{formatExecutionNumber(numero_execucao)}</strong>
  ),
};

/** All columns that users can choose from, in the order of the menu. */
export function reviewColumns({ Form, Target }: PortalWords): ReviewColumn[] {
  return [
    { key: 'status', label: 'Status', minWidth: 165, text: statusText, cell: reviewStatusChip },
    { ...createTextColumn('formulario_nome', Form, 220), key: 'formulario' },
    { key: 'alvo', label: Target, minWidth: 220, text: targetText },
    ...buildTargetColumns(Target, ['alvoDocumento', 'alvoEndereco', 'alvoCidadeUf', 'alvoContato']),
    { ...createTextColumn('executor_nome', 'Designado', 190), key: 'executor' },
    { key: 'executorReal', label: 'Executor', minWidth: 240, text: formatExecutor },
    { key: 'revisor', label: 'Revisor', minWidth: 190, text: reviewerText },
    { ...createDateTimeColumn('execucao_finalizada_em', 'Data de execução', 165), key: 'finalizadaEm' },
    { ...createDateTimeColumn('created_at', 'Data de criação', 165), key: 'criadaEm' },
    { ...createDateTimeColumn('revisado_em', 'Data de revisão', 165), key: 'revisadaEm' },
    { ...createTextColumn('comentario', 'Comentário', 260), key: 'comentario' },
  ];
}
