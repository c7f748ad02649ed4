/**
 * Returns a name for the action that a control starts, from texts on the screen: the title and subject of its dialog,
 * or the title of the page and the control's label. Error messages contain it if the user has left that dialog or page.
 *
 * The texts are read from the page, as `useBusyAction` doesn't know them: it is called outside of the dialog, and often
 * from a menu that has disappeared by then.
 */
export function findActionName(control: Element | null): string {
  const dialog = findDialogAround(control);
  const parts = dialog
    ? [
        document.getElementById(dialog.getAttribute('aria-labelledby') ?? ''),
        dialog.querySelector(SUBJECT_SELECTOR),
      ]
    : [document.querySelector('h1'), findActionButton(control)];
  const name = parts.map(getElementLabel).filter(Boolean).join(' – ');
  // without the question mark, as the title may be a question
  return name.replace('?', '');
}

/** Also searches inside the control: in Safari, a click on a button focuses the frame around its dialog. */
const findDialogAround = (control: Element | null) =>
  control?.closest('[role="dialog"]') ?? control?.querySelector(':scope > [role="dialog"]');

const getElementLabel = (part?: Element | null) =>
  part?.ariaLabel || (part as HTMLInputElement | null)?.value || part?.textContent;

/**
 * Finds the subject of a dialog, or the name that is being typed in it. Messages contain it, as several dialogs may
 * have the same title.
 */
const SUBJECT_SELECTOR = '[data-subject], [data-form-field="nome"] :is(input, textarea)';

/**
 * Returns a function for error messages after a wait: it returns the action's name if the user has left its dialog or
 * page by then, otherwise an empty text.
 */
export function createActionNameGetter(control: Element | null): () => string {
  const name = findActionName(control);
  const dialog = findDialogAround(control);
  const { pathname } = window.location;
  return () => ((dialog ? dialog.isConnected : window.location.pathname === pathname) ? '' : name);
}

/**
 * Call this when an action begins. The returned function adds the dialog's subject to the success message if the dialog
 * was closed meanwhile: otherwise the message would seem to be about the next dialog.
 */
export function createSuccessMessageFormatter(): (text: string) => string {
  const dialog = findDialogAround(document.activeElement);
  const subject = getElementLabel(dialog?.querySelector(SUBJECT_SELECTOR));
  return (text) => (subject && !dialog?.isConnected ? `${subject}: ${text}` : text);
}

/** If the control is a field, returns the submit button of its form, as Enter in the field submits it. */
const findActionButton = (control: Element | null) =>
  control?.closest('button, [role="menuitem"]') ?? control?.closest('form')?.querySelector('[type="submit"]');
