/**
 * A signature while it is written. Its strokes are kept as points, so that it stays sharp when the phone is turned;
 * each finished one gives an image of the whole.
 */
import type { InkPoint, InkSurface } from './inkSurface';

export class SignatureDrawing {
  private surface: InkSurface | null = null;
  private strokes: InkPoint[][] = [];
  /** The finger or pen that draws; the ball of the hand may touch the surface as well. */
  private pointer: number | null = null;

  attach(surface: InkSurface): void {
    this.surface = surface;
  }

  /** For a surface that is new or has another size. */
  redraw(): void {
    this.surface?.fit();
    for (const stroke of this.strokes) this.surface?.draw(stroke);
  }

  begin(pointer: number, point: InkPoint): boolean {
    if (this.pointer !== null) return false;
    this.pointer = pointer;
    this.strokes.push([point]);
    this.surface?.draw([point]);
    return true;
  }

  extend(pointer: number, points: readonly InkPoint[]): void {
    const stroke = this.strokes.at(-1);
    if (pointer !== this.pointer || !stroke) return;
    this.surface?.draw([...stroke.slice(-1), ...points]);
    stroke.push(...points);
  }

  /** True when this pointer had been drawing. */
  end(pointer: number): boolean {
    if (pointer !== this.pointer) return false;
    this.pointer = null;
    return true;
  }

  /** The signature so far, at once: whoever has signed may finish, leave or lose the app in the next moment. */
  toFile(): File | null {
    const image = this.surface?.encode();
    return image ? new File([image], 'assinatura.png', { type: image.type }) : null;
  }

  clear(): void {
    this.pointer = null;
    this.strokes = [];
    this.surface?.wipe();
  }
}
