import { Box, CircularProgress } from '@mui/material';
import { type PointerEvent, useEffect, useRef } from 'react';
import { useIsPhoneWidth } from '../../layout/useIsPhoneWidth';
import { FittedImage } from '../FittedImage';
import {
  type LightboxGestures,
  type LightboxView,
  MIN_ZOOM,
  type SwipeDirection,
  ZOOM_STEP,
} from './lightboxGestures';

interface LightboxViewportProps {
  view: LightboxView;
  gestures: LightboxGestures;
  imageUrl?: string;
  alt: string;
  isLoading: boolean;
  onSwipe: (swipe: SwipeDirection) => void;
}

/** Shows the image, and lets the user zoom and move it by touch, mouse and wheel. */
export function LightboxViewport(props: LightboxViewportProps) {
  const { view, gestures, imageUrl, alt, isLoading, onSwipe } = props;
  const { zoom, pan, isHeld } = view;
  const isPhone = useIsPhoneWidth();
  const restingCursor = zoom > MIN_ZOOM ? 'grab' : 'zoom-in';
  const endGesture = (event: PointerEvent, isCancelled: boolean) => {
    const swipe = gestures.releasePointer(event.pointerId, isCancelled);
    if (swipe) onSwipe(swipe);
  };
  return (
    <Box
      ref={useWheelZoom(gestures)}
      data-testid="evidence-lightbox-viewport"
      onDoubleClick={() => gestures.toggleZoom()}
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        const isTouch = event.pointerType === 'touch';
        gestures.addPointer({
          id: event.pointerId,
          isTouch,
          ...positionFromCenter(event, event.currentTarget),
        });
      }}
      onPointerMove={(event) =>
        gestures.movePointer(event.pointerId, positionFromCenter(event, event.currentTarget))
      }
      onPointerUp={(event) => endGesture(event, false)}
      onPointerCancel={(event) => endGesture(event, true)}
      sx={{
        position: 'absolute',
        inset: 0,
        display: 'grid',
        placeItems: 'center',
        overflow: 'hidden',
        touchAction: 'none',
        userSelect: 'none',
        cursor: isHeld && zoom > MIN_ZOOM ? 'grabbing' : restingCursor,
      }}
    >
      {isLoading && <CircularProgress color="inherit" aria-label="Carregando imagem" />}
      {imageUrl && (
        <FittedImage
          // remounts for each image, so that a new one doesn't slide in from the position of the last one
          key={imageUrl}
          src={imageUrl}
          alt={alt}
          draggable={false}
          // small images are enlarged only on large screens
          keepsSize={isPhone}
          style={{
            transform: `translate(${pan.x}px, ${pan.y}px) scale(${zoom})`,
            transition: isHeld ? 'none' : 'transform 120ms ease-out',
          }}
        />
      )}
    </Box>
  );
}

/** Position of the pointer, measured from the centre of the element. */
function positionFromCenter({ clientX, clientY }: { clientX: number; clientY: number }, element: Element) {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
}

/**
 * Zooms by mouse wheel. React's `onWheel` is passive and can't stop the page from scrolling, so this adds its own
 * listener.
 */
function useWheelZoom(gestures: LightboxGestures) {
  const viewport = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = viewport.current;
    if (!element) return;
    const zoom = (event: WheelEvent) => {
      event.preventDefault();
      gestures.zoomBy(event.deltaY < 0 ? ZOOM_STEP : -ZOOM_STEP, positionFromCenter(event, element));
    };
    element.addEventListener('wheel', zoom, { passive: false });
    return () => element.removeEventListener('wheel', zoom);
  }, [gestures]);
  return viewport;
}
