/**
 * A signature while it is drawn. It stores the strokes as points, so that the signature stays sharp when the phone is
 * turned. The whole signature can be read as an image after each stroke.
 */
import type { InkPoint, InkSurface } from './inkSurface';

export class SignatureDrawing {
  private surface: InkSurface | null = null;
  private strokes: InkPoint[][] = [];
  /** The finger or pen that is drawing. Other touches are ignored, such as those of the hand. */
  private pointer: number | null = null;

  attachSurface(surface: InkSurface): void {
    this.surface = surface;
  }

  /** Call this when the surface is new or its size has changed. */
  redrawSignature(): void {
    this.surface?.fitToScreen();
    for (const stroke of this.strokes) this.surface?.draw(stroke);
  }

  beginStroke(pointer: number, point: InkPoint): boolean {
    if (this.pointer !== null) return false;
    this.pointer = pointer;
    this.strokes.push([point]);
    this.surface?.draw([point]);
    return true;
  }

  extendStroke(pointer: number, points: readonly InkPoint[]): void {
    const stroke = this.strokes.at(-1);
    if (pointer !== this.pointer || !stroke) return;
    this.surface?.draw([...stroke.slice(-1), ...points]);
    stroke.push(...points);
  }

  /** Returns whether this pointer was drawing. */
  endStroke(pointer: number): boolean {
    if (pointer !== this.pointer) return false;
    this.pointer = null;
    return true;
  }

  /** Returns the signature so far. Synchronous, as the user may leave the app right after the last stroke. */
  toImageFile(): File | null {
    const image = this.surface?.toPng();
    return image ? new File([image], 'assinatura.png', { type: image.type }) : null;
  }

  clearSignature(): void {
    this.pointer = null;
    this.strokes = [];
    this.surface?.clear();
  }
}
