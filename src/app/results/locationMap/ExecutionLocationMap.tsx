import PlaceIcon from '@mui/icons-material/Place';
import { Chip, Stack, Typography } from '@mui/material';
import { LayerGroup } from 'leaflet';
import { useEffect, useState } from 'react';
import { phrase } from '../../../text/words/agreement';
import { BaseLayerNotice } from '../../core/map/BaseLayerNotice';
import { fitMapToPoints } from '../../core/map/fitMapToPoints';
import { MapArea } from '../../core/map/MapArea';
import { useBaseLayer } from '../../core/map/useBaseLayer';
import { COUNTRY_VIEW, useMap } from '../../core/map/useMap';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { type Capture, COMBINED_PIN, drawLocationPins } from './drawLocationPins';

export interface ExecutionLocationMapProps {
  captures: readonly Capture[];
  /** A text for each missing position, with the reason. */
  missing: readonly string[];
  /** On small screens, the map fills the window and the legend floats above it. */
  isSmall: boolean;
}

/** Shows where an execution was started and finished. Lazily loaded, with the map library. */
export function ExecutionLocationMap({ captures, missing, isSmall }: ExecutionLocationMapProps) {
  const { execution } = usePortalWords();
  const { container, map } = useMap(COUNTRY_VIEW);
  const baseLayer = useBaseLayer(map);
  const [isCombined, setIsCombined] = useState(false);

  useEffect(() => {
    if (!map) return;
    const layer = new LayerGroup().addTo(map);
    const draw = () => setIsCombined(drawLocationPins(layer, captures));
    const points = captures.map(({ point }) => point);
    fitMapToPoints(map, points, {
      singlePointZoom: 16,
      maxZoom: 16,
      padding: 60,
      // keeps pins clear of the legend and of the notice about a missing base map
      paddingAbove: isSmall ? Math.min(200, map.getSize().y * 0.4) : undefined,
      animate: false,
    });
    draw();
    map.on('zoomend resize', draw);
    return () => {
      map.off('zoomend resize', draw);
      layer.remove();
    };
  }, [map, captures, isSmall]);

  return (
    <>
      <Stack useFlexGap spacing={1} sx={isSmall ? FLOATING_LEGEND : undefined}>
        <Stack
          direction="row"
          useFlexGap
          spacing={1}
          data-testid={`execution-location-map-legend-${isSmall ? 'mobile' : 'desktop'}`}
          sx={{ flexWrap: 'wrap', alignItems: 'center' }}
        >
          {!isSmall && <Typography variant="caption">Legenda:</Typography>}
          {(isCombined ? [COMBINED_PIN] : captures).map(({ label, color }) => (
            <Chip
              key={label}
              size="small"
              variant="outlined"
              label={label}
              icon={<PlaceIcon />}
              sx={{ '& .MuiChip-icon': { color } }}
            />
          ))}
          {missing.map((notice) => (
            <Chip
              key={notice}
              size="small"
              variant="outlined"
              label={notice}
              sx={{ borderStyle: 'dashed', height: 'auto', '& .MuiChip-label': { whiteSpace: 'normal' } }}
            />
          ))}
        </Stack>
        <BaseLayerNotice
          baseLayer={baseLayer}
          offlineText={`Mapa-base indisponível sem conexão. As coordenadas ${phrase('da', execution)} continuam preservadas.`}
          testIds={{
            offline: 'execution-location-map-offline-notice',
            failed: 'execution-location-map-provider-error-notice',
          }}
        />
      </Stack>
      <MapArea
        label={`Mapa ${phrase('da', execution)}`}
        container={container}
        sx={[PIN_TOUCH_AREA, isSmall ? FULL_SCREEN_MAP : { flex: 1, minHeight: 'min(420px, 60dvh)' }]}
      />
    </>
  );
}

/** Keeps the legend clear of the close button, and of a phone's notch and round corners. */
const FLOATING_LEGEND = {
  position: 'absolute',
  zIndex: 1,
  top: 'max(8px, env(safe-area-inset-top))',
  left: 'max(8px, env(safe-area-inset-left))',
  right: 'calc(60px + env(safe-area-inset-right))',
  // touches between the chips move the map
  pointerEvents: 'none',
  '& .MuiAlert-root': { pointerEvents: 'auto' },
  '& .MuiChip-root': { bgcolor: 'background.paper' },
} as const;

const FULL_SCREEN_MAP = {
  flex: 1,
  border: 0,
  borderRadius: 0,
  // moves Leaflet's controls to the bottom, as the legend is at the top
  '& .leaflet-top': { top: 'auto', bottom: 'calc(10px + env(safe-area-inset-bottom))' },
  '& .leaflet-left': { left: 'env(safe-area-inset-left)' },
  '& .leaflet-bottom.leaflet-right': {
    bottom: 'env(safe-area-inset-bottom)',
    right: 'env(safe-area-inset-right)',
  },
} as const;

/** Pins are too small for a finger, so their touch area is larger. */
const PIN_TOUCH_AREA = {
  '& .tovalin-map-pin > div::after': { content: '""', position: 'absolute', inset: '-4px' },
} as const;
