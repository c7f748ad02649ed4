import { Control, Map as LeafletMap } from 'leaflet';
import { useEffect, useEffectEvent, useState } from 'react';
import { DEFAULT_MAP_CENTER } from '../../../boot/buildSettings';
import type { Coordinates } from '../../../form/positions/distances';

export interface MapView extends Coordinates {
  zoom: number;
}

/** Initial view of a map that has no places to show yet. */
export const COUNTRY_VIEW: MapView = { ...DEFAULT_MAP_CENTER, zoom: 4 };

/**
 * Creates a map in the element that gets `container` as its ref; `map` is null until then. The map first shows
 * `initialView`, and keeps its centre when the element is resized. Callers draw on the map in their own effects.
 *
 * This folder imports the map library, so screens should load components with a map lazily.
 */
export function useMap(initialView: MapView) {
  const [container, setContainer] = useState<HTMLElement | null>(null);
  const [map, setMap] = useState<LeafletMap | null>(null);
  const create = useEffectEvent((element: HTMLElement) => createMap(element, initialView));

  useEffect(() => {
    if (!container) return;
    const created = create(container);
    const size = new ResizeObserver(() => created.invalidateSize());
    size.observe(container);
    setMap(created);
    return () => {
      size.disconnect();
      // if the map is zooming, the timer for the end of the zoom would fail after `remove`
      Object.assign(created, { _animatingZoom: false });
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
  container.addEventListener('click', openLinkInNewTab);
  return map;
}

/** Opens the links of the map's credits in a new tab, so that unsaved work on this page isn't lost. */
function openLinkInNewTab({ target }: MouseEvent) {
  const link = target instanceof Element ? target.closest('a[href^="http"]') : null;
  link?.setAttribute('target', '_blank');
  link?.setAttribute('rel', 'noopener');
}
