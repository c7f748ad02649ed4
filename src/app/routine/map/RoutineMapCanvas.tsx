/*
 * Stacks the controls, the legend and the compact layout's panels over the map in one frame. Two
 * measures steer the layout: the height of the frame and how much of it a panel covers from below.
 * They decide how far Leaflet's lower corners and the legend move up, and whether the controls
 * still have room. The map itself belongs to the state passed in, which receives its container
 * from here.
 */
import { Box, Button, LinearProgress } from '@mui/material';
import { useState } from 'react';
import { countText } from '../../../text/numbers';
import { BaseLayerNotice } from '../../core/map/BaseLayerNotice';
import { MapArea } from '../../core/map/MapArea';
import { useBaseLayer } from '../../core/map/useBaseLayer';
import { MapControls } from './MapControls';
import { MapLegend } from './MapLegend';
import { TARGET_MARKER_STYLE } from './markers/markerIcons';
import { MapDetailSheet } from './panels/MapDetailSheet';
import { PhoneTeamPanel } from './panels/team/PhoneTeamPanel';
import { useMapOverlayHeight } from './useMapOverlayHeight';
import type { MyPosition } from './useMyPosition';
import { usePhoneMapHeight } from './usePhoneMapHeight';
import type { RoutineMapState } from './useRoutineMapState';

/** Height in pixels that panels must leave free for the map's controls, which are hidden otherwise. */
const MIN_CONTROLS_HEIGHT = 150;

/** The map with its controls, legend and, on phones, the panels over it. */
export function RoutineMapCanvas({ view, position }: { view: RoutineMapState; position: MyPosition }) {
  const { isCompact, isTeam, isDetailOpen, map, targets, words } = view;
  const baseLayer = useBaseLayer(map);
  const [frame, phoneHeight] = usePhoneMapHeight();
  // The detail sheet and the team panel share this ref. That works because their conditions
  // exclude each other, so at most one of them is measured at a time.
  const [cover, covered] = useMapOverlayHeight();
  // Kept here and not in the panel, which is unmounted while a detail is open. Once the detail
  // closes, the panel is expanded or collapsed as before.
  const [isTeamOpen, setIsTeamOpen] = useState(false);
  const height = isCompact ? phoneHeight : 520;
  // On a map 400 pixels high, a panel of 250 leaves exactly 150 and the controls stay, while one
  // of 251 hides them. Leaflet's own upper controls follow the same flag.
  const hasControls = height - covered >= MIN_CONTROLS_HEIGHT;

  // `isolation` keeps the z-indexes of map and controls inside the frame, so they can't rise above
  // dialogs or menus of the page. With 100 pixels covered, Leaflet's lower corners move up by 100
  // and the legend by 128.
  return (
    <Box sx={{ flex: 1, minWidth: 0 }}>
      <BaseLayerNotice
        baseLayer={baseLayer}
        offlineText="Mapa-base indisponível sem conexão. Os marcadores locais e a lista continuam disponíveis."
        testIds={{ offline: 'routine-map-offline-tiles-notice', failed: 'routine-map-provider-error-notice' }}
        action={
          <Button color="inherit" size="small" onClick={view.onShowList}>
            Ver lista
          </Button>
        }
      />
      <Box ref={frame} sx={{ position: 'relative', isolation: 'isolate' }} style={{ height }}>
        <MapArea
          label={`Mapa de ${words.targets} com ${countText(targets.length, 'marcador', 'marcadores')}`}
          role="region"
          testId="routine-map-canvas"
          container={view.container}
          sx={{
            height: '100%',
            ...TARGET_MARKER_STYLE,
            '& .leaflet-bottom': { bottom: covered },
            '& .leaflet-top': { visibility: hasControls ? 'visible' : 'hidden' },
          }}
        />
        {baseLayer.isLoading && (
          <LinearProgress
            aria-label="Carregando mapa"
            sx={{ position: 'absolute', inset: '0 0 auto', height: 3, zIndex: 1 }}
          />
        )}
        {hasControls && (
          <>
            <MapControls view={view} position={position} />
            <MapLegend view={view} bottom={covered + 28} />
          </>
        )}
        {isCompact && isDetailOpen && <MapDetailSheet ref={cover} view={view} />}
        {isCompact && isTeam && !isDetailOpen && (
          <PhoneTeamPanel
            ref={cover}
            view={view}
            isExpanded={isTeamOpen}
            onToggle={() => setIsTeamOpen(!isTeamOpen)}
          />
        )}
      </Box>
    </Box>
  );
}
