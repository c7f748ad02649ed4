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
 * Shows the user's position on the map, without storing or sending it. `centreMapOn` moves the map there on request.
 */
export function useMyPosition(map: LeafletMap | null, showPlace: (place: Coordinates) => void) {
  const [position, setPosition] = useState<CurrentPosition | null>(null);
  const [wanted, setWanted] = useState<CurrentPosition | null>(null);
  const [isLocating, setIsLocating] = useState(false);
  const [warning, setWarning] = useState('');

  useEffect(() => {
    currentPositionIfGranted().then(
      (found) => setPosition((known) => known ?? found),
      (failure) => setWarning(failureText(failure)),
    );
  }, []);

  // in an effect, as the map may be gone when the position is found
  const show = useEffectEvent(showPlace);
  useEffect(() => {
    if (wanted) show(wanted);
  }, [wanted]);

  useEffect(() => {
    if (!map || !position) return;
    const drawn = drawPosition(position).addTo(map);
    return () => {
      drawn.remove();
    };
  }, [map, position]);

  async function locate() {
    setWarning('');
    if (!window.isSecureContext) {
      setWarning('Para obter sua localização, abra o Tovalin em uma conexão segura (HTTPS).');
      return;
    }
    setIsLocating(true);
    try {
      const found = await captureCurrentPosition();
      setPosition(found);
      setWanted(found);
    } catch (failure) {
      setWarning(failureText(failure));
    } finally {
      setIsLocating(false);
    }
  }

  return { locate, isLocating, warning, closeWarning: () => setWarning('') };
}

export type MyPosition = ReturnType<typeof useMyPosition>;

function failureText(failure: unknown): string {
  return (failure instanceof Error && failure.message) || 'Não foi possível obter sua localização.';
}

function drawPosition({ latitude, longitude, accuracy }: CurrentPosition): LayerGroup {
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
