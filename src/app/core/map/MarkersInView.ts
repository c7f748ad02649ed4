/**
 * The markers of a map that may hold thousands of places. Those close together share a marker, and only what is in
 * view is drawn. The cells that gather them lie on the ground, not on the window: while the map is moved no marker
 * changes, and the keyboard's focus stays on the one it is on.
 */
import { type DivIcon, type LatLng, LayerGroup, type Map as LeafletMap, type Marker } from 'leaflet';
import type { Coordinates } from '../../../form/positions/distances';
import { type Cluster, clusterScreenPoints } from './clusters';
import { placeMarker } from './placeMarker';

export interface MapPlace extends Coordinates {
  id: string;
}

export interface MarkerLook {
  icon: DivIcon;
  title: string;
  /** The marker's name for screen readers, where that says more than the title. */
  name?: string;
  onPress: () => void;
}

interface Spot<Place> {
  /** No two spots begin with the same place. */
  key: string;
  position: LatLng;
  places: Place[];
}

/** How far beyond the window markers are drawn, as a part of its size. */
const MARGIN = 0.2;

export class MarkersInView<Place extends MapPlace> {
  private readonly layer = new LayerGroup();
  private readonly drawn = new Map<string, Marker>();
  private places: readonly Place[] = [];
  private lookOf: (places: Place[]) => MarkerLook = () => {
    throw new Error('Nothing has been shown yet.');
  };
  private spots: Spot<Place>[] = [];
  private zoom = Number.NaN;
  private frame = 0;

  /** `isGathered` says at which zooms places share markers. */
  constructor(
    private readonly map: LeafletMap,
    private readonly isGathered: (zoom: number, count: number) => boolean = () => true,
  ) {
    this.layer.addTo(map);
    map.on('move', this.drawSoon).on('zoomend', this.drawSoon);
  }

  show(places: readonly Place[], lookOf: (places: Place[]) => MarkerLook) {
    if (places !== this.places) this.zoom = Number.NaN;
    this.places = places;
    this.lookOf = lookOf;
    this.draw(true);
  }

  remove() {
    cancelAnimationFrame(this.frame);
    this.map.off('move', this.drawSoon).off('zoomend', this.drawSoon);
    this.layer.remove();
  }

  private readonly drawSoon = ({ type }: { type: string }) => {
    const hasZoomed = this.map.getZoom() !== this.zoom;
    // between two fingers the zoom changes with every frame
    if (hasZoomed && type !== 'zoomend') return;
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this.draw(this.map.getZoom() !== this.zoom));
  };

  /** Markers that are there already are looked at again only when something other than the view has changed. */
  private draw(hasChanged: boolean) {
    this.gather();
    const view = this.map.getBounds().pad(MARGIN);
    const gone = new Map(this.drawn);
    for (const { key, position, places } of this.spots) {
      if (!view.contains(position)) continue;
      gone.delete(key);
      const known = this.drawn.get(key);
      if (known && !hasChanged) continue;
      const look = this.lookOf(places);
      const { lat: latitude, lng: longitude } = position;
      const marker =
        known?.setLatLng(position).setIcon(look.icon) ??
        placeMarker(this.layer, { latitude, longitude }, look);
      // none of the many is lost under a single one
      marker.setZIndexOffset(places.length > 1 ? 1000 : 0);
      this.drawn.set(key, dress(marker, look));
    }
    for (const [key, marker] of gone) {
      this.layer.removeLayer(marker);
      this.drawn.delete(key);
    }
  }

  private gather() {
    const zoom = this.map.getZoom();
    if (zoom === this.zoom) return;
    this.zoom = zoom;
    const clusters = this.isGathered(zoom, this.places.length)
      ? clustersAt(this.map, this.places, zoom)
      : this.places.map((place) => ({ points: [place], ...projected(this.map, place, zoom) }));
    this.spots = clusters.map(({ points, x, y }) => ({
      key: points[0]?.id ?? '',
      position: this.map.unproject([x, y], zoom),
      places: points,
    }));
  }
}

/** How the places are gathered once the map shows them at this zoom. */
export function clustersAt<Place extends Coordinates>(
  map: LeafletMap,
  places: readonly Place[],
  zoom = map.getZoom(),
): Cluster<Place>[] {
  return clusterScreenPoints(places, (place) => projected(map, place, zoom));
}

const projected = (map: LeafletMap, { latitude, longitude }: Coordinates, zoom: number) =>
  map.project([latitude, longitude], zoom);

function dress(marker: Marker, { title, name = title, onPress }: MarkerLook): Marker {
  const element = marker.getElement();
  if (element) element.title = title;
  element?.setAttribute('aria-label', name);
  return marker.off('click').on('click', onPress);
}
