import { type LatLng, type LatLngBounds, type Map as LeafletMap, Point } from 'leaflet';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { Coordinates } from '../../../form/positions/distances';
import { fitMapToPoints } from '../../core/map/fitMapToPoints';
import { COUNTRY_VIEW } from '../../core/map/useMap';
import { type MapTarget, targetsSignature } from './work/mapTargets';

const CLOSE_ZOOM = 14;

/** The map position that the user has chosen, restored on return to the list if a target is still in view there. */
let left: { listName: string; centre: LatLng; zoom: number; shown: LatLngBounds } | null = null;

/**
 * Keeps all targets in view until the user moves the map. `covered` is the height in pixels that panels cover at its
 * lower edge.
 */
export function useCamera(map: LeafletMap | null, targets: MapTarget[], listName: string, covered: number) {
  const isMovedByHand = useRef(false);
  const signature = useMemo(() => targetsSignature(targets), [targets]);

  const noteView = useEffectEvent(() => {
    if (!map || !isMovedByHand.current) return;
    left = { listName, centre: map.getCenter(), zoom: map.getZoom(), shown: map.getBounds() };
  });
  useEffect(() => {
    if (!map) return;
    const note = () => noteView();
    map.on('moveend', note);
    return () => {
      map.off('moveend', note);
    };
  }, [map]);

  useEffect(() => {
    if (!map) return;
    const container = map.getContainer();
    const noteMove = () => {
      isMovedByHand.current = true;
    };
    const ways = ['wheel', 'pointerdown', 'keydown'];
    for (const way of ways) container.addEventListener(way, noteMove, { passive: true });
    return () => {
      for (const way of ways) container.removeEventListener(way, noteMove);
    };
  }, [map]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the map moves only if the targets' positions change
  useEffect(() => {
    if (!map || isMovedByHand.current) return;
    if (!signature) {
      map.setView([COUNTRY_VIEW.latitude, COUNTRY_VIEW.longitude], COUNTRY_VIEW.zoom, { animate: false });
      return;
    }
    if (left?.listName === listName && isAnyWithin(left.shown, targets)) {
      map.setView(left.centre, left.zoom, { animate: false });
      return;
    }
    left = null;
    const fit = () => {
      if (!isMovedByHand.current) fitTargets(map, targets, covered);
    };
    const frame = requestAnimationFrame(fit);
    // on phones, the map's height changes with the notices above it
    map.on('resize', fit);
    return () => {
      cancelAnimationFrame(frame);
      map.off('resize', fit);
    };
  }, [map, signature]);

  function follow() {
    isMovedByHand.current = false;
    left = null;
  }

  return {
    /** Lets the map fit the targets again when they next change. */
    follow,
    fitAll() {
      follow();
      if (map) fitTargets(map, targets, covered);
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

export type Camera = ReturnType<typeof useCamera>;

const isAnyWithin = (view: LatLngBounds, targets: MapTarget[]) =>
  targets.some(({ latitude, longitude }) => view.contains([latitude, longitude]));

/** Radius of a cluster's icon in pixels, which extends below the cluster's position. */
const HALF_CLUSTER = 20;

function fitTargets(map: LeafletMap, targets: MapTarget[], covered: number) {
  fitMapToPoints(map, targets, {
    singlePointZoom: 12,
    padding: 28,
    paddingBelow: covered + HALF_CLUSTER,
    animate: true,
  });
}
