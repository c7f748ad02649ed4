import type { KeyboardEvent, MouseEvent } from 'react';

/** Controls in a row or card that handle their own clicks. */
const OWN_CONTROL = 'button, a, input, label, [role="button"], [data-stop-propagation="true"]';

/** Tells double clicks on a row from those that began outside an open menu above it. */
let lastClick: { row?: HTMLElement; time: number } = { time: 0 };

/**
 * Returns props that make a whole row or card open its record on click, Enter or Space. Controls in it keep their own
 * function.
 */
export function getClickableProps(onOpen: (() => void) | undefined) {
  if (!onOpen) return {};
  return {
    tabIndex: 0,
    onClick({ target, currentTarget, detail, timeStamp }: MouseEvent<HTMLElement>) {
      // clicks in an open menu bubble up to the row in React, although the menu is elsewhere on the page
      const isInside = target instanceof Element && currentTarget.contains(target);
      const isOwn = isInside && target.closest(OWN_CONTROL) === null;
      // no click if the user has selected text to copy it
      if (!isOwn || document.getSelection()?.isCollapsed === false) return;
      // the second click of a double click would deselect a row that the first one has selected
      const isRepeated = detail > 1 && lastClick.row === currentTarget && timeStamp < lastClick.time + 1000;
      lastClick = { row: currentTarget, time: timeStamp };
      if (!isRepeated) onOpen();
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
      event.preventDefault();
      onOpen();
    },
  };
}
