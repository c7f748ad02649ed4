/** Filter, chip and column for records that are made inactive instead of deleted. */
import { Chip } from '@mui/material';
import type { FilterOption, MultipleFilter } from '../../grid/filters/filterDefinitions';

export const activeStatusOptions: FilterOption[] = [
  { value: 'true', label: 'Ativo' },
  { value: 'false', label: 'Inativo' },
];

/** Lists first show only active records. Without a chosen value, they show all. */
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

/** Returns the labels of the chosen statuses, for the closed filter. */
export function statusSelectionSummary(values: string[]): string {
  const labelOf = (value: string) => activeStatusOptions.find((option) => option.value === value)?.label;
  return values.map((value) => labelOf(value) ?? value).join(', ') || 'Todos';
}
