/*
 * Shows the filtered targets on a map and, after a tap on one of them, a card for that target
 * under the map. The map reports the chosen target, whose id is kept in state, and each render
 * looks that id up in the full list rather than in the filtered one. Opening the card leads to the
 * target's page.
 */
import { Box } from '@mui/material';
import { Suspense, useState } from 'react';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';
import { lazyComponent } from '../../core/lazyLoading/lazyComponent';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { PhoneTargetCard } from './PhoneTargetCard';
import { useOpenTargetPage } from './useOpenTargetPage';

/**
 * The dynamic import keeps the map's code out of this module, and the `Suspense` below shows the
 * loader until it has arrived.
 */
const TargetsMap = lazyComponent(() => import('./TargetsMap'), 'TargetsMap');

interface TargetsMapWithCardProps {
  targets: OfflineTarget[];
  /** The targets that match the filters. */
  shown: OfflineTarget[];
  words: PortalWords;
  onShowGrid: () => void;
}

/** The map and the card of the selected target. The card stays when a filter hides the target's pin. */
export function TargetsMapWithCard({ targets, shown, words, onShowGrid }: TargetsMapWithCardProps) {
  const [selectedId, setSelectedId] = useState<string | null>(null);
  // Only the id is stored, so after an update of the list the card shows the new data. With no
  // selection, or once the target has left the list, this is undefined and no card is rendered.
  const selected = targets.find(({ id }) => id === selectedId);
  const open = useOpenTargetPage();
  return (
    <>
      <Suspense fallback={<CenteredLoader message="Carregando..." />}>
        <TargetsMap
          targets={shown}
          targetPlural={words.Targets}
          onSelect={({ id }) => setSelectedId(id)}
          onShowGrid={onShowGrid}
        />
      </Suspense>
      {selected && (
        <Box
          data-testid="mobile-targets-selected-card"
          sx={{ position: 'sticky', bottom: 'calc(64px + env(safe-area-inset-bottom))', mt: 1 }}
        >
          <PhoneTargetCard
            target={selected}
            words={words}
            iconColor="primary"
            responsiblesTestId="mobile-targets-selected-responsibles"
            onOpen={() => open(selected)}
          />
        </Box>
      )}
    </>
  );
}
