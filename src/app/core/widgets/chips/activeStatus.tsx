/** Most records are switched off, never erased. */
import { Chip } from '@mui/material';
import type { FilterOption, MultipleFilter } from '../../grid/filters/filterDefinitions';

export const activeStatusOptions: FilterOption[] = [
  { value: 'true', label: 'Ativo' },
  { value: 'false', label: 'Inativo' },
];

/** Lists open with what is active; no choice is the same as both. */
export function activeStatusFilter(options = activeStatusOptions): MultipleFilter<{ ativo: boolean }> {
  return {
    type: 'multiple',
    label: 'Status',
    options,
    initial: ['true'],
    param: 'status',
    valueIn: ({ ativo }) => String(ativo),
    closedText: statusSelectionSummary,
  };
}

export const activeStatusText = (isActive: boolean) => (isActive ? 'Ativo' : 'Inativo');

export function activeStatusChip(isActive: boolean, label = activeStatusText(isActive)) {
  return isActive ? (
    <Chip size="small" color="success" label={label} />
  ) : (
    <Chip size="small" variant="outlined" label={label} />
  );
}

export const activeStatusColumn = (minWidth: number) => ({
  key: 'ativo' as const,
  label: 'Status',
  minWidth,
  text: ({ ativo }: { ativo: boolean }) => activeStatusText(ativo),
  cell: ({ ativo }: { ativo: boolean }) => activeStatusChip(ativo),
});

/** The chosen values of a status filter in words. */
export function statusSelectionSummary(values: string[]): string {
  const labelOf = (value: string) => activeStatusOptions.find((option) => option.value === value)?.label;
  return values.map((value) => labelOf(value) ?? value).join(', ') || 'Todos';
}
