import { useEffect, useLayoutEffect, useRef } from 'react';

/**
 * The control that has the keyboard focus, followed by the elements around it, up to the page. Browsers forget a
 * control that is disabled or hidden, and the Tab key would start again at the top of the page.
 */
let focusCandidates: readonly HTMLElement[] = [];

/** Elements that get the focus if a drawer or dialog is focused as a whole, not one of its controls. */
const DIALOG_FRAME = '[role="dialog"], .MuiDialog-container';

/** Menus and dialogs: they aren't inside the control that opened them, and soon disappear. */
const LAYER = '.MuiMenu-root, .MuiDialog-root';
/** For each open menu or dialog, the control that opened it, with the elements around it. */
const openers = new WeakMap<Element, readonly HTMLElement[]>();

/** Tracks which control has the focus, to restore the focus later. Returns a function that removes the listeners. */
export function trackFocusedControl(): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  function onFocusIn({ target }: FocusEvent) {
    const layer = target instanceof HTMLElement && target.closest(LAYER);
    if (layer && !openers.has(layer)) openers.set(layer, focusCandidates);
    // when a focused control is disabled, the browser focuses its dialog instead: keeps the control, to restore its
    // focus later
    const isFrame =
      target instanceof HTMLElement && target.matches(DIALOG_FRAME) && focusCandidates.includes(target);
    if (!isFrame) focusCandidates = listFocusCandidates(target);
  }
  function onFocusOut({ target }: FocusEvent) {
    // in a microtask, as a control that is being removed is still on the page at this moment
    queueMicrotask(() => {
      const [control] = focusCandidates;
      if (control && control === target && canReceiveFocus(control)) focusCandidates = [];
    });
  }
  document.addEventListener('focusin', onFocusIn, { signal });
  document.addEventListener('focusout', onFocusOut, { signal });
  return () => listeners.abort();
}

/** Returns the focus to a control that was disabled during work, unless the user has moved on. */
export function useRestoreFocusAfterWork(isBusy: boolean): void {
  useEffect(() => {
    if (!isBusy) return;
    return () => {
      // without scrolling, as the user may be at the top of a new page after the work
      if (document.activeElement !== focusCandidates[0])
        focusFirstUsableElement(focusCandidates, { preventScroll: true });
    };
  }, [isBusy]);
}

/**
 * Returns the focus to the control that has opened a dialog. If it is gone, hidden or disabled by then, the nearest
 * element around it gets the focus.
 */
export function useRestoreFocusAfterDialog(open: boolean): void {
  const origin = useRef<readonly HTMLElement[]>([]);

  // a layout effect, as it must run before the dialog takes the focus
  useLayoutEffect(() => {
    if (open) origin.current = focusCandidates;
  }, [open]);

  useEffect(() => {
    if (!open) return;
    return () => focusFirstUsableElement(origin.current);
  }, [open]);
}

/**
 * Returns the focus to the button that has opened a menu. Set `disableRestoreFocus` in the menu, which would otherwise
 * take the focus from a dialog that it has opened.
 */
export function useRestoreFocusAfterMenu(opener: HTMLElement | null): void {
  useEffect(() => {
    if (!opener) return;
    const origin = listFocusCandidates(opener);
    return () => {
      if (!document.activeElement?.closest(DIALOG_FRAME)) focusFirstUsableElement(origin);
    };
  }, [opener]);
}

function focusFirstUsableElement([control, ...around]: readonly HTMLElement[], options?: FocusOptions): void {
  if (control && canReceiveFocus(control)) control.focus(options);
  else
    around
      .find((element) => canReceiveFocus(element) && element.hasAttribute('tabindex'))
      ?.focus({ preventScroll: true });
}

function canReceiveFocus(element: HTMLElement): boolean {
  return element.checkVisibility() && !element.matches(':disabled, [aria-disabled="true"]');
}

function listFocusCandidates(element: EventTarget | null): HTMLElement[] {
  if (!(element instanceof HTMLElement)) return [];
  const around = openers.get(element) ?? listFocusCandidates(element.parentElement);
  return [element, ...listNeighbouringRecords(element), ...around];
}

/** Returns the cards or rows beside a focused one: if it is removed, the next one gets the focus, or the one before. */
function listNeighbouringRecords(record: HTMLElement): HTMLElement[] {
  const isRecord = (element: Element | null): element is HTMLElement =>
    element instanceof HTMLElement && element.matches('[tabindex="-1"], tr[tabindex]');
  return isRecord(record) ? [record.nextElementSibling, record.previousElementSibling].filter(isRecord) : [];
}
