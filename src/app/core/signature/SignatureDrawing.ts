/**
 * A signature while it is written. Its strokes are kept as points, so that it stays sharp when the phone is turned;
 * each finished one gives an image of the whole. Nothing that happens to an earlier image holds up the next stroke.
 */
import type { InkPoint, InkSurface } from './inkSurface';

export class SignatureDrawing {
  private surface: InkSurface | null = null;
  private strokes: InkPoint[][] = [];
  /** The finger or pen that draws; the ball of the hand may touch the surface as well. */
  private pointer: number | null = null;
  private imagesBegun = 0;
  private newestImage = 0;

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

  /** The signature so far; null when it was cleared meanwhile, or when a newer image has come out first. */
  async toFile(): Promise<File | null> {
    this.imagesBegun += 1;
    const image = this.imagesBegun;
    const blob = await this.surface?.encode();
    if (!blob || image < this.newestImage) return null;
    this.newestImage = image;
    return new File([blob], 'assinatura.png', { type: 'image/png' });
  }

  clear(): void {
    this.pointer = null;
    this.strokes = [];
    this.surface?.wipe();
    this.imagesBegun += 1;
    this.newestImage = this.imagesBegun;
  }
}
