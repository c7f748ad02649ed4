/*
 * Turns targets into map markers and reports presses on them as selection actions. `markerPropsOf`
 * gives a lone target its own pin and a larger group a cluster icon, and `useMarkers` receives it
 * together with the targets. A cluster press goes through `expandCluster`, which zooms in or
 * reports that the cluster stayed together. One timer ref is shared by all presses, so a newer
 * press cancels the check left by an older one.
 */
import { LatLngBounds, type Map as LeafletMap, Point } from 'leaflet';
import { type Dispatch, useCallback, useEffect, useRef } from 'react';
import { createClusterIcon } from '../../../core/map/createClusterIcon';
import { clusterPlaces } from '../../../core/map/MarkersInView';
import { useMarkers } from '../../../core/map/useMarkers';
import type { RoutineMapTab } from '../work/mapItems';
import type { MapSelectionAction } from '../work/mapSelection';
import type { MapTarget } from '../work/mapTargets';
import { targetMarkerIcon } from './markerIcons';
import { buildClusterMarkerTexts, buildTargetMarkerTexts } from './markerTexts';

/** Maximum zoom for separating the targets of a cluster. */
const MAX_ZOOM = 16;

/** Time in milliseconds after which the zoom animation has ended. */
const ZOOM_DURATION_MS = 500;

interface TargetMarkers {
  targets: MapTarget[];
  selectedId: string | undefined;
  tab: RoutineMapTab;
  /** The Portal's word for "targets". */
  targetWords: string;
  dispatch: Dispatch<MapSelectionAction>;
}

/**
 * Shows a marker for each target. A tap on a cluster zooms in until its targets separate, or lists them if they can't.
 */
export function useTargetMarkers(map: LeafletMap | null, markers: TargetMarkers) {
  const { targets, selectedId, tab, targetWords, dispatch } = markers;
  const clusterCheck = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Reads the ref at unmount, not at mount, so the latest timer is cleared and no action is
  // dispatched afterwards.
  useEffect(() => () => clearTimeout(clusterCheck.current), []);

  const expandCluster = useCallback(
    (members: MapTarget[]) => {
      clearTimeout(clusterCheck.current);
      // Comes before the zoom because `clusterStayedTogether` carries no ids and refers to the
      // cluster named here.
      dispatch({ type: 'clusterPressed', targetIds: members.map(({ id }) => id) });
      if (!map) return;
      if (!zoomToSeparateTargets(map, members)) {
        dispatch({ type: 'clusterStayedTogether' });
        return;
      }
      // Waits for the animation, since the grouping has to be judged at the final zoom. A single
      // remaining place means that the members still overlap.
      clusterCheck.current = setTimeout(() => {
        if (clusterPlaces(map, members).length === 1) dispatch({ type: 'clusterStayedTogether' });
      }, ZOOM_DURATION_MS);
    },
    [map, dispatch],
  );

  const markerPropsOf = useCallback(
    (members: MapTarget[]) => {
      const [target] = members;
      // The check for a missing target also narrows its type for the code below.
      if (!target || members.length > 1) {
        return {
          icon: createClusterIcon(members.length),
          ...buildClusterMarkerTexts(members.length, targetWords),
          onPress: () => expandCluster(members),
        };
      }
      return {
        icon: targetMarkerIcon(target, target.id === selectedId, tab),
        ...buildTargetMarkerTexts(target.nome, target.items.length),
        onPress() {
          // Without this, a check left by an earlier cluster press could report that cluster after
          // the user has chosen a target.
          clearTimeout(clusterCheck.current);
          dispatch({ type: 'markerPressed', targetId: target.id });
        },
      };
    },
    [selectedId, tab, targetWords, expandCluster, dispatch],
  );

  useMarkers(map, targets, markerPropsOf);
}

/** Returns false if zooming in can't separate the targets. */
function zoomToSeparateTargets(map: LeafletMap, members: MapTarget[]): boolean {
  const bounds = new LatLngBounds(members.map(({ latitude, longitude }) => [latitude, longitude]));
  // Equal corners mean that the members share one position, which no zoom can separate.
  if (bounds.getSouthWest().equals(bounds.getNorthEast())) return false;
  // If the bounds would fit at zoom 18, this gives 16: a map at 14 zooms in, but a map already at
  // 16 returns false.
  const zoom = Math.min(MAX_ZOOM, map.getBoundsZoom(bounds, false, new Point(72, 72)));
  if (zoom <= map.getZoom()) return false;
  map.fitBounds(bounds, { padding: [48, 48], maxZoom: MAX_ZOOM, animate: true });
  return true;
}
