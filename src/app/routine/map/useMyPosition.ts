/*
 * Finds the user's position in two ways and draws it as a dot within a circle of its accuracy. On
 * mounting, it is looked up only if permission was already granted, and the map stays where it is;
 * `locate` asks for it on demand and also centres the map. Both report failures through `warning`,
 * where an empty string means that there is none.
 */
import { Circle, CircleMarker, LayerGroup, type Map as LeafletMap } from 'leaflet';
import { useEffect, useEffectEvent, useState } from 'react';
import type { Coordinates } from '../../../form/positions/distances';
import {
  type CurrentPosition,
  captureCurrentPosition,
  currentPositionIfGranted,
} from '../../core/location/currentPosition';

const BLUE = '#1565c0';

/**
 * Shows the user's position on the map, without storing or sending it. `centreMapOn` is called when the user presses
 * the button for their position.
 */
export function useMyPosition(map: LeafletMap | null, centreMapOn: (place: Coordinates) => void) {
  const [position, setPosition] = useState<CurrentPosition | null>(null);
  // Kept apart from `position` so that a position found on mounting is drawn without moving the
  // map.
  const [requestedPosition, setRequestedPosition] = useState<CurrentPosition | null>(null);
  const [isLocating, setIsLocating] = useState(false);
  const [warning, setWarning] = useState('');

  useEffect(() => {
    // `known ?? found` keeps a position that `locate` delivered while this lookup was still
    // running.
    currentPositionIfGranted().then(
      (found) => setPosition((known) => known ?? found),
      (failure) => setWarning(locationFailureText(failure)),
    );
  }, []);

  // in an effect, as the map may be gone when the position is found
  const show = useEffectEvent(centreMapOn);
  useEffect(() => {
    if (requestedPosition) show(requestedPosition);
  }, [requestedPosition]);

  // The old layer is removed before another is drawn, so positions don't pile up.
  useEffect(() => {
    if (!map || !position) return;
    const drawn = createMyPositionLayer(position).addTo(map);
    return () => {
      drawn.remove();
    };
  }, [map, position]);

  async function locate() {
    setWarning('');
    // Browsers offer geolocation only in secure contexts, so this explains the cause instead of
    // letting the request fail.
    if (!window.isSecureContext) {
      setWarning('Para obter sua localização, abra o Tovalin em uma conexão segura (HTTPS).');
      return;
    }
    setIsLocating(true);
    try {
      const found = await captureCurrentPosition();
      setPosition(found);
      setRequestedPosition(found);
    } catch (failure) {
      setWarning(locationFailureText(failure));
    } finally {
      setIsLocating(false);
    }
  }

  return { locate, isLocating, warning, closeWarning: () => setWarning('') };
}

export type MyPosition = ReturnType<typeof useMyPosition>;

function locationFailureText(failure: unknown): string {
  return (failure instanceof Error && failure.message) || 'Não foi possível obter sua localização.';
}

function createMyPositionLayer({ latitude, longitude, accuracy }: CurrentPosition): LayerGroup {
  // `Circle` takes its radius in metres and scales with the zoom; `CircleMarker` below takes
  // pixels and keeps its size.
  const radius = new Circle([latitude, longitude], {
    radius: accuracy,
    color: BLUE,
    weight: 1,
    fillOpacity: 0.12,
  }).bindTooltip(`Precisão aproximada: ${Math.round(accuracy)} m`);
  const dot = new CircleMarker([latitude, longitude], {
    radius: 7,
    color: '#fff',
    weight: 3,
    fillColor: BLUE,
    fillOpacity: 1,
  }).bindTooltip('Minha localização atual');
  return new LayerGroup([radius, dot]);
}
