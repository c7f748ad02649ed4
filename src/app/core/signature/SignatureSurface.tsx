import { type PointerEvent, useCallback } from 'react';
import { createInkSurface, type InkPoint } from './inkSurface';
import type { SignatureDrawing } from './SignatureDrawing';

interface SignatureSurfaceProps {
  drawing: SignatureDrawing;
  disabled: boolean;
  onBegin: () => void;
  /** Called with the whole signature after each stroke. */
  onStroke?: (image: File) => void;
}

/** The canvas on which the user signs. A finger on it draws, and never scrolls the page. */
export function SignatureSurface({ drawing, disabled, onBegin, onStroke }: SignatureSurfaceProps) {
  const attach = useCallback(
    (canvas: HTMLCanvasElement) => {
      drawing.attachSurface(createInkSurface(canvas));
      // also reports the first size, so that the canvas needn't be measured separately
      const observer = new ResizeObserver(() => drawing.redrawSignature());
      observer.observe(canvas);
      return () => observer.disconnect();
    },
    [drawing],
  );

  function begin(event: PointerEvent<HTMLCanvasElement>) {
    if (disabled || event.button !== 0) return;
    if (!drawing.beginStroke(event.pointerId, toInkPoint(event.nativeEvent, event.currentTarget))) return;
    onBegin();
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function extend({ pointerId, nativeEvent, currentTarget }: PointerEvent<HTMLCanvasElement>) {
    // draws all movements that the browser has combined since the last frame, for a rounder line
    const steps = nativeEvent.getCoalescedEvents?.() ?? [];
    const moves = steps.length > 0 ? steps : [nativeEvent];
    drawing.extendStroke(
      pointerId,
      moves.map((move) => toInkPoint(move, currentTarget)),
    );
  }

  function end({ pointerId }: PointerEvent) {
    if (!drawing.endStroke(pointerId) || !onStroke) return;
    const image = drawing.toImageFile();
    if (image) onStroke(image);
  }

  return (
    <canvas
      ref={attach}
      aria-label="Área de assinatura"
      onPointerDown={begin}
      onPointerMove={extend}
      onPointerUp={end}
      onPointerCancel={end}
      onPointerLeave={end}
      style={{
        display: 'block',
        width: '100%',
        height: '100%',
        touchAction: disabled ? undefined : 'none',
        cursor: disabled ? undefined : 'crosshair',
      }}
    />
  );
}

function toInkPoint({ clientX, clientY }: MouseEvent, canvas: HTMLCanvasElement): InkPoint {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  return { x: (clientX - left) / width, y: (clientY - top) / height };
}
