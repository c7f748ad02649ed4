import { type LatLng, type LatLngBounds, type Map as LeafletMap, Point } from 'leaflet';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { Coordinates } from '../../../form/positions/distances';
import { fitMapToPoints } from '../../core/map/fitMapToPoints';
import { COUNTRY_VIEW } from '../../core/map/useMap';
import { type MapTarget, targetsSignature } from './work/mapTargets';

const CLOSE_ZOOM = 14;

/**
 * Where the person has moved the map. They open an execution from it, and come back. Days later the work may lie
 * elsewhere, and a map of nothing helps nobody.
 */
let left: { listName: string; centre: LatLng; zoom: number; shown: LatLngBounds } | null = null;

/**
 * Where the map looks: at all its targets, until the person has moved it. None of them is to lie in the part along its
 * lower edge that is `covered`, in pixels.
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: other work at the same places moves nothing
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
    // a phone's map becomes lower with each notice above it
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
    /** The next change of targets is followed again. */
    follow,
    fitAll() {
      follow();
      if (map) fitTargets(map, targets, covered);
    },
    /** `hidden` is the part of the map's height under what opens with the place. */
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

/** Of a cluster, which is drawn around its place, half lies below that. */
const HALF_CLUSTER = 20;

function fitTargets(map: LeafletMap, targets: MapTarget[], covered: number) {
  fitMapToPoints(map, targets, {
    singlePointZoom: 12,
    padding: 28,
    paddingBelow: covered + HALF_CLUSTER,
    animate: true,
  });
}
