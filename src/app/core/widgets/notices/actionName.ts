/**
 * What somebody begins with this control, in the words that they see: the title of its dialog with what is asked about
 * there, or that of the page with the control's own name. By them people know later what has failed, when they have gone on
 * to something else.
 *
 * Only the page knows them: `useBusyAction` is called outside the dialog that its caller draws, and often from a menu
 * that is gone by then.
 */
export function actionName(control: Element | null): string {
  const dialog = dialogOf(control);
  const parts = dialog
    ? [document.getElementById(dialog.getAttribute('aria-labelledby') ?? ''), dialog.querySelector(SUBJECT)]
    : [document.querySelector('h1'), buttonOf(control)];
  const name = parts.map(wordsOf).filter(Boolean).join(' – ');
  // the title may have been a question
  return name.replace('?', '');
}

/** In Safari a pressed button leaves the focus with the frame around its dialog. */
const dialogOf = (control: Element | null) =>
  control?.closest('[role="dialog"]') ?? control?.querySelector(':scope > [role="dialog"]');

const wordsOf = (part?: Element | null) =>
  part?.ariaLabel || (part as HTMLInputElement | null)?.value || part?.textContent;

/**
 * What a dialog is about, hidden where its words leave that out, or the name that is being given there: people may open the
 * next one like it.
 */
const SUBJECT = '[data-subject], [data-form-field="nome"] :is(input, textarea)';

/**
 * For what fails after a wait: empty while people still see where they began it, else its name. The control itself may have
 * been replaced meanwhile.
 */
export function nameOnceLeft(control: Element | null): () => string {
  const name = actionName(control);
  const dialog = dialogOf(control);
  const { pathname } = window.location;
  return () => ((dialog ? dialog.isConnected : window.location.pathname === pathname) ? '' : name);
}

/**
 * For what ends well after a wait; to be called as it begins. Once people have left its dialog, the text says whom or what it
 * is about: in the next dialog like it, they would take it for that one's.
 */
export function namingOnceLeft(): (text: string) => string {
  const dialog = dialogOf(document.activeElement);
  const subject = wordsOf(dialog?.querySelector(SUBJECT));
  return (text) => (subject && !dialog?.isConnected ? `${subject}: ${text}` : text);
}

/** Enter in a field sends its form. */
const buttonOf = (control: Element | null) =>
  control?.closest('button, [role="menuitem"]') ?? control?.closest('form')?.querySelector('[type="submit"]');
