import { type Map as LeafletMap, TileLayer } from 'leaflet';
import { useEffect, useState } from 'react';
import { readMapTileConfig } from '../../../boot/buildSettings';
import { useNetworkUnavailable } from '../connection/useNetworkUnavailable';

interface LayerState {
  isLoading: boolean;
  /** Whether a download has failed. Stays true until all visible tiles have loaded. */
  hasFailed: boolean;
}

const INITIAL_STATE: LayerState = { isLoading: true, hasFailed: false };

/** Adds the background map. Markers are also shown without it, for instance without a connection. */
export function useBaseLayer(map: LeafletMap | null) {
  const isOffline = useNetworkUnavailable();
  const [{ isLoading, hasFailed }, setState] = useState(INITIAL_STATE);
  const [attempt, setAttempt] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each retry creates a new layer
  useEffect(() => {
    if (!map || isOffline) return;
    const tell = (change: Partial<LayerState>) => setState((state) => ({ ...state, ...change }));
    const layer = createBaseLayer(tell).addTo(map);
    return () => {
      layer.remove();
      setState(INITIAL_STATE);
    };
  }, [map, isOffline, attempt]);

  return {
    isOffline,
    isLoading: isLoading && !isOffline,
    hasFailed,
    retry: () => setAttempt((last) => last + 1),
  };
}

export type BaseLayer = ReturnType<typeof useBaseLayer>;

function createBaseLayer(updateState: (change: Partial<LayerState>) => void): TileLayer {
  const { tileUrl, maxZoom, attribution } = readMapTileConfig();
  // Leaflet fires "load" when no tile is pending any more, even if all of them failed
  let isComplete = true;
  return new TileLayer(tileUrl, { maxZoom, attribution })
    .on('loading', () => {
      isComplete = true;
      updateState({ isLoading: true });
    })
    .on('tileerror', () => {
      isComplete = false;
      updateState({ isLoading: false, hasFailed: true });
    })
    .on('load', () => updateState({ isLoading: false, hasFailed: !isComplete }));
}
