import { Control, Map as LeafletMap } from 'leaflet';
import { useEffect, useEffectEvent, useState } from 'react';
import { DEFAULT_MAP_CENTER } from '../../../boot/buildSettings';
import type { Coordinates } from '../../../form/positions/distances';

export interface MapView extends Coordinates {
  zoom: number;
}

/** What a map shows while it has nothing to show. */
export const COUNTRY: MapView = { ...DEFAULT_MAP_CENTER, zoom: 4 };

/**
 * A map in the element that is given `container`; null until it stands there. It begins at `start`, and keeps its
 * middle when its element changes size. Whoever draws on it does so in effects of its own.
 *
 * This file and its neighbours bring the map library with them, so screens load whatever draws a map late.
 */
export function useMap(start: MapView) {
  const [container, setContainer] = useState<HTMLElement | null>(null);
  const [map, setMap] = useState<LeafletMap | null>(null);
  const create = useEffectEvent((element: HTMLElement) => createMap(element, start));

  useEffect(() => {
    if (!container) return;
    const created = create(container);
    const size = new ResizeObserver(() => created.invalidateSize());
    size.observe(container);
    setMap(created);
    return () => {
      size.disconnect();
      created.remove();
      setMap(null);
    };
  }, [container]);

  return { container: setContainer, map };
}

function createMap(container: HTMLElement, { latitude, longitude, zoom }: MapView): LeafletMap {
  const map = new LeafletMap(container, { zoomControl: false }).setView([latitude, longitude], zoom);
  map.addControl(new Control.Zoom({ zoomInTitle: 'Aproximar', zoomOutTitle: 'Afastar' }));
  map.attributionControl.setPrefix(false);
  map.on('popupopen', ({ popup }) => {
    popup.getElement()?.querySelector('.leaflet-popup-close-button')?.setAttribute('aria-label', 'Fechar');
  });
  container.addEventListener('click', openLinkApart);
  return map;
}

/** The credits of the map lead to other sites; what people do on this page must not end with a look at them. */
function openLinkApart({ target }: MouseEvent) {
  const link = target instanceof Element ? target.closest('a[href^="http"]') : null;
  link?.setAttribute('target', '_blank');
  link?.setAttribute('rel', 'noopener');
}
