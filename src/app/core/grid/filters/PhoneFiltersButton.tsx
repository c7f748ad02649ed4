import FilterListIcon from '@mui/icons-material/FilterList';
import { Badge } from '@mui/material';
import { countText } from '../../../../text/numbers';
import { ActionButton } from '../../widgets/ActionButton';

interface PhoneFiltersButtonProps {
  activeCount: number;
  testId: string;
  onClick: () => void;
}

/** Where there is no room for a number, a dot says that the list is narrowed. */
export function PhoneFiltersButton({ activeCount, testId, onClick }: PhoneFiltersButtonProps) {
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
