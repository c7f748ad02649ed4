/*
 * Renders the bar above the phone's targets, from which the user searches, switches between map
 * and grid, updates the offline copy, filters and creates. It holds no state: search text and view
 * come from the URL state in `address`, and input goes back there, so the bar shows the change on
 * a later render. The state of the offline copy decides which buttons can be pressed.
 */
import AddIcon from '@mui/icons-material/Add';
import GridViewIcon from '@mui/icons-material/GridView';
import MapIcon from '@mui/icons-material/Map';
import RefreshIcon from '@mui/icons-material/Refresh';
import SearchIcon from '@mui/icons-material/Search';
import { Box, CircularProgress, Stack, TextField, ToggleButton, ToggleButtonGroup } from '@mui/material';
import type { ReactNode } from 'react';
import { phrase } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ActionButton } from '../../core/widgets/ActionButton';
import type { OfflineTargets } from './useOfflineTargets';
import type { TargetsMode, TargetsUrlState } from './useTargetFiltersInUrl';

interface TargetsToolbarProps {
  words: PortalWords;
  address: TargetsUrlState;
  /**
   * Only the part of the offline state that the buttons need. `isOffline` blocks creating but not
   * updating, because `updateNow` itself returns early without a network.
   */
  catalogue: Pick<OfflineTargets, 'updateNow' | 'isUpdating' | 'isOffline'>;
  /** Undefined if the user lacks the permission. */
  onCreate?: () => void;
  /**
   * Passed in ready-made, so that the bar needs neither the filter options nor the drawer behind
   * the button.
   */
  filterButton: ReactNode;
}

export function TargetsToolbar(props: TargetsToolbarProps) {
  const { words, address, catalogue, onCreate } = props;
  const { updateNow, isUpdating, isOffline } = catalogue;
  // Serves as placeholder and as `aria-label`, because the field has no visible label and the
  // placeholder disappears once text is typed.
  const searchLabel = `Buscar ${words.targets}`;
  return (
    <Stack direction="row" data-testid="mobile-targets-toolbar" sx={{ alignItems: 'center', mb: 1.5 }}>
      <TextField
        size="small"
        type="search"
        autoComplete="off"
        placeholder={searchLabel}
        value={address.searchText}
        onChange={(event) => address.type(event.target.value)}
        slotProps={{
          input: { startAdornment: <SearchIcon sx={{ mr: 0.5 }} /> },
          htmlInput: { 'aria-label': searchLabel, 'data-testid': 'mobile-targets-search' },
        }}
        sx={{ flex: 1, minWidth: 0, mr: 0.5, '& .MuiInputBase-root': { pl: 1 } }}
      />
      <ToggleButtonGroup
        exclusive
        size="small"
        aria-label={`Visualização de ${words.Targets}`}
        value={address.mode}
        // `mode` is null if the selected button is pressed again
        onChange={(_event, mode: TargetsMode | null) => mode && address.setMode(mode)}
      >
        {MODES.map(({ mode, label, Icon }) => (
          <ToggleButton
            key={mode}
            value={mode}
            aria-label={label}
            data-testid={`mobile-targets-mode-${mode === 'mapa' ? 'map' : 'grid'}`}
          >
            <Icon fontSize="small" />
            <Box component="span" sx={{ display: { xs: 'none', sm: 'inline' }, ml: 0.5 }}>
              {label}
            </Box>
          </ToggleButton>
        ))}
      </ToggleButtonGroup>
      <ActionButton label={`Atualizar ${words.Targets}`} disabled={isUpdating} onClick={updateNow}>
        {isUpdating ? <CircularProgress size={24} aria-hidden /> : <RefreshIcon />}
      </ActionButton>
      {props.filterButton}
      {onCreate && (
        <ActionButton
          label={phrase('Nova', words.target)}
          data-testid="mobile-targets-create-button"
          disabled={isOffline}
          onClick={onCreate}
        >
          <AddIcon />
        </ActionButton>
      )}
    </Stack>
  );
}

/**
 * Declared below the component, which works because it is read only during rendering, after the
 * module has been evaluated. `as const` keeps the modes as the literals 'mapa' and 'grid' instead
 * of plain strings.
 */
const MODES = [
  { mode: 'mapa', label: 'Mapa', Icon: MapIcon },
  { mode: 'grid', label: 'Grid', Icon: GridViewIcon },
] as const;
