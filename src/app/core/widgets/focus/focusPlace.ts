import { useEffect, useLayoutEffect, useRef } from 'react';

/**
 * The control at which somebody works with the keyboard, and what stands around it, the page last. A browser forgets
 * a control that is disabled or hidden meanwhile, and the keyboard would start again from the top of the page.
 */
let place: readonly HTMLElement[] = [];

/** The function that this answers ends it. */
export function followFocus(): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  function come({ target }: FocusEvent) {
    place = elementsAround(target);
  }
  function go({ target }: FocusEvent) {
    const hasLeft = target instanceof HTMLElement && canBeUsed(target);
    if (hasLeft) place = [];
  }
  document.addEventListener('focusin', come, { signal });
  document.addEventListener('focusout', go, { signal });
  return () => listeners.abort();
}

/** A control that can't be pressed while work is under way has the focus again afterwards, unless people have gone on. */
export function useFocusAfterWork(isBusy: boolean): void {
  useEffect(() => {
    if (!isBusy) return;
    return () => {
      if (document.activeElement === document.body) focusWithin(place);
    };
  }, [isBusy]);
}

/**
 * The control that opened a dialog gets the focus back. When it has gone with its record, is hidden, or has
 * nothing left to do, what still stands around it takes the focus.
 */
export function useFocusAfterDialog(open: boolean): void {
  const origin = useRef<readonly HTMLElement[]>([]);

  // this is the last moment before the dialog takes the focus
  useLayoutEffect(() => {
    if (open) origin.current = place;
  }, [open]);

  useEffect(() => {
    if (!open) return;
    return () => focusWithin(origin.current);
  }, [open]);
}

function focusWithin([control, ...around]: readonly HTMLElement[]): void {
  if (control && canBeUsed(control)) control.focus();
  else
    around
      .find((element) => canBeUsed(element) && element.hasAttribute('tabindex'))
      ?.focus({ preventScroll: true });
}

function canBeUsed(element: HTMLElement): boolean {
  return element.checkVisibility() && !element.matches(':disabled');
}

function elementsAround(element: EventTarget | null): HTMLElement[] {
  return element instanceof HTMLElement ? [element, ...elementsAround(element.parentElement)] : [];
}
