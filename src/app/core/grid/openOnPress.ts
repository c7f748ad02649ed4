import type { KeyboardEvent, MouseEvent } from 'react';

/** Controls inside a row or card: a press on one of them doesn't open the record. */
const OWN_CONTROL = 'button, a, input, label, [role="button"], [data-stop-propagation="true"]';

/** Lets a whole row or card open its record, by pointer and keyboard, without taking over the controls in it. */
export function openOnPress(onOpen: (() => void) | undefined) {
  if (!onOpen) return {};
  return {
    tabIndex: 0,
    onClick({ target, currentTarget }: MouseEvent<HTMLElement>) {
      // what hangs over the page, such as an opened menu, reports its clicks here as well
      const isInside = target instanceof Element && currentTarget.contains(target);
      const isOwn = isInside && target.closest(OWN_CONTROL) === null;
      // whoever marks a text wants to copy it
      if (isOwn && document.getSelection()?.isCollapsed !== false) onOpen();
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
      event.preventDefault();
      onOpen();
    },
  };
}
