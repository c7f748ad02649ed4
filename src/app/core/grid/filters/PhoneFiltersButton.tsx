/*
 * Draws a filter button whose dot appears once at least one filter is active.
 */
import FilterListIcon from '@mui/icons-material/FilterList';
import { Badge } from '@mui/material';
import { countText } from '../../../../text/numbers';
import { ActionButton } from '../../widgets/ActionButton';

interface PhoneFiltersButtonProps {
  activeCount: number;
  testId: string;
  onClick: () => void;
}

/** Filter button for phones, with a dot instead of the number of active filters. */
export function PhoneFiltersButton({ activeCount, testId, onClick }: PhoneFiltersButtonProps) {
  // The dot says nothing to screen readers and shows no number, so the label carries the count.
  // With 0 active filters it is just "Filtros".
  return (
    <Badge variant="dot" color="primary" overlap="circular" invisible={activeCount === 0}>
      <ActionButton
        label={activeCount > 0 ? `Filtros, ${countText(activeCount, 'ativo', 'ativos')}` : 'Filtros'}
        aria-haspopup="dialog"
        data-testid={testId}
        onClick={onClick}
      >
        <FilterListIcon />
      </ActionButton>
    </Badge>
  );
}
