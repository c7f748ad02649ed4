import { DivIcon } from 'leaflet';
import { useEffect } from 'react';
import { addMarker } from '../../../core/map/addMarker';
import { BaseLayerNotice } from '../../../core/map/BaseLayerNotice';
import { MapArea } from '../../../core/map/MapArea';
import { useBaseLayer } from '../../../core/map/useBaseLayer';
import { useMap } from '../../../core/map/useMap';
import type { TargetPoint } from './targetPoint';

export interface TargetPointMapProps {
  name: string;
  address: string;
  point: TargetPoint;
}

/** Map with one target. Loaded lazily, with the map library. */
export function TargetPointMap({ name, address, point }: TargetPointMapProps) {
  const { latitude, longitude, source } = point;
  const zoom = source === 'COORDINATES' ? 17 : 15;
  const { container, map } = useMap({ latitude, longitude, zoom });
  const baseLayer = useBaseLayer(map);

  useEffect(() => {
    if (!map) return;
    map.setView([latitude, longitude], zoom, { animate: false });
    const marker = addMarker(map, { latitude, longitude }, { icon: PIN, title: name });
    // narrow enough for the map on small phones
    marker.bindPopup(buildPopupContent(name, [address, SOURCE_TEXTS[source]]), { maxWidth: 200 });
    return () => {
      marker.remove();
    };
  }, [map, latitude, longitude, zoom, name, address, source]);

  return (
    <>
      <BaseLayerNotice
        baseLayer={baseLayer}
        offlineText="Mapa-base indisponível sem conexão. As coordenadas e o endereço continuam disponíveis."
      />
      <MapArea
        label={`Mapa de ${name}`}
        container={container}
        sx={{ flex: { xs: 1, sm: 'none' }, minHeight: 180, height: { sm: 340 }, ...PIN_LOOK }}
      />
    </>
  );
}

const SOURCE_TEXTS = {
  COORDINATES: 'Coordenada oficial cadastrada',
  ADDRESS: 'Localização aproximada por endereço',
};

/** Uses text nodes instead of HTML, as names may contain angle brackets. */
function buildPopupContent(name: string, lines: string[]): HTMLElement {
  const content = document.createElement('div');
  const title = document.createElement('strong');
  title.append(name);
  content.append(title);
  for (const line of lines.filter(Boolean)) content.append(document.createElement('br'), line);
  return content;
}

/** Pin whose tip marks the position. */
const PIN = new DivIcon({
  className: 'tovalin-target-map-pin',
  iconSize: [22, 22],
  iconAnchor: [11, 22],
  popupAnchor: [0, -22],
});

const PIN_LOOK = {
  // moves the map's buttons down: on phones they would cover the popup
  '& .leaflet-top': { top: 'auto', bottom: 10 },
  '& .tovalin-target-map-pin': { cursor: 'pointer' },
  '& .tovalin-target-map-pin::before': {
    content: '""',
    position: 'absolute',
    // shifted up, as the rotated corner extends below the box
    inset: '-5px 0 5px',
    border: '3px solid #fff',
    borderRadius: '50% 50% 50% 0',
    transform: 'rotate(-45deg)',
    bgcolor: '#d32f2f',
    boxShadow: '0 2px 6px rgb(0 0 0 / 45%)',
  },
  // enlarges the touch area of the small pin
  '& .tovalin-target-map-pin::after': { content: '""', position: 'absolute', inset: '-11px' },
} as const;
