import { startTransition, useEffect, useState } from 'react';

/** Estimated height of the smallest question in pixels. */
const MIN_QUESTION_HEIGHT = 150;
const STEP = 10;
/** Milliseconds without typing until more questions are rendered. */
const TYPING_PAUSE = 250;

/**
 * Returns how many of `total` questions to render: one screenful at first, then more in small steps, so that a long
 * form can be used at once. Typing delays the next step. In the end it returns `Infinity`.
 */
export function useIncrementalRendering(total: number): number {
  const [initialCount] = useState(() => Math.ceil(window.innerHeight / MIN_QUESTION_HEIGHT));
  const [renderedCount, setRenderedCount] = useState(initialCount);
  useEffect(() => {
    if (renderedCount === Number.POSITIVE_INFINITY) return;
    const next = renderedCount < total ? renderedCount + STEP : Number.POSITIVE_INFINITY;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const renderMoreAfter = (wait: number) => {
      clearTimeout(timer);
      timer = setTimeout(() => startTransition(() => setRenderedCount(next)), wait);
    };
    const postponeWhileTyping = () => renderMoreAfter(TYPING_PAUSE);
    // renders the next step only after the last one is on the screen, so that the page can react to touches in between
    const frame = requestAnimationFrame(() =>
      renderMoreAfter(renderedCount === initialCount ? TYPING_PAUSE : 0),
    );
    addEventListener('input', postponeWhileTyping);
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      removeEventListener('input', postponeWhileTyping);
    };
  }, [renderedCount, initialCount, total]);
  return renderedCount;
}
