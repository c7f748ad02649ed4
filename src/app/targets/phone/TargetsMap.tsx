/*
 * Draws targets as pins on a Leaflet map and groups them while there are too many. Targets are
 * first reduced to places with coordinates; the places set the visible area and are handed to
 * `useMarkers`, which gets its markers from `createMarker` and the decision to group from
 * `shouldClusterPins`. Pressing a group zooms in on its members, pressing a pin selects its
 * target. The caption counts the targets that can't be placed.
 */
import { Button, Typography } from '@mui/material';
import { DivIcon } from 'leaflet';
import { useCallback, useEffect, useEffectEvent, useMemo } from 'react';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';
import { BaseLayerNotice } from '../../core/map/BaseLayerNotice';
import { createClusterIcon } from '../../core/map/createClusterIcon';
import { fitMapToPoints } from '../../core/map/fitMapToPoints';
import { MapArea } from '../../core/map/MapArea';
import { useBaseLayer } from '../../core/map/useBaseLayer';
import { COUNTRY_VIEW, useMap } from '../../core/map/useMap';
import { useMarkers } from '../../core/map/useMarkers';
import { targetCoordinates } from './phoneTarget';

interface TargetsMapProps {
  targets: OfflineTarget[];
  targetPlural: string;
  onSelect: (target: OfflineTarget) => void;
  /** Switches from the map to the cards. */
  onShowGrid: () => void;
}

/** Map of the targets on phones. Loaded lazily, with the map library. */
export function TargetsMap({ targets, targetPlural, onSelect, onShowGrid }: TargetsMapProps) {
  const { container, map } = useMap(COUNTRY_VIEW);
  const baseLayer = useBaseLayer(map);
  // Memoized, since a new array makes the effect below fit the map again and would undo the user's
  // own panning at each render.
  const places = useMemo(
    () =>
      targets.flatMap((target) => {
        // A target without coordinates adds nothing here and counts as 'sem coordenadas' in the
        // caption: 10 targets with 7 places leave 3.
        const coordinates = targetCoordinates(target);
        return coordinates ? [{ id: target.id, target, ...coordinates }] : [];
      }),
    [targets],
  );

  // Calls the latest `onSelect` without being a dependency of `createMarker`, so a new function
  // from the parent doesn't lead to new markers.
  const select = useEffectEvent(onSelect);
  const createMarker = useCallback(
    (members: typeof places) => {
      const [place] = members;
      // The test for `place` also satisfies the type checker, as `members` could be empty.
      if (!place || members.length > 1) {
        return {
          icon: createClusterIcon(members.length),
          title: `${members.length} ${targetPlural}`,
          // Zooms no closer than the level at which grouping ends. Members that share one point go
          // straight to that level, where they get separate pins.
          onPress: () =>
            map &&
            fitMapToPoints(map, members, {
              singlePointZoom: UNCLUSTERED_ZOOM,
              padding: 48,
              maxZoom: UNCLUSTERED_ZOOM,
            }),
        };
      }
      return {
        icon: PIN,
        title: place.target.nome || 'Alvo',
        // Selects first and then centers the pin, keeping the current zoom level.
        onPress() {
          select(place.target);
          map?.panTo([place.latitude, place.longitude]);
        },
      };
    },
    [map, targetPlural],
  );

  // Runs when the map is ready and after each change of the places, for example by a filter. It
  // doesn't animate, and a single place is shown at zoom 15.
  useEffect(() => {
    if (map) fitMapToPoints(map, places, { singlePointZoom: 15, padding: 36, animate: false });
  }, [map, places]);
  useMarkers(map, places, createMarker, shouldClusterPins);

  return (
    <>
      <BaseLayerNotice
        baseLayer={baseLayer}
        offlineText="Mapa-base requer conexão. Os itens salvos continuam disponíveis no Grid."
        advice="Verifique a conexão ou tente novamente."
        testIds={{
          offline: 'mobile-targets-map-offline-notice',
          failed: 'mobile-targets-map-provider-error-notice',
        }}
        action={
          <Button color="inherit" size="small" onClick={onShowGrid}>
            Ver grid
          </Button>
        }
      />
      <MapArea
        label="Mapa de Alvos autorizados"
        testId="mobile-targets-map"
        container={container}
        sx={{ height: 'max(300px, min(57dvh, 520px))', ...PIN_LOOK }}
      />
      <Typography variant="caption" color="textSecondary">
        {places.length} no mapa · {targets.length - places.length} sem coordenadas
        {baseLayer.isOffline && ' · mapa-base requer conexão'}
      </Typography>
    </>
  );
}

/** Zoom level from which each target has its own pin, even in the same building. */
const UNCLUSTERED_ZOOM = 17;

/** Maximum number of pins: more are slow on phones, and too many to look through. */
const MAX_PINS = 100;

/**
 * Both conditions must hold: 101 places at zoom 16 are grouped, but 100 at zoom 16 or 101 at zoom
 * 17 are not.
 */
const shouldClusterPins = (zoom: number, count: number) => count > MAX_PINS && zoom < UNCLUSTERED_ZOOM;

/**
 * One icon shared by the single pins. The anchor is the point of the icon that sits on the
 * coordinates: 15 of 30 pixels across is the middle, 36 of 38 down is near the tip. If the size
 * changes, the anchor must follow.
 */
const PIN = new DivIcon({
  className: 'tovalin-target-pin',
  iconSize: [30, 38],
  iconAnchor: [15, 36],
  html: '<span class="tovalin-target-pin__body"><span class="tovalin-target-pin__dot"></span></span>',
});

/**
 * Applied to the map's container, because Leaflet creates the pins from an HTML string outside
 * React. The selectors must match the class names in `PIN`.
 */
const PIN_LOOK = {
  // enlarges the touch area of the small pin
  '& .tovalin-target-pin::after': { content: '""', position: 'absolute', inset: '-3px -7px' },
  '& .tovalin-target-pin__body': {
    display: 'grid',
    placeItems: 'center',
    boxSizing: 'border-box',
    width: 26,
    height: 26,
    m: '2px',
    border: '2px solid #fff',
    // after the rotation, the square corner points down
    borderRadius: '50% 50% 50% 0',
    transform: 'rotate(-45deg)',
    bgcolor: '#00a978',
    boxShadow: '0 2px 6px rgb(23 51 41 / 40%)',
  },
  '& .tovalin-target-pin__dot': { width: 7, height: 7, borderRadius: '50%', bgcolor: '#fff' },
} as const;
