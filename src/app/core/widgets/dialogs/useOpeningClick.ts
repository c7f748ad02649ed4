import { type MouseEvent, useEffect, useRef } from 'react';

/**
 * Ignores the second click of the double click that has opened a dialog or drawer: it would press a button in it, or
 * close it again. Returns the event handlers.
 */
export function useOpeningClick(open: boolean) {
  const isPressed = useRef(false);
  useEffect(() => {
    isPressed.current = !open;
  }, [open]);

  function dropStrayClick(event: MouseEvent) {
    if (event.detail <= 1) isPressed.current = true;
    if (isPressed.current) return;
    event.stopPropagation();
    event.preventDefault();
  }
  return {
    onMouseDownCapture: dropStrayClick,
    onClickCapture: dropStrayClick,
    onDoubleClickCapture: dropStrayClick,
  };
}
