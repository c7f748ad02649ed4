import { useEffect, useEffectEvent } from 'react';
import { type LightboxMotion, type Swipe, ZOOM_STEP } from './lightboxMotion';

/** Listens on the window, as a zoom button loses the focus when it gets disabled. The dialog handles Escape. */
export function useLightboxKeys(motion: LightboxMotion, onStep: (step: Swipe) => void) {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    const isBrowserZoom = event.ctrlKey && '+=-'.includes(event.key);
    const action = isBrowserZoom ? undefined : actions[event.key];
    if (!action) return;
    event.preventDefault();
    action();
  });
  const enlarge = () => motion.zoomBy(ZOOM_STEP);
  const actions: Partial<Record<string, () => void>> = {
    ArrowLeft: () => onStep('previous'),
    ArrowRight: () => onStep('next'),
    '+': enlarge,
    '=': enlarge,
    '-': () => motion.zoomBy(-ZOOM_STEP),
  };

  useEffect(() => {
    window.addEventListener('keydown', handleKey);
    return () => window.removeEventListener('keydown', handleKey);
  }, []);
}
