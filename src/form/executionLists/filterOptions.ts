/** Options in the menus of the list filters. */
import { ROUTINE_TEXT_COLLATOR } from '../../text/collation';
import type { ListedExecution } from '../records/executionRecords';
import type { ExecutionFacet } from './executionFilters';

export interface FilterOption {
  id: string;
  label: string;
}

/** Filters whose options are taken from the rows. The options of the status filter are fixed. */
type OptionFacet = Exclude<ExecutionFacet, 'status'>;

/** Returns the values that occur in the rows, as options for a filter. */
export function executionFilterOptions(rows: ListedExecution[], facet: OptionFacet): FilterOption[] {
  const labels = new Map<string, string>();
  for (const row of rows) {
    const { id, label } = toFilterOption(row, facet);
    if (id && label && !labels.has(id)) labels.set(id, label);
  }
  return sortFilterOptions(labels);
}

function toFilterOption(row: ListedExecution, facet: OptionFacet) {
  if (facet === 'form') return { id: row.formulario_id, label: row.formulario_nome.trim() };
  if (facet === 'designated') return { id: row.usuario_id, label: row.designado_nome.trim() };
  const name = row.alvo_nome.trim();
  const code = row.alvo_codigo_externo.trim();
  return { id: row.alvo_id, label: name && code ? `${code} · ${name}` : name };
}

/** Keeps chosen options in the menu, even if no row with them is left. */
export function withSelectedFilterOptions(
  options: FilterOption[],
  fallbackOptions: FilterOption[],
  selectedIds: string[],
): FilterOption[] {
  const labels = new Map(options.map(({ id, label }) => [id, label]));
  for (const id of selectedIds) {
    if (labels.has(id)) continue;
    labels.set(id, fallbackOptions.find((option) => option.id === id)?.label ?? id);
  }
  return sortFilterOptions(labels);
}

function sortFilterOptions(labels: Map<string, string>): FilterOption[] {
  return Array.from(labels, ([id, label]) => ({ id, label })).sort((a, b) =>
    ROUTINE_TEXT_COLLATOR.compare(a.label, b.label),
  );
}
