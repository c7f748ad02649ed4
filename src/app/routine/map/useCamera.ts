import { type LatLng, type LatLngBounds, type Map as LeafletMap, Point } from 'leaflet';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { Coordinates } from '../../../form/positions/distances';
import { fitPoints } from '../../core/map/fitPoints';
import { COUNTRY } from '../../core/map/useMap';
import { type MapTarget, targetsSignature } from './work/mapTargets';

const CLOSE_ZOOM = 14;

/**
 * Where the person has moved the map. They open an execution from it, and come back. Days later the work may lie
 * elsewhere, and a map of nothing helps nobody.
 */
let left: { listName: string; centre: LatLng; zoom: number; shown: LatLngBounds } | null = null;

/** Where the map looks: at all its targets, until the person has moved it. */
export function useCamera(map: LeafletMap | null, targets: MapTarget[], listName: string) {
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: other work at the same places moves nothing
  useEffect(() => {
    if (!map || isMovedByHand.current) return;
    if (!signature) {
      map.setView([COUNTRY.latitude, COUNTRY.longitude], COUNTRY.zoom, { animate: false });
      return;
    }
    if (left?.listName === listName && isAnyWithin(left.shown, targets)) {
      map.setView(left.centre, left.zoom, { animate: false });
      return;
    }
    left = null;
    const frame = requestAnimationFrame(() => {
      if (!isMovedByHand.current) fitTargets(map, targets);
    });
    return () => cancelAnimationFrame(frame);
  }, [map, signature]);

  function follow() {
    isMovedByHand.current = false;
    left = null;
  }

  return {
    /** The next change of targets is followed again. */
    follow,
    fitAll() {
      follow();
      if (map) fitTargets(map, targets);
    },
    /** `covered` is the part of the map's height under what opens with the place. */
    centreOn({ latitude, longitude }: Coordinates, covered = 0) {
      isMovedByHand.current = true;
      if (!map) return;
      const zoom = Math.max(map.getZoom(), CLOSE_ZOOM);
      const shift = new Point(0, (map.getSize().y * covered) / 2);
      const middle = map.project([latitude, longitude], zoom).add(shift);
      map.setView(map.unproject(middle, zoom), zoom, { animate: true });
    },
  };
}

export type Camera = ReturnType<typeof useCamera>;

const isAnyWithin = (view: LatLngBounds, targets: MapTarget[]) =>
  targets.some(({ latitude, longitude }) => view.contains([latitude, longitude]));

function fitTargets(map: LeafletMap, targets: MapTarget[]) {
  fitPoints(map, targets, { zoomOfOne: 12, padding: 28, animate: true });
}
