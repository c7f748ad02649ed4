/**
 * Draws the markers of a map with up to thousands of places. Nearby places share a marker, and only markers in the
 * viewport are drawn. The grouping depends only on the zoom: panning changes no marker, so the keyboard focus isn't
 * lost.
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
  /** Name for screen readers, if `title` doesn't say enough. */
  name?: string;
  onPress: () => void;
}

interface Spot<Place> {
  /** Id of the first place, which is unique to each marker. */
  key: string;
  position: LatLng;
  places: Place[];
}

/** Fraction of the viewport's size by which markers are drawn beyond its edges. */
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

  /** `isGathered` decides whether nearby places share a marker, by zoom and number of places. */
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
    // during a pinch the zoom changes with every frame, so redraw only when it ends
    if (hasZoomed && type !== 'zoomend') return;
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this.draw(this.map.getZoom() !== this.zoom));
  };

  /** `hasChanged` also updates markers that are already drawn. Panning doesn't need that. */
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
      // draws shared markers on top, as single ones would hide them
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

/** Groups the places as the map does at this zoom. */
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
