import { Tooltip } from '@mui/material';
import { type RefObject, useEffect, useState } from 'react';
import { ONE_LINE } from '../cellStyles';

const TOOLTIP_DELAY = 500;

/** Returns the tooltip of an element: its `data-hint`, or its text if that is cut off. */
function getTooltipText(element: HTMLElement): string {
  // in a sortable heading, only the label inside is cut off
  const lines = [element, ...element.querySelectorAll(`.${ONE_LINE}`)];
  const isCut = lines.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
  return element.dataset.hint ?? ((isCut && element.textContent) || '');
}

/** Tooltip that a whole table shares: one for each button and cell would slow down every update. */
export function TableTooltip({ container }: { container: RefObject<HTMLElement | null> }) {
  const [hinted, setHinted] = useState<HTMLElement | null>(null);

  useEffect(() => {
    const element = container.current;
    if (!element) return;
    const stopped = new AbortController();
    const { signal } = stopped;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const hide = () => {
      clearTimeout(timer);
      setHinted(null);
    };
    const showAfterDelay = ({ target }: Event) => {
      hide();
      const reached =
        target instanceof Element ? target.closest<HTMLElement>(`.${ONE_LINE}, [data-hint]`) : null;
      if (reached && getTooltipText(reached)) timer = setTimeout(setHinted, TOOLTIP_DELAY, reached);
    };
    element.addEventListener('pointerover', showAfterDelay, { signal });
    // only for keyboard focus: a click also moves the focus, but needs no tooltip
    const showOnKeyboardFocus = (event: Event) => {
      if (event.target instanceof Element && event.target.matches(':focus-visible')) showAfterDelay(event);
    };
    element.addEventListener('focusin', showOnKeyboardFocus, { signal });
    for (const end of ['pointerleave', 'pointerdown', 'focusout', 'scroll']) {
      element.addEventListener(end, hide, { signal });
    }
    return () => {
      clearTimeout(timer);
      stopped.abort();
    };
  }, [container]);

  return (
    <Tooltip
      open={hinted?.isConnected === true}
      title={hinted && getTooltipText(hinted)}
      placement="top-start"
      slotProps={{ popper: { anchorEl: hinted }, tooltip: { sx: { whiteSpace: 'pre-line' } } }}
    >
      <span hidden />
    </Tooltip>
  );
}
