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

/** One target on a map. Loaded late, with the map library. */
export function TargetPointMap({ name, address, point }: TargetPointMapProps) {
  const { latitude, longitude, source } = point;
  const zoom = source === 'COORDINATES' ? 17 : 15;
  const { container, map } = useMap({ latitude, longitude, zoom });
  const baseLayer = useBaseLayer(map);

  useEffect(() => {
    if (!map) return;
    map.setView([latitude, longitude], zoom, { animate: false });
    const marker = addMarker(map, { latitude, longitude }, { icon: PIN, title: name });
    // the map of a small phone is no wider than this and its borders
    marker.bindPopup(popupContent(name, [address, SOURCE_TEXTS[source]]), { maxWidth: 200 });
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

/** Of text nodes: a name with an angle bracket in it is still a name. */
function popupContent(name: string, lines: string[]): HTMLElement {
  const content = document.createElement('div');
  const title = document.createElement('strong');
  title.append(name);
  content.append(title);
  for (const line of lines.filter(Boolean)) content.append(document.createElement('br'), line);
  return content;
}

/** A drop whose point stands on the place. */
const PIN = new DivIcon({
  className: 'tovalin-target-map-pin',
  iconSize: [22, 22],
  iconAnchor: [11, 22],
  popupAnchor: [0, -22],
});

const PIN_LOOK = {
  // the words about the place open above it: on a phone, buttons up there would cover them
  '& .leaflet-top': { top: 'auto', bottom: 10 },
  '& .tovalin-target-map-pin': { cursor: 'pointer' },
  '& .tovalin-target-map-pin::before': {
    content: '""',
    position: 'absolute',
    // turned by 45 degrees, its corner reaches below its box
    inset: '-5px 0 5px',
    border: '3px solid #fff',
    borderRadius: '50% 50% 50% 0',
    transform: 'rotate(-45deg)',
    bgcolor: '#d32f2f',
    boxShadow: '0 2px 6px rgb(0 0 0 / 45%)',
  },
  // the drop is small for a finger: what can be touched reaches beyond it
  '& .tovalin-target-map-pin::after': { content: '""', position: 'absolute', inset: '-11px' },
} as const;
