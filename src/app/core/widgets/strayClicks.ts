import { type MouseEvent, useState } from 'react';
import { useLocation } from 'react-router';

/** Milliseconds. Nobody reads a new screen and chooses something on it within them. */
const DOUBLE = 350;

type Click = Pick<MouseEvent, 'detail' | 'timeStamp'>;

/**
 * The second click of a double click must do nothing on the screen that the first one has led to: in a form it would
 * answer a question. `isStray` is asked for every click, with the path on which it falls.
 */
export class ClickWatch {
  private last = { path: '', at: Number.NEGATIVE_INFINITY };

  isStray({ detail, timeStamp }: Click, path: string): boolean {
    const isSecond = detail > 1 && timeStamp - this.last.at < DOUBLE;
    this.last = { path: isSecond ? this.last.path : path, at: timeStamp };
    return this.last.path !== path;
  }
}

/** For the element around the screens. */
export function useStrayClicks() {
  const { pathname } = useLocation();
  const [watch] = useState(() => new ClickWatch());

  function drop(event: MouseEvent) {
    if (!watch.isStray(event, pathname)) return;
    event.preventDefault();
    event.stopPropagation();
  }
  // the press by itself would already take the focus, and bring up the keyboard
  return { onMouseDownCapture: drop, onClickCapture: drop };
}
