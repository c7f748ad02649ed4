/*
 * Draws the button that opens the filters and shows how many are active. With a count of 0 the
 * badge hides itself, and the tooltip and fill are left out.
 */
import FilterListIcon from '@mui/icons-material/FilterList';
import { Badge } from '@mui/material';
import { ActionButton } from '../../widgets/ActionButton';

interface FiltersButtonProps {
  /** Number of filters that differ from their initial value. */
  activeCount: number;
  disabled?: boolean;
  onClick: () => void;
}

export function FiltersButton({ activeCount, disabled, onClick }: FiltersButtonProps) {
  const hasActive = activeCount > 0;
  return (
    <Badge badgeContent={activeCount} color="error" overlap="circular">
      <ActionButton
        label="Filtros"
        tooltip={hasActive ? `${activeCount} filtro(s) ativo(s)` : undefined}
        aria-haspopup="dialog"
        disabled={disabled}
        onClick={onClick}
        sx={hasActive ? FILLED : undefined}
      >
        <FilterListIcon />
      </ActionButton>
    </Badge>
  );
}

/**
 * The hover colour is set too, so that the button stays filled under the pointer and its
 * contrasting icon stays readable.
 */
const FILLED = {
  color: 'primary.contrastText',
  bgcolor: 'primary.main',
  '&:hover': { bgcolor: 'primary.dark' },
};
