/*
 * Turns a review row into the texts and cells of the list's grid. The filters and the word search
 * in `reviewFilters` reuse some of the formatters, so a text changed here also changes what can be
 * filtered and found. Most labels are fixed, but those for the form and the target come from the
 * portal's words, which is why the columns are built by a function.
 */
import type { ReviewListRow } from '../../../../form/records/reviewRecords';
import { getStatusLabel, REVIEW_STATUSES } from '../../../../form/statuses';
import { codeAndNameOrDash } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { buildTargetColumns } from '../../../core/executions/buildTargetColumns';
import { formatFinishingWorker } from '../../../core/executions/formatFinishingWorker';
import {
  createDateTimeColumn,
  createTextColumn,
  type GridColumn,
} from '../../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';

type ReviewColumn = GridColumn<ReviewListRow>;

/**
 * These are column keys, not field names, and have to match keys built in `buildReviewColumns`:
 * `formulario` stands for the column that shows `formulario_nome`. They are plain strings, so the
 * compiler doesn't notice a mismatch.
 */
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
const LIST_STATUS_LOOKS = Object.fromEntries(
  Object.entries(REVIEW_STATUSES).map(([status, look]) => [status, { ...look, ...look.inList }]),
);

export const renderReviewStatusChip = ({ status }: ReviewListRow) => (
  <StatusChip value={status} looks={LIST_STATUS_LOOKS} compact />
);
export const formatTarget = (row: ReviewListRow) => codeAndNameOrDash(row.alvo_codigo_externo, row.alvo_nome);
/**
 * An empty name counts as missing too. The filter for reviewers takes this text as its value,
 * which makes rows without a reviewer selectable.
 */
export const formatReviewer = ({ revisor_nome }: ReviewListRow) => revisor_nome || 'Sem revisor';
export const formatReviewStatus = ({ status }: ReviewListRow) => getStatusLabel(REVIEW_STATUSES, status);

/** Always the first column, as it identifies the execution. */
export const EXECUTION_NUMBER_COLUMN: ReviewColumn = {
  key: 'numero_execucao',
  label: 'ID',
  minWidth: 104,
  text: ({ numero_execucao }) => formatExecutionNumber(numero_execucao),
  cell: ({ numero_execucao }) => (
    <strong style={{ fontVariantNumeric: 'tabular-nums' }}>{formatExecutionNumber(numero_execucao)}</strong>
  ),
};

/** All columns that users can choose from, in the order of the menu. */
export function buildReviewColumns({ Form, Target }: PortalWords): ReviewColumn[] {
  // Each key follows the spread so that it wins over one set by the helper. Don't mix up the
  // workers: `executor` shows `executor_nome` under 'Designado', while `executorReal` shows the
  // finishing worker under 'Executor'.
  return [
    { key: 'status', label: 'Status', minWidth: 165, text: formatReviewStatus, cell: renderReviewStatusChip },
    { ...createTextColumn('formulario_nome', Form, 220), key: 'formulario' },
    { key: 'alvo', label: Target, minWidth: 220, text: formatTarget },
    ...buildTargetColumns(Target, ['alvoDocumento', 'alvoEndereco', 'alvoCidadeUf', 'alvoContato']),
    { ...createTextColumn('executor_nome', 'Designado', 190), key: 'executor' },
    { key: 'executorReal', label: 'Executor', minWidth: 240, text: formatFinishingWorker },
    { key: 'revisor', label: 'Revisor', minWidth: 190, text: formatReviewer },
    { ...createDateTimeColumn('execucao_finalizada_em', 'Data de execução', 165), key: 'finalizadaEm' },
    { ...createDateTimeColumn('created_at', 'Data de criação', 165), key: 'criadaEm' },
    { ...createDateTimeColumn('revisado_em', 'Data de revisão', 165), key: 'revisadaEm' },
    { ...createTextColumn('comentario', 'Comentário', 260), key: 'comentario' },
  ];
}
