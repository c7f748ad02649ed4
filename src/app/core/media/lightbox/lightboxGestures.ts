/**
 * Zooms and moves an image by touch, mouse and keyboard. All points are measured from the centre of the viewport, which
 * is also the origin of the zoom.
 */

export interface Point {
  x: number;
  y: number;
}

/** Which part of the image is visible. */
export interface LightboxView {
  zoom: number;
  pan: Point;
  /** The user is dragging or pinching: the image must follow without an animation. */
  isHeld: boolean;
}

interface Pointer extends Point {
  id: number;
  isTouch: boolean;
}

type Gesture =
  | { kind: 'pan'; pointerId: number; start: Point; offset: Point }
  /** `anchor` is the point of the image between the two fingers. */
  | { kind: 'pinch'; distance: number; zoom: number; anchor: Point };

export type SwipeDirection = 'next' | 'previous';

export const MIN_ZOOM = 1;
export const MAX_ZOOM = 6;
export const ZOOM_STEP = 0.5;
const SWIPE_MIN_TRAVEL = 56;
const SWIPE_MIN_SLOPE = 1.25;

const CENTER: Point = { x: 0, y: 0 };
export const WHOLE_IMAGE: LightboxView = { zoom: MIN_ZOOM, pan: CENTER, isHeld: false };

const clampZoom = (zoom: number) => Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom));
const subtractPoints = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
const scalePoint = ({ x, y }: Point, factor: number): Point => ({ x: x * factor, y: y * factor });
const midpoint = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
const distanceBetween = (a: Point, b: Point) => Math.max(1, Math.hypot(a.x - b.x, a.y - b.y));

export class LightboxGestures {
  private view = WHOLE_IMAGE;
  private pointers: Pointer[] = [];
  private gesture: Gesture | null = null;
  /** Set when two fingers have touched the image: until both are lifted, the last one can't swipe. */
  private hasPinched = false;

  constructor(private readonly onChange: (view: LightboxView) => void) {}

  resetZoom(): void {
    this.pointers = [];
    this.hasPinched = false;
    this.updateZoomAndPan(MIN_ZOOM, CENTER);
    this.beginGesture();
  }

  /** Zooms around `anchor`: the point of the image below it doesn't move. */
  zoomBy(change: number, anchor?: Point): void {
    const { zoom, pan } = this.view;
    const next = clampZoom(zoom + change);
    this.updateZoomAndPan(
      next,
      anchor ? subtractPoints(anchor, scalePoint(subtractPoints(anchor, pan), next / zoom)) : pan,
    );
  }

  toggleZoom(): void {
    if (this.view.zoom > MIN_ZOOM) this.resetZoom();
    else this.zoomBy(1);
  }

  addPointer(pointer: Pointer): void {
    this.pointers.push(pointer);
    this.beginGesture();
  }

  movePointer(id: number, place: Point): void {
    const pointer = this.pointers.find((candidate) => candidate.id === id);
    if (!pointer) return;
    Object.assign(pointer, { x: place.x, y: place.y });
    const [first, second] = this.pointers;
    if (this.gesture?.kind === 'pinch' && first && second) {
      const { zoom, anchor, distance: before } = this.gesture;
      const next = clampZoom((zoom * distanceBetween(first, second)) / before);
      this.updateZoomAndPan(next, subtractPoints(midpoint(first, second), scalePoint(anchor, next)));
    } else if (this.gesture?.kind === 'pan') {
      const { start, offset } = this.gesture;
      if (this.view.zoom > MIN_ZOOM) {
        this.updateZoomAndPan(this.view.zoom, subtractPoints(place, subtractPoints(start, offset)));
      } else if (this.canSwipe(pointer)) {
        // the image follows the finger only during the swipe: this offset isn't kept
        this.onChange({ ...this.view, pan: { x: place.x - start.x, y: 0 } });
      }
    }
  }

  /** Returns the direction if the user has swiped to another image. */
  releasePointer(id: number, isCancelled = false): SwipeDirection | null {
    const pointer = this.pointers.find((candidate) => candidate.id === id);
    if (!pointer) return null;
    const swipe = isCancelled ? null : this.detectSwipe(pointer);
    this.pointers = this.pointers.filter((other) => other !== pointer);
    this.beginGesture();
    if (this.pointers.length === 0) this.hasPinched = false;
    return swipe;
  }

  private canSwipe({ isTouch }: Pointer): boolean {
    return isTouch && !this.hasPinched && this.view.zoom === MIN_ZOOM;
  }

  private detectSwipe(pointer: Pointer): SwipeDirection | null {
    const { gesture } = this;
    if (gesture?.kind !== 'pan' || gesture.pointerId !== pointer.id || !this.canSwipe(pointer)) return null;
    const { x, y } = subtractPoints(pointer, gesture.start);
    const isSideways = Math.abs(x) >= SWIPE_MIN_TRAVEL && Math.abs(x) > SWIPE_MIN_SLOPE * Math.abs(y);
    if (!isSideways) return null;
    return x < 0 ? 'next' : 'previous';
  }

  private beginGesture(): void {
    const { zoom, pan } = this.view;
    const [first, second] = this.pointers;
    if (first && second) {
      this.hasPinched = true;
      const anchor = scalePoint(subtractPoints(midpoint(first, second), pan), 1 / zoom);
      this.gesture = { kind: 'pinch', distance: distanceBetween(first, second), zoom, anchor };
    } else {
      this.gesture = first
        ? { kind: 'pan', pointerId: first.id, start: { x: first.x, y: first.y }, offset: pan }
        : null;
    }
    this.updateZoomAndPan(zoom, pan);
  }

  private updateZoomAndPan(zoom: number, pan: Point): void {
    this.view = { zoom, pan: zoom === MIN_ZOOM ? CENTER : pan, isHeld: this.pointers.length > 0 };
    this.onChange(this.view);
  }
}
