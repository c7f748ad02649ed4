/**
 * Zoom and position of the process diagram in its window. Positions in the window are measured from its top left
 * corner. Only components that need these values subscribe to changes, so the whole diagram doesn't rerender.
 */
import type { Box, Point, Size } from '../../drawing/placement';

export interface CameraView {
  zoom: number;
  /** Position of the drawing's top left corner in the window. */
  pan: Point;
  /** Whether the user is dragging: then the drawing moves without an animation. */
  isHeld: boolean;
}

const MIN_ZOOM = 0.25;
const MAX_ZOOM = 2.5;
/** Smallest zoom at which cards are readable. */
const READABLE_ZOOM = 0.75;
const READING_ZOOM = 0.85;
/** Largest zoom step, as a fraction of the current zoom: a fixed step could double a small zoom. */
const LARGEST_STEP = 0.25;
const FRAME = 16;
/** Height in pixels that buttons and hints cover at the top and bottom of the window. */
const BAR_HEIGHT = 56;
const EDGE = 40;

const middleOf = ({ width, height }: Size): Point => ({ x: width / 2, y: height / 2 });

export class FlowCamera {
  private view: CameraView = { zoom: 1, pan: { x: 0, y: 0 }, isHeld: false };
  private window: Size = { width: 0, height: 0 };
  private drawing: Box | null = null;
  /** Whether the whole drawing is visible, and stays so when the window is resized. */
  private showsWhole = true;
  /** Point that stays visible when the window becomes smaller. */
  private revealedPoint: Point | null = null;
  private readonly pointers = new Map<number, Point>();
  private readonly listeners = new Set<() => void>();

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  };

  readonly getView = () => this.view;

  /** Keeps the drawing centred in the window, except while the user drags. */
  onWindowResize(window: Size): void {
    const [before, after] = [middleOf(this.window), middleOf(window)];
    this.window = window;
    if (this.view.isHeld) return;
    if (this.showsWhole) this.fitDrawingToWindow();
    else this.moveDrawingBy({ x: after.x - before.x, y: after.y - before.y });
    if (this.revealedPoint) this.revealPoint(this.revealedPoint);
  }

  /** Stores the new bounds of the drawing without moving it. */
  setDrawingBounds(drawing: Box | null): void {
    this.drawing = drawing;
  }

  fitDrawingToWindow(): void {
    this.showsWhole = true;
    this.revealedPoint = null;
    const { drawing } = this;
    if (!drawing || this.window.width === 0) return;
    this.centreOnPoint(
      { x: drawing.x + drawing.width / 2, y: drawing.y + drawing.height / 2 },
      this.getFittingZoom(drawing),
    );
  }

  /** Centres a point, and zooms in if cards aren't readable. */
  zoomToPoint(point: Point): void {
    this.showsWhole = false;
    this.revealedPoint = null;
    const { zoom } = this.view;
    this.centreOnPoint(point, zoom < READABLE_ZOOM ? READING_ZOOM : zoom);
  }

  /** Centres a point only if it isn't visible. */
  revealPoint(point: Point): void {
    this.revealedPoint = point;
    const { zoom, pan } = this.view;
    const { width, height } = this.window;
    const [x, y] = [pan.x + point.x * zoom, pan.y + point.y * zoom];
    if (x >= EDGE && y >= BAR_HEIGHT && x <= width - EDGE && y <= height - BAR_HEIGHT) return;
    this.showsWhole = false;
    this.centreOnPoint(point, zoom);
  }

  /** Converts a position in the window to one in the drawing. */
  toDrawingPoint({ x, y }: Point): Point {
    const { zoom, pan } = this.view;
    return { x: (x - pan.x) / zoom, y: (y - pan.y) / zoom };
  }

  /** Zooms around `place`, a point in the window. */
  zoomBy(change: number, place = middleOf(this.window)): void {
    const { zoom } = this.view;
    const largest = LARGEST_STEP * zoom;
    this.zoomAndMove(zoom + Math.max(-largest, Math.min(largest, change)), place, place);
  }

  onPointerPress(id: number, place: Point): void {
    this.pointers.set(id, place);
    this.setView({ ...this.view, isHeld: true });
  }

  /** One pointer moves the drawing, two pointers also zoom it. */
  onPointerMove(id: number, place: Point): void {
    if (!this.pointers.has(id)) return;
    const before = this.getPointerCentreAndSpread();
    this.pointers.set(id, place);
    const after = this.getPointerCentreAndSpread();
    this.zoomAndMove((this.view.zoom * after.spread) / before.spread, before.middle, after.middle);
  }

  onPointerRelease(id: number): void {
    this.pointers.delete(id);
    this.setView({ ...this.view, isHeld: this.pointers.size > 0 });
  }

  private getPointerCentreAndSpread(): { middle: Point; spread: number } {
    const [first = { x: 0, y: 0 }, second = first] = this.pointers.values();
    return {
      middle: { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 },
      spread: Math.max(1, Math.hypot(first.x - second.x, first.y - second.y)),
    };
  }

  private getFittingZoom({ width, height }: Size): number {
    const room = { width: this.window.width - 2 * FRAME, height: this.window.height - 2 * BAR_HEIGHT };
    return Math.min(1, Math.max(100, room.width) / width, Math.max(100, room.height) / height);
  }

  /** Zooms so that the point at `from` moves to `to`. */
  private zoomAndMove(wanted: number, from: Point, to: Point): void {
    this.showsWhole = false;
    this.revealedPoint = null;
    // a large drawing that is shown as a whole may be smaller than `MIN_ZOOM`, and must not jump when it is touched
    const least = Math.min(MIN_ZOOM, this.view.zoom, this.drawing ? this.getFittingZoom(this.drawing) : 1);
    const zoom = Math.min(MAX_ZOOM, Math.max(least, wanted));
    const point = this.toDrawingPoint(from);
    this.setView({ ...this.view, zoom, pan: { x: to.x - point.x * zoom, y: to.y - point.y * zoom } });
  }

  private centreOnPoint(point: Point, zoom: number): void {
    const { x, y } = middleOf(this.window);
    this.setView({ ...this.view, zoom, pan: { x: x - point.x * zoom, y: y - point.y * zoom } });
  }

  private moveDrawingBy({ x, y }: Point): void {
    const { pan } = this.view;
    this.setView({ ...this.view, pan: { x: pan.x + x, y: pan.y + y } });
  }

  private setView(view: CameraView): void {
    this.view = view;
    for (const listener of this.listeners) listener();
  }
}
