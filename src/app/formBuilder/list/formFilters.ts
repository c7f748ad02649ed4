/*
 * Narrows the list of forms by category, status, score and search text. Rows should pass through
 * `withCategoryNames` before `matchForm`, because the search also looks at the category name. The
 * status can start from the address of the page, which `parseStatusParam` turns into values of the
 * status filter.
 */
import type { CategoryRecord, FormListItem } from '../../../form/authoring/records';
import { textOrDash } from '../../../text/cells';
import { createTextSearch } from '../../../text/textSearch';
import {
  type FilterDefinitions,
  formatSelectedCount,
  type MultipleFilter,
} from '../../core/grid/filters/filterDefinitions';
import { activeStatusFilter } from '../../core/widgets/chips/activeStatus';

export function buildFormFilters(categories: CategoryRecord[], hasScoreInfo = true) {
  const filters = {
    categoria: {
      type: 'multiple',
      label: 'Categoria',
      param: null,
      options: categories.map(({ id, nome }) => ({ value: id, label: textOrDash(nome) })),
      valueIn: ({ categoria_id }) => categoria_id,
    },
    status: { ...activeStatusFilter(), closedText: formatSelectedCount },
  } satisfies FilterDefinitions<FormListItem>;
  // The score filter is offered only if the server sends the scores, in line with the score
  // column.
  return hasScoreInfo ? { ...filters, pontuacao: SCORE_FILTER } : filters;
}

const SCORE_FILTER: MultipleFilter<FormListItem> = {
  type: 'multiple',
  label: 'Pontuação',
  param: null,
  options: [
    { value: 'com', label: 'Com pontuação' },
    { value: 'sem', label: 'Sem pontuação' },
  ],
  valueIn: ({ tem_pontuacao }) => (tem_pontuacao ? 'com' : 'sem'),
};

/** Adds the names of categories where the server has sent only their ids. */
export const withCategoryNames = (forms: FormListItem[], categories: CategoryRecord[] = []): FormListItem[] =>
  forms.map((form) => {
    // A name sent by the server wins over the loaded categories.
    if (form.categoria_nome) return form;
    const category = categories.find(({ id }) => id === form.categoria_id);
    // If the category is unknown or not loaded yet, the row stays as it is. Rows are copied, not
    // changed in place.
    return category ? { ...form, categoria_nome: category.nome } : form;
  });

export const matchForm = createTextSearch((row: FormListItem) => [
  row.codigo,
  row.nome,
  row.descricao,
  row.categoria_nome,
]);

/** Filter values for `?status=`, which existing links write in several ways. */
const STATUS_PARAM_VALUES: Partial<Record<string, string[]>> = {
  ATIVO: ['true'],
  TRUE: ['true'],
  INATIVO: ['false'],
  FALSE: ['false'],
  TODOS: [],
};

export const parseStatusParam = (address: URLSearchParams): string[] =>
  STATUS_PARAM_VALUES[address.get('status')?.trim().toUpperCase() ?? ''] ?? ['true'];
