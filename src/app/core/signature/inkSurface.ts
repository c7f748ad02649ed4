/** Draws a signature on a canvas. */
import { base64ToBytes } from '../../../text/data/base64';

/** A point as fractions of the surface's width and height, so that a drawing fits every size. */
export interface InkPoint {
  x: number;
  y: number;
}

export interface InkSurface {
  /** Adapts the canvas to the screen's resolution, which also clears it. */
  fitToScreen(): void;
  /**
   * Draws a stroke, or only its newest points. Each call begins with a dot, which isn't visible on an existing line.
   */
  draw(stroke: readonly InkPoint[]): void;
  clear(): void;
  /** Returns a PNG, or null while the surface has no size. */
  toPng(): Blob | null;
}

const INK = '#1e293b';
const LINE_WIDTH = 2.5;

export function createInkSurface(canvas: HTMLCanvasElement): InkSurface {
  const context = canvas.getContext('2d');
  const toPixels = ({ x, y }: InkPoint) => [x * canvas.width, y * canvas.height] as const;

  function setPenStyle(pen: CanvasRenderingContext2D): number {
    const width = LINE_WIDTH * (window.devicePixelRatio || 1);
    Object.assign(pen, { fillStyle: INK, strokeStyle: INK, lineWidth: width });
    Object.assign(pen, { lineCap: 'round', lineJoin: 'round' });
    return width;
  }

  return {
    fitToScreen() {
      const ratio = window.devicePixelRatio || 1;
      canvas.width = Math.round(canvas.clientWidth * ratio);
      canvas.height = Math.round(canvas.clientHeight * ratio);
    },
    draw(stroke) {
      const [first] = stroke;
      if (!context || !first) return;
      const width = setPenStyle(context);
      context.beginPath();
      context.arc(...toPixels(first), width / 2, 0, 2 * Math.PI);
      context.fill();
      context.beginPath();
      for (const point of stroke) context.lineTo(...toPixels(point));
      context.stroke();
    },
    clear: () => context?.clearRect(0, 0, canvas.width, canvas.height),
    toPng() {
      // not `toBlob`, which may take a second to return the image
      const [, image] = canvas.toDataURL('image/png').split(',');
      return image ? new Blob([base64ToBytes(image)], { type: 'image/png' }) : null;
    },
  };
}
