/** The canvas under a signature. */
import { base64ToBytes } from '../../../text/data/base64';

/** Shares of the surface's width and height, so that a drawing fits whatever size the surface takes. */
export interface InkPoint {
  x: number;
  y: number;
}

export interface InkSurface {
  /** Gives the canvas a pixel for each of the screen's; whatever was on it is gone. */
  fit(): void;
  /** Of a longer stroke its newest points may be drawn alone: the dot at the first vanishes in the line. */
  draw(stroke: readonly InkPoint[]): void;
  wipe(): void;
  /** As PNG; null while the surface has no size. */
  encode(): Blob | null;
}

const INK = '#1e293b';
const LINE_WIDTH = 2.5;

export function inkSurface(canvas: HTMLCanvasElement): InkSurface {
  const context = canvas.getContext('2d');
  const place = ({ x, y }: InkPoint) => [x * canvas.width, y * canvas.height] as const;

  function takeUpPen(pen: CanvasRenderingContext2D): number {
    const width = LINE_WIDTH * (window.devicePixelRatio || 1);
    Object.assign(pen, { fillStyle: INK, strokeStyle: INK, lineWidth: width });
    Object.assign(pen, { lineCap: 'round', lineJoin: 'round' });
    return width;
  }

  return {
    fit() {
      const ratio = window.devicePixelRatio || 1;
      canvas.width = Math.round(canvas.clientWidth * ratio);
      canvas.height = Math.round(canvas.clientHeight * ratio);
    },
    draw(stroke) {
      const [first] = stroke;
      if (!context || !first) return;
      const width = takeUpPen(context);
      context.beginPath();
      context.arc(...place(first), width / 2, 0, 2 * Math.PI);
      context.fill();
      context.beginPath();
      for (const point of stroke) context.lineTo(...place(point));
      context.stroke();
    },
    wipe: () => context?.clearRect(0, 0, canvas.width, canvas.height),
    encode() {
      // the canvas gives a Blob only when the browser finds the time, which may be a second later
      const [, image] = canvas.toDataURL('image/png').split(',');
      return image ? new Blob([base64ToBytes(image)], { type: 'image/png' }) : null;
    },
  };
}
