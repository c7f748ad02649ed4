/**
 * Draws the markers of a map with up to thousands of places. Nearby places share a marker, and only markers in the
 * viewport are drawn. The grouping depends only on the zoom: panning changes no marker, so the keyboard focus isn't
 * lost.
 */
import { type DivIcon, type LatLng, LayerGroup, type Map as LeafletMap, type Marker } from 'leaflet';
import type { Coordinates } from '../../../form/positions/distances';
import { addMarker } from './addMarker';
import { type Cluster, clusterScreenPoints } from './clusters';

export interface MapPlace extends Coordinates {
  id: string;
}

export interface MarkerContent {
  icon: DivIcon;
  title: string;
  /** Name for screen readers, if `title` doesn't say enough. */
  name?: string;
  onPress: () => void;
}

interface MarkerGroup<Place> {
  /** Id of the first place, which is unique to each marker. */
  key: string;
  position: LatLng;
  places: Place[];
}

/** Fraction of the viewport's size by which markers are drawn beyond its edges. */
const VIEW_MARGIN = 0.2;

export class MarkersInView<Place extends MapPlace> {
  private readonly layer = new LayerGroup();
  private readonly drawnMarkers = new Map<string, Marker>();
  private places: readonly Place[] = [];
  private contentOf: (places: Place[]) => MarkerContent = () => {
    throw new Error('Nothing has been shown yet.');
  };
  private markerGroups: MarkerGroup<Place>[] = [];
  private zoom = Number.NaN;
  private animationFrame = 0;

  /** `shouldCluster` decides whether nearby places share a marker, by zoom and number of places. */
  constructor(
    private readonly map: LeafletMap,
    private readonly shouldCluster: (zoom: number, count: number) => boolean = () => true,
  ) {
    this.layer.addTo(map);
    map.on('move', this.scheduleMarkerDraw).on('zoomend', this.scheduleMarkerDraw);
  }

  showPlaces(places: readonly Place[], contentOf: (places: Place[]) => MarkerContent) {
    if (places !== this.places) this.zoom = Number.NaN;
    this.places = places;
    this.contentOf = contentOf;
    this.drawMarkers(true);
  }

  removeMarkers() {
    cancelAnimationFrame(this.animationFrame);
    this.map.off('move', this.scheduleMarkerDraw).off('zoomend', this.scheduleMarkerDraw);
    this.layer.remove();
  }

  private readonly scheduleMarkerDraw = ({ type }: { type: string }) => {
    const hasZoomed = this.map.getZoom() !== this.zoom;
    // during a pinch the zoom changes with every frame, so redraw only when it ends
    if (hasZoomed && type !== 'zoomend') return;
    cancelAnimationFrame(this.animationFrame);
    this.animationFrame = requestAnimationFrame(() => this.drawMarkers(this.map.getZoom() !== this.zoom));
  };

  /** `hasChanged`: whether markers that are already drawn need an update. Panning doesn't change them. */
  private drawMarkers(hasChanged: boolean) {
    this.groupPlaces();
    const view = this.map.getBounds().pad(VIEW_MARGIN);
    const gone = new Map(this.drawnMarkers);
    for (const { key, position, places } of this.markerGroups) {
      if (!view.contains(position)) continue;
      gone.delete(key);
      const known = this.drawnMarkers.get(key);
      if (known && !hasChanged) continue;
      const content = this.contentOf(places);
      const { lat: latitude, lng: longitude } = position;
      const marker =
        known?.setLatLng(position).setIcon(content.icon) ??
        addMarker(this.layer, { latitude, longitude }, content);
      // draws shared markers on top, as single ones would hide them
      marker.setZIndexOffset(places.length > 1 ? 1000 : 0);
      this.drawnMarkers.set(key, updateMarker(marker, content));
    }
    for (const [key, marker] of gone) {
      this.layer.removeLayer(marker);
      this.drawnMarkers.delete(key);
    }
  }

  private groupPlaces() {
    const zoom = this.map.getZoom();
    if (zoom === this.zoom) return;
    this.zoom = zoom;
    const clusters = this.shouldCluster(zoom, this.places.length)
      ? clusterPlaces(this.map, this.places, zoom)
      : this.places.map((place) => ({ points: [place], ...projectToPixels(this.map, place, zoom) }));
    this.markerGroups = clusters.map(({ points, x, y }) => ({
      key: points[0]?.id ?? '',
      position: this.map.unproject([x, y], zoom),
      places: points,
    }));
  }
}

/** Groups the places as the map does at this zoom. */
export function clusterPlaces<Place extends Coordinates>(
  map: LeafletMap,
  places: readonly Place[],
  zoom = map.getZoom(),
): Cluster<Place>[] {
  return clusterScreenPoints(places, (place) => projectToPixels(map, place, zoom));
}

const projectToPixels = (map: LeafletMap, { latitude, longitude }: Coordinates, zoom: number) =>
  map.project([latitude, longitude], zoom);

function updateMarker(marker: Marker, { title, name = title, onPress }: MarkerContent): Marker {
  const element = marker.getElement();
  if (element) element.title = title;
  element?.setAttribute('aria-label', name);
  return marker.off('click').on('click', onPress);
}
