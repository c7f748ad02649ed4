import { useEffect, useLayoutEffect, useRef } from 'react';

/**
 * The control at which somebody works with the keyboard, and what stands around it, the page last. A browser forgets
 * a control that is disabled or hidden meanwhile, and the keyboard would start again from the top of the page.
 */
let place: readonly HTMLElement[] = [];

/** Of a drawer, and of a dialog in the middle of the window. */
const DIALOG_FRAME = '[role="dialog"], .MuiDialog-container';

/** A menu or dialog lies elsewhere in the document than the control that opened it, and soon is gone. */
const LAYER = '.MuiMenu-root, .MuiDialog-root';
/** What stands around the control that opened a layer. */
const openers = new WeakMap<Element, readonly HTMLElement[]>();

/** The function that this returns ends it. */
export function followFocus(): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  function come({ target }: FocusEvent) {
    const layer = target instanceof HTMLElement && target.closest(LAYER);
    if (layer && !openers.has(layer)) openers.set(layer, place);
    // a dialog's frame takes the focus that a control within it has lost: people are still at the control
    const isFrame = target instanceof HTMLElement && target.matches(DIALOG_FRAME) && place.includes(target);
    if (!isFrame) place = elementsAround(target);
  }
  function go({ target }: FocusEvent) {
    // a control that is being taken away still stands there at this moment
    queueMicrotask(() => {
      const [control] = place;
      if (control && control === target && canBeUsed(control)) place = [];
    });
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
      // where the work leads elsewhere, as to the top of a new page, nobody is called back to the button
      if (document.activeElement !== place[0]) focusWithin(place, { preventScroll: true });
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

/**
 * Takes the place of a menu's own way back to the button that opened it (`disableRestoreFocus`), which would take the
 * focus from a dialog that people have opened from the menu.
 */
export function useFocusAfterMenu(opener: HTMLElement | null): void {
  useEffect(() => {
    if (!opener) return;
    const origin = elementsAround(opener);
    return () => {
      if (!document.activeElement?.closest(DIALOG_FRAME)) focusWithin(origin);
    };
  }, [opener]);
}

function focusWithin([control, ...around]: readonly HTMLElement[], options?: FocusOptions): void {
  if (control && canBeUsed(control)) control.focus(options);
  else
    around
      .find((element) => canBeUsed(element) && element.hasAttribute('tabindex'))
      ?.focus({ preventScroll: true });
}

function canBeUsed(element: HTMLElement): boolean {
  return element.checkVisibility() && !element.matches(':disabled, [aria-disabled="true"]');
}

function elementsAround(element: EventTarget | null): HTMLElement[] {
  if (!(element instanceof HTMLElement)) return [];
  const around = openers.get(element) ?? elementsAround(element.parentElement);
  return [element, ...neighboursAlike(element), ...around];
}

/** A card or row that takes the focus for what it holds leaves it to the next one when it goes, or to the one before. */
function neighboursAlike(record: HTMLElement): HTMLElement[] {
  const isRecord = (element: Element | null): element is HTMLElement =>
    element instanceof HTMLElement && element.matches('[tabindex="-1"], tr[tabindex]');
  return isRecord(record) ? [record.nextElementSibling, record.previousElementSibling].filter(isRecord) : [];
}
