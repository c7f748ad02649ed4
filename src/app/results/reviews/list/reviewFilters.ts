/** Filters for the list of reviews. Their keys are also the parameters in the page's address. */
import type { ReviewStatus } from '../../../../form/records/executionRecords';
import type { ReviewListRow } from '../../../../form/records/reviewRecords';
import { getStatusLabel, REVIEW_STATUSES } from '../../../../form/statuses';
import { createTextSearch } from '../../../../text/textSearch';
import { phrase } from '../../../../text/words/agreement';
import { formatFinishingWorker } from '../../../core/executions/formatFinishingWorker';
import {
  type FilterDefinitions,
  formatSelectedCount,
  type RowFilterValue,
} from '../../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { formatReviewer, formatReviewStatus } from './reviewColumns';

const ALL_STATUSES = Object.keys(REVIEW_STATUSES) as ReviewStatus[];

/** Reviews that wait for a decision or a correction. */
const OPEN_STATUSES: ReviewStatus[] = ['PENDENTE', 'EM_ANALISE', 'AJUSTE_SOLICITADO'];

/** Returns the statuses that the list shows at first, out of those that the user may see. */
export function getDefaultReviewStatuses(visible: ReviewStatus[]): ReviewStatus[] {
  const open = OPEN_STATUSES.filter((status) => visible.includes(status));
  return open.length > 0 ? open : visible.length > 0 ? visible.slice(0, 1) : OPEN_STATUSES;
}

/** Returns the name of a single choice, or the number of several. */
function formatSelectedOptions(chosen: string[], labelOf = (value: string) => value): string {
  const [only] = chosen;
  return only && chosen.length === 1 ? labelOf(only) : formatSelectedCount(chosen);
}

/** Filter whose options are the values found in the rows. */
function buildFilterFromRowValues(
  label: string,
  keptAs: string,
  valueIn: (row: ReviewListRow) => RowFilterValue,
) {
  return {
    type: 'multiple' as const,
    label,
    param: null,
    options: [],
    keptAs,
    valueIn,
    closedText: (chosen: string[]) => formatSelectedOptions(chosen),
  };
}

export function buildReviewFilters({ Form, Target, Execution }: PortalWords, visible: ReviewStatus[]) {
  const offered = visible.length > 0 ? visible : ALL_STATUSES;
  return {
    numero_execucao: { type: 'text', label: `ID ${phrase('da', Execution)}`, param: null },
    status: {
      type: 'multiple',
      label: 'Status',
      param: null,
      options: offered.map((status) => ({ value: status, label: REVIEW_STATUSES[status].label })),
      initial: getDefaultReviewStatuses(visible),
      valueIn: (row) => row.status,
      closedText: (chosen) =>
        formatSelectedOptions(chosen, (status) => getStatusLabel(REVIEW_STATUSES, status)),
    },
    designado: buildFilterFromRowValues('Designado', 'executor', (row) => row.executor_nome),
    executor: buildFilterFromRowValues('Executor', 'executorReal', (row) =>
      formatFinishingWorker(row).replace(/^—$/, ''),
    ),
    revisor: buildFilterFromRowValues('Revisor', 'revisor', formatReviewer),
    formulario: buildFilterFromRowValues(Form, 'formulario', (row) => row.formulario_nome),
    alvo: buildFilterFromRowValues(Target, 'alvo', (row) => row.alvo_nome),
  } satisfies FilterDefinitions<ReviewListRow>;
}

export const reviewSearch = createTextSearch((row: ReviewListRow) => [
  row.formulario_nome,
  row.alvo_nome,
  row.alvo_codigo_externo,
  row.executor_nome,
  formatFinishingWorker(row),
  formatReviewer(row),
  formatReviewStatus(row),
  row.comentario,
]);
