import { type LatLng, type LatLngBounds, type Map as LeafletMap, Point } from 'leaflet';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { Coordinates } from '../../../form/positions/distances';
import { fitMapToPoints } from '../../core/map/fitMapToPoints';
import { COUNTRY_VIEW } from '../../core/map/useMap';
import { type MapTarget, targetsSignature } from './work/mapTargets';

const CLOSE_ZOOM = 14;

/** The map section that the user has chosen, restored on return to the map if it still shows a target. */
let lastView: { viewStateKey: string; centre: LatLng; zoom: number; shown: LatLngBounds } | null = null;

/**
 * Keeps all targets in view until the user moves the map. `covered` is the height in pixels that panels cover at the
 * map's lower edge.
 */
export function useMapViewport(
  map: LeafletMap | null,
  targets: MapTarget[],
  viewStateKey: string,
  covered: number,
) {
  const isMovedByHand = useRef(false);
  const signature = useMemo(() => targetsSignature(targets), [targets]);

  const rememberView = useEffectEvent(() => {
    if (!map || !isMovedByHand.current) return;
    lastView = { viewStateKey, centre: map.getCenter(), zoom: map.getZoom(), shown: map.getBounds() };
  });
  useEffect(() => {
    if (!map) return;
    const note = () => rememberView();
    map.on('moveend', note);
    return () => {
      map.off('moveend', note);
    };
  }, [map]);

  useEffect(() => {
    if (!map) return;
    const container = map.getContainer();
    const onManualMove = () => {
      isMovedByHand.current = true;
    };
    const moveEvents = ['wheel', 'pointerdown', 'keydown'];
    for (const way of moveEvents) container.addEventListener(way, onManualMove, { passive: true });
    return () => {
      for (const way of moveEvents) container.removeEventListener(way, onManualMove);
    };
  }, [map]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the map moves only if the targets' positions change
  useEffect(() => {
    if (!map || isMovedByHand.current) return;
    if (!signature) {
      map.setView([COUNTRY_VIEW.latitude, COUNTRY_VIEW.longitude], COUNTRY_VIEW.zoom, { animate: false });
      return;
    }
    if (lastView?.viewStateKey === viewStateKey && isAnyTargetVisible(lastView.shown, targets)) {
      map.setView(lastView.centre, lastView.zoom, { animate: false });
      return;
    }
    lastView = null;
    const fit = () => {
      if (!isMovedByHand.current) fitMapToTargets(map, targets, covered);
    };
    const frame = requestAnimationFrame(fit);
    // on phones, the map's height changes with the notices above it
    map.on('resize', fit);
    return () => {
      cancelAnimationFrame(frame);
      map.off('resize', fit);
    };
  }, [map, signature]);

  function followTargets() {
    isMovedByHand.current = false;
    lastView = null;
  }

  return {
    /** Lets the map fit the targets again when they next change. */
    followTargets,
    fitAll() {
      followTargets();
      if (map) fitMapToTargets(map, targets, covered);
    },
    /** `hidden` is the share of the map's height that the details will cover. */
    centreOn({ latitude, longitude }: Coordinates, hidden = 0) {
      isMovedByHand.current = true;
      if (!map) return;
      const zoom = Math.max(map.getZoom(), CLOSE_ZOOM);
      const shift = new Point(0, (map.getSize().y * hidden) / 2);
      const middle = map.project([latitude, longitude], zoom).add(shift);
      map.setView(map.unproject(middle, zoom), zoom, { animate: true });
    },
  };
}

export type MapViewport = ReturnType<typeof useMapViewport>;

const isAnyTargetVisible = (view: LatLngBounds, targets: MapTarget[]) =>
  targets.some(({ latitude, longitude }) => view.contains([latitude, longitude]));

/** Radius of a cluster's icon in pixels, which extends below the cluster's position. */
const CLUSTER_RADIUS = 20;

function fitMapToTargets(map: LeafletMap, targets: MapTarget[], covered: number) {
  fitMapToPoints(map, targets, {
    singlePointZoom: 12,
    padding: 28,
    paddingBelow: covered + CLUSTER_RADIUS,
    animate: true,
  });
}
