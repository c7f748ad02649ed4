/*
 * Shows the full text of a cut line once the pointer or focus has rested on it. Listeners on the
 * container find the line and start a timer, which sets the state that opens and anchors the
 * tooltip.
 */
import { Tooltip } from '@mui/material';
import { type RefObject, useEffect, useState } from 'react';
import { ONE_LINE } from './cellStyles';

const REST = 500;

/** One tooltip for all the lines that are cut in an element; one for each cell would slow down a long table. */
export function CutTextTooltip({ container }: { container: RefObject<HTMLElement | null> }) {
  const [line, setLine] = useState<Element | null>(null);

  useEffect(() => {
    const element = container.current;
    if (!element) return;
    const stopped = new AbortController();
    const { signal } = stopped;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const hide = () => {
      clearTimeout(timer);
      setLine(null);
    };
    const look = ({ target }: Event) => {
      hide();
      const reached = target instanceof Element ? target.closest(`.${ONE_LINE}`) : null;
      // Text is cut when it is wider than its box, such as 240 pixels in 180; the timer then
      // passes the line to `setLine`.
      if (reached && reached.scrollWidth > reached.clientWidth) timer = setTimeout(setLine, REST, reached);
    };
    element.addEventListener('pointerover', look, { signal });
    element.addEventListener('focusin', look, { signal });
    for (const end of ['pointerleave', 'pointerdown', 'focusout', 'scroll']) {
      element.addEventListener(end, hide, { signal });
    }
    return () => {
      // Without this, a pending timer could still set a line after the listeners are gone.
      clearTimeout(timer);
      stopped.abort();
    };
  }, [container]);

  return (
    <Tooltip
      open={line?.isConnected === true}
      title={line?.textContent ?? ''}
      placement="top-start"
      slotProps={{ popper: { anchorEl: line } }}
    >
      <span hidden />
    </Tooltip>
  );
}
