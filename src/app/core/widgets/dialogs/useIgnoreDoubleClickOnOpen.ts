import { type MouseEvent, useEffect, useRef } from 'react';

/**
 * Ignores the second click of the double click that has opened a dialog or drawer: it would press a button in it, or
 * close it again. Returns the event handlers.
 */
export function useIgnoreDoubleClickOnOpen(open: boolean) {
  const hasNewClick = useRef(false);
  useEffect(() => {
    hasNewClick.current = !open;
  }, [open]);

  function ignoreOpeningClick(event: MouseEvent) {
    if (event.detail <= 1) hasNewClick.current = true;
    if (hasNewClick.current) return;
    event.stopPropagation();
    event.preventDefault();
  }
  return {
    onMouseDownCapture: ignoreOpeningClick,
    onClickCapture: ignoreOpeningClick,
    onDoubleClickCapture: ignoreOpeningClick,
  };
}
