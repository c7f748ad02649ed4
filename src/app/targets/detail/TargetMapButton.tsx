/*
 * Offers a button that opens the target's location in a map dialog, and renders nothing when the
 * location is switched off in the settings or not registered. The open state lives here, and the
 * dialog reports back through onClose.
 */
import MapIcon from '@mui/icons-material/Map';
import { Button } from '@mui/material';
import { useState } from 'react';
import type { TargetRecord } from '../../../client/records/target';
import { targetRegisteredCoordinates } from '../../../form/positions/distances';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalVocabulary } from '../../core/vocabulary/usePortalWords';
import { TargetLocationMapDialog } from '../form/location/TargetLocationMapDialog';

/** Opens a map, if the target has coordinates and the Portal's settings make them visible. */
export function TargetMapButton({ target, words }: { target: TargetRecord; words: PortalWords }) {
  const [isMapOpen, setIsMapOpen] = useState(false);
  const { geolocalizacao } = usePortalVocabulary().vocabulary.detalheAlvo.campos;
  // Must stay below the hooks: React needs the same hooks in every render, also when the
  // coordinates appear or vanish after a refetch.
  if (!geolocalizacao || !targetRegisteredCoordinates(target)) return null;
  return (
    <>
      <Button
        startIcon={<MapIcon />}
        aria-label={`Abrir mapa — ${words.Target}`}
        onClick={() => setIsMapOpen(true)}
        sx={{ mt: 1 }}
      >
        Abrir mapa
      </Button>
      <TargetLocationMapDialog
        open={isMapOpen}
        target={target}
        targetLabel={words.target}
        onClose={() => setIsMapOpen(false)}
      />
    </>
  );
}
