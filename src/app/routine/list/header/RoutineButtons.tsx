/*
 * Provides the icon buttons that the routine headers share for filtering, refreshing and creating
 * an execution. They hold no state: the first two report clicks to the caller, while the last
 * navigates by itself.
 */
import AddIcon from '@mui/icons-material/Add';
import FilterListIcon from '@mui/icons-material/FilterList';
import RefreshIcon from '@mui/icons-material/Refresh';
import { Badge } from '@mui/material';
import { useNavigate } from 'react-router';
import { countText } from '../../../../text/numbers';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ActionButton } from '../../../core/widgets/ActionButton';

interface DesktopFiltersButtonProps {
  activeCount: number;
  testId: string;
  onClick: () => void;
}

export function DesktopFiltersButton({ activeCount, testId, onClick }: DesktopFiltersButtonProps) {
  // With a count of 2, the badge shows 2 and the tooltip says "2 filtro(s) ativo(s)". With 0, both
  // texts are just "Filtros" and the badge hides, as Badge does with zero by default.
  const isActive = activeCount > 0;
  return (
    <Badge badgeContent={activeCount} color="error" overlap="circular">
      <ActionButton
        label={isActive ? `Filtros, ${countText(activeCount, 'ativo', 'ativos')}` : 'Filtros'}
        tooltip={isActive ? `${activeCount} filtro(s) ativo(s)` : 'Filtros'}
        data-testid={testId}
        aria-haspopup="dialog"
        onClick={onClick}
      >
        <FilterListIcon />
      </ActionButton>
    </Badge>
  );
}

/**
 * Disabled while data is being fetched, so a second click can't start another refresh on top of
 * the first.
 */
export function RefreshButton({ isFetching, onClick }: { isFetching: boolean; onClick: () => void }) {
  return (
    <ActionButton
      label={isFetching ? 'Sincronizando' : 'Atualizar agora'}
      tooltip={isFetching ? 'Sincronizando...' : undefined}
      disabled={isFetching}
      onClick={onClick}
    >
      <RefreshIcon />
    </ActionButton>
  );
}

/** `path` is the URL to return to after creating the execution, with the list's filters. */
export function NewExecutionButton({ words, path }: { words: PortalWords; path: string }) {
  // The path has its own query, so it must be encoded to fit into one parameter. Unencoded,
  // `/a?b=1&c=2` would lose `&c=2` to the outer URL; encoded, it becomes `%2Fa%3Fb%3D1%26c%3D2`.
  const navigate = useNavigate();
  return (
    <ActionButton
      label={phrase('Nova', words.execution)}
      color="primary"
      data-testid="routine-create-execution"
      onClick={() => navigate(`/execucoes/nova/individual?returnTo=${encodeURIComponent(path)}`)}
    >
      <AddIcon />
    </ActionButton>
  );
}
