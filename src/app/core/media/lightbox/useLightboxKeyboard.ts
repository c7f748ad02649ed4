import { useEffect, useEffectEvent } from 'react';
import { type LightboxGestures, type SwipeDirection, ZOOM_STEP } from './lightboxGestures';

/**
 * Listens for keys on the window, as a zoom button loses the focus when it gets disabled. The dialog handles Escape.
 */
export function useLightboxKeyboard(gestures: LightboxGestures, onStep: (step: SwipeDirection) => void) {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    // the browser's own shortcuts zoom the page, or go back
    const isShortcut = event.ctrlKey || event.altKey || event.metaKey;
    const action = isShortcut ? undefined : actions[event.key];
    if (!action) return;
    event.preventDefault();
    action();
  });
  const zoomIn = () => gestures.zoomBy(ZOOM_STEP);
  const actions: Partial<Record<string, () => void>> = {
    ArrowLeft: () => onStep('previous'),
    ArrowRight: () => onStep('next'),
    '+': zoomIn,
    '=': zoomIn,
    '-': () => gestures.zoomBy(-ZOOM_STEP),
  };

  useEffect(() => {
    window.addEventListener('keydown', handleKey);
    return () => window.removeEventListener('keydown', handleKey);
  }, []);
}
