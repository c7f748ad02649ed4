/*
 * Shows the targets stored on the phone, as cards or on a map. `useOfflineTargets` supplies the
 * targets and the state of their update, and `useTargetFiltersInUrl` supplies filters and display
 * mode from the address. Both meet here: the filtered targets go to the cards or the map, and the
 * unfiltered ones provide the choices in the filter drawer. Targets, loading state and failure are
 * independent, so older targets can stay visible below an error message.
 */
import { Alert, Box, Button, Typography } from '@mui/material';
import { useMemo } from 'react';
import { phrase } from '../../../text/words/agreement';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { PullToRefresh } from '../../core/widgets/lists/PullToRefresh';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { ScreenReaderTitle } from '../../core/widgets/ScreenReaderTitle';
import { collectTargetFilterOptions } from './filters/collectTargetFilterOptions';
import { TargetFilterDrawer } from './filters/TargetFilterDrawer';
import { filterTargets } from './filters/targetFilters';
import { TargetCards } from './TargetCards';
import { TargetsMapWithCard } from './TargetsMapWithCard';
import { TargetsToolbar } from './TargetsToolbar';
import { type OfflineTargets, useOfflineTargets } from './useOfflineTargets';
import { useTargetFiltersInUrl } from './useTargetFiltersInUrl';

interface PhoneTargetsScreenProps {
  /**
   * Takes precedence over `onManage` for the button that adds a target. Without the permission
   * 'LOCAIS_CRIAR', neither is passed to the toolbar.
   */
  onCreate?: () => void;
  /** Opens the administrators' list. The button for a new target calls this if `onCreate` is undefined. */
  onManage?: () => void;
}

/** Targets that the worker may see, as cards or on a map, also offline. */
export function PhoneTargetsScreen({ onCreate, onManage }: PhoneTargetsScreenProps) {
  const { hasPermission } = useAuth();
  const words = usePortalWords();
  const address = useTargetFiltersInUrl();
  const { filters, mode, setMode } = address;
  const catalogue = useOfflineTargets(words.Targets);
  const { targets } = catalogue;
  // Memoized because the result goes on to the cards and the map, and the map moves to fit its
  // points again whenever it receives another array.
  const shown = useMemo(() => filterTargets(targets ?? [], filters), [targets, filters]);
  // Collected from all targets, not from `shown`. Otherwise choosing one city would remove the
  // other cities from the drawer.
  const choices = useMemo(() => collectTargetFilterOptions(targets ?? []), [targets]);

  // Before any targets are there, neither cards nor map are rendered, and the message about an
  // empty search is held back too, as `shown` is then empty for another reason.
  return (
    <PullToRefresh onRefresh={catalogue.updateNow}>
      <Box
        data-testid="mobile-targets"
        // no pull-to-refresh on the map, where the same gesture moves the map
        data-pull-ignore={mode === 'mapa' || undefined}
        sx={{ minHeight: mode === 'grid' ? 'calc(100dvh - 140px)' : undefined }}
      >
        <ScreenReaderTitle>{words.Targets}</ScreenReaderTitle>
        <TargetsToolbar
          words={words}
          address={address}
          catalogue={catalogue}
          onCreate={hasPermission('LOCAIS_CRIAR') ? (onCreate ?? onManage) : undefined}
          filterButton={<TargetFilterDrawer address={address} choices={choices} words={words} />}
        />
        <OfflineTargetsStatus catalogue={catalogue} none={phrase('Nenhuma', words.target)} />
        {targets && shown.length === 0 && (
          <Typography>{phrase('Nenhuma', words.target)} para esta busca.</Typography>
        )}
        {targets && mode === 'grid' && <TargetCards targets={shown} words={words} />}
        {targets && mode === 'mapa' && (
          <TargetsMapWithCard
            targets={targets}
            shown={shown}
            words={words}
            onShowGrid={() => setMode('grid')}
          />
        )}
      </Box>
    </PullToRefresh>
  );
}

/** Says that targets are loading or missing, or why they couldn't be updated. */
function OfflineTargetsStatus({ catalogue, none }: { catalogue: OfflineTargets; none: string }) {
  const { failure, retry, isLoading, targets } = catalogue;
  // Comes first, so a new attempt after a failure shows the loader and not the old message.
  if (isLoading) return <CenteredLoader message="Carregando..." />;
  // Without a failure there is something to say only if `targets` is missing. An empty array
  // counts as present and is left to the message about the search.
  if (!failure) return !targets && <Typography>{none} disponível neste momento.</Typography>;
  return (
    <Alert
      severity="error"
      sx={{ mb: 1 }}
      action={
        <Button color="inherit" size="small" onClick={retry}>
          Tentar novamente
        </Button>
      }
    >
      {failure}
    </Alert>
  );
}
