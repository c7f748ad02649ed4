/**
 * What is seen of a drawing that is larger than its window, and how fingers, mouse and buttons change that. Places in
 * the window are measured from its top left corner. Only what moves with the drawing listens to it, so that the
 * hundreds of things in the drawing are left alone.
 */
import type { Box, Point, Size } from '../../drawing/placement';

export interface FlowSight {
  zoom: number;
  /** Where the drawing's own top left corner lies in the window. */
  pan: Point;
  /** Somebody holds the drawing: it must follow at once. */
  isHeld: boolean;
}

const MIN_ZOOM = 0.25;
const MAX_ZOOM = 2.5;
/** From here on a card can be read. */
const READABLE_ZOOM = 0.75;
const READING_ZOOM = 0.85;
/** On a small scale a whole step would double it. */
const LARGEST_STEP = 0.25;
const FRAME = 16;
/** What buttons and hints cover of the window's upper and lower edge. */
const BARS = 56;
const EDGE = 40;

const middleOf = ({ width, height }: Size): Point => ({ x: width / 2, y: height / 2 });

export class FlowCamera {
  private sight: FlowSight = { zoom: 1, pan: { x: 0, y: 0 }, isHeld: false };
  private window: Size = { width: 0, height: 0 };
  private drawing: Box | null = null;
  /** All of it is seen, and stays so when the window changes. */
  private isWhole = true;
  /** It has to be seen also when the window becomes smaller. */
  private shown: Point | null = null;
  private readonly pointers = new Map<number, Point>();
  private readonly listeners = new Set<() => void>();

  readonly subscribe = (listener: () => void) => {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  };

  readonly read = () => this.sight;

  /** What lies in the middle stays there; in a hand nothing moves by itself. */
  resize(window: Size): void {
    const [before, after] = [middleOf(this.window), middleOf(window)];
    this.window = window;
    if (this.sight.isHeld) return;
    if (this.isWhole) this.showWhole();
    else this.moveBy({ x: after.x - before.x, y: after.y - before.y });
    if (this.shown) this.reveal(this.shown);
  }

  /** It has grown or shrunk, which moves nothing by itself. */
  measure(drawing: Box | null): void {
    this.drawing = drawing;
  }

  showWhole(): void {
    this.isWhole = true;
    this.shown = null;
    const { drawing } = this;
    if (!drawing || this.window.width === 0) return;
    this.centre(
      { x: drawing.x + drawing.width / 2, y: drawing.y + drawing.height / 2 },
      this.wholeZoom(drawing),
    );
  }

  /** Brings a point into the middle, large enough to be read. */
  lookAt(point: Point): void {
    this.isWhole = false;
    this.shown = null;
    const { zoom } = this.sight;
    this.centre(point, zoom < READABLE_ZOOM ? READING_ZOOM : zoom);
  }

  /** Brings a point into the middle only if it can't be seen. */
  reveal(point: Point): void {
    this.shown = point;
    const { zoom, pan } = this.sight;
    const { width, height } = this.window;
    const [x, y] = [pan.x + point.x * zoom, pan.y + point.y * zoom];
    if (x >= EDGE && y >= BARS && x <= width - EDGE && y <= height - BARS) return;
    this.isWhole = false;
    this.centre(point, zoom);
  }

  /** Which point of the drawing is seen there. */
  pointAt({ x, y }: Point): Point {
    const { zoom, pan } = this.sight;
    return { x: (x - pan.x) / zoom, y: (y - pan.y) / zoom };
  }

  /** What lies under the place stays there. */
  zoomBy(change: number, place = middleOf(this.window)): void {
    const { zoom } = this.sight;
    const largest = LARGEST_STEP * zoom;
    this.zoomTo(zoom + Math.max(-largest, Math.min(largest, change)), place, place);
  }

  press(id: number, place: Point): void {
    this.pointers.set(id, place);
    this.show({ ...this.sight, isHeld: true });
  }

  /** One pointer moves the drawing, two also draw it out. */
  move(id: number, place: Point): void {
    if (!this.pointers.has(id)) return;
    const before = this.grip();
    this.pointers.set(id, place);
    const after = this.grip();
    this.zoomTo((this.sight.zoom * after.spread) / before.spread, before.middle, after.middle);
  }

  release(id: number): void {
    this.pointers.delete(id);
    this.show({ ...this.sight, isHeld: this.pointers.size > 0 });
  }

  private grip(): { middle: Point; spread: number } {
    const [first = { x: 0, y: 0 }, second = first] = this.pointers.values();
    return {
      middle: { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 },
      spread: Math.max(1, Math.hypot(first.x - second.x, first.y - second.y)),
    };
  }

  private wholeZoom({ width, height }: Size): number {
    const room = { width: this.window.width - 2 * FRAME, height: this.window.height - 2 * BARS };
    return Math.min(1, Math.max(100, room.width) / width, Math.max(100, room.height) / height);
  }

  /** Zooms so that what lay at `from` then lies at `to`. */
  private zoomTo(wanted: number, from: Point, to: Point): void {
    this.isWhole = false;
    this.shown = null;
    // a large drawing that is seen whole is smaller than others ever become, and doesn't jump when it is touched, also
    // where the window has become wider since
    const least = Math.min(MIN_ZOOM, this.sight.zoom, this.drawing ? this.wholeZoom(this.drawing) : 1);
    const zoom = Math.min(MAX_ZOOM, Math.max(least, wanted));
    const point = this.pointAt(from);
    this.show({ ...this.sight, zoom, pan: { x: to.x - point.x * zoom, y: to.y - point.y * zoom } });
  }

  private centre(point: Point, zoom: number): void {
    const { x, y } = middleOf(this.window);
    this.show({ ...this.sight, zoom, pan: { x: x - point.x * zoom, y: y - point.y * zoom } });
  }

  private moveBy({ x, y }: Point): void {
    const { pan } = this.sight;
    this.show({ ...this.sight, pan: { x: pan.x + x, y: pan.y + y } });
  }

  private show(sight: FlowSight): void {
    this.sight = sight;
    for (const listener of this.listeners) listener();
  }
}
