import { type Map as LeafletMap, TileLayer } from 'leaflet';
import { useEffect, useState } from 'react';
import { readMapTileConfig } from '../../../boot/buildSettings';
import { useNetworkUnavailable } from '../useNetworkUnavailable';

/** The picture of the land under a map. Everything else on the map shows without it, as with no connection. */
export function useBaseLayer(map: LeafletMap | null) {
  const isOffline = useNetworkUnavailable();
  const [hasFailed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt wants a fresh layer
  useEffect(() => {
    if (!map || isOffline) return;
    const layer = createBaseLayer(setFailed).addTo(map);
    return () => {
      layer.remove();
      setFailed(false);
    };
  }, [map, isOffline, attempt]);

  return { isOffline, hasFailed, retry: () => setAttempt((last) => last + 1) };
}

export type BaseLayer = ReturnType<typeof useBaseLayer>;

function createBaseLayer(tellFailure: (hasFailed: boolean) => void): TileLayer {
  const { tileUrl, maxZoom, attribution } = readMapTileConfig();
  // the library says "load" once nothing is awaited any more, also when nothing has come
  let isComplete = true;
  return new TileLayer(tileUrl, { maxZoom, attribution })
    .on('loading', () => {
      isComplete = true;
    })
    .on('tileerror', () => {
      isComplete = false;
      tellFailure(true);
    })
    .on('load', () => tellFailure(!isComplete));
}
