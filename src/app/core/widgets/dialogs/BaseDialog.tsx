import { Dialog, type DialogProps } from '@mui/material';
import { useEffect, useLayoutEffect, useRef } from 'react';
import { DialogNotice } from '../notices/DialogNotice';

interface BaseDialogProps extends Omit<DialogProps, 'onClose'> {
  /** Work is under way that must end first: nothing closes the dialog. */
  busy?: boolean;
  onClose: () => void;
}

/** What every dialog of the program owes to those who open it, whatever it holds. */
export function BaseDialog({ open, busy = false, onClose, children, ...dialog }: BaseDialogProps) {
  useFocusReturn(open);

  function close(event: object) {
    // the second click of a double click on what opened the dialog already lands beside it
    const isDoubleClick = 'detail' in event && Number(event.detail) > 1;
    if (!busy && !isDoubleClick) onClose();
  }

  return (
    <Dialog open={open} onClose={close} {...dialog}>
      {children}
      <DialogNotice isActive={open} />
    </Dialog>
  );
}

/**
 * The control that opened a dialog gets the focus back. When it has gone with its record, is hidden, or has
 * nothing left to do, what still stands around it takes the focus, or the keyboard would have to start again from
 * the top of the page.
 */
function useFocusReturn(open: boolean) {
  const origin = useRef<HTMLElement[]>([]);

  // this is the last moment before the dialog takes the focus
  useLayoutEffect(() => {
    if (open) origin.current = elementsAround(document.activeElement);
  }, [open]);

  useEffect(() => {
    if (!open) return;
    return () => {
      const [opener, ...around] = origin.current;
      if (opener?.checkVisibility() && !opener.matches(':disabled')) return;
      around.find((element) => element.checkVisibility() && element.hasAttribute('tabindex'))?.focus();
    };
  }, [open]);
}

/** The element itself first, the page last. */
function elementsAround(element: Element | null): HTMLElement[] {
  return element instanceof HTMLElement ? [element, ...elementsAround(element.parentElement)] : [];
}
