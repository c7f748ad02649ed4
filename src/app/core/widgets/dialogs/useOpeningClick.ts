import { type MouseEvent, useEffect, useRef } from 'react';

/**
 * The second click of a double click on what has opened a dialog or drawer already lands on it, or beside it: it would
 * press a button there, or close it again. Returns the handlers that drop it.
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
