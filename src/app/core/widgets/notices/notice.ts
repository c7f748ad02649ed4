/**
 * Messages about how something ended. They are kept apart from the screens, as some must reach people when the
 * screen that began the work is gone: a change of Portal ends both a report and the screen it came from. Each
 * message takes the place of the one before.
 */
import type { AlertColor } from '@mui/material';
import { isCancel } from 'axios';
import { errorText, isHttpClientError } from '../../../../client/errors';

export interface Notice {
  severity: AlertColor;
  text: string;
  /** People are kept waiting, and may go on: it stays until they do, or until the wait is over. */
  onStopWaiting?: () => void;
  /** It names what people have left: wherever they go on to, they are told until they have had the time to read it. */
  isOfFormer?: boolean;
}

type NoticePlace = (notice: Notice | null) => void;

/**
 * The frame around the screens, and the dialogs that stand open over it. The last one shows the message: over a
 * dialog, the frame's would cover its buttons. Without any place nobody is signed in, and a message is dropped.
 */
const places: NoticePlace[] = [];
let shown: Notice | null = null;
let shownAt = 0;

/** What people read who wait. */
export const STILL_SILENT =
  'O servidor ainda não respondeu. O que foi enviado ainda pode chegar: confira depois.';

/** How long a message over a screen stays. */
export const READING_MS: Record<AlertColor, number> = {
  success: 4000,
  info: 4000,
  warning: 6000,
  error: 6000,
};
/** A dialog that is gone sooner after its complaint was already closing: nobody has read it there. */
const UNSEEN_MS = 300;

function show(notice: Notice | null): void {
  const place = places.at(-1);
  shown = place ? notice : null;
  shownAt = performance.now();
  place?.(notice);
}

/** The function that this returns takes the place away. */
export function registerNoticePlace(place: NoticePlace): () => void {
  const following = shown?.isOfFormer && !isTold(shown) ? shown : null;
  hideNotice();
  places.push(place);
  if (following) show(following);
  return () => {
    places.splice(places.indexOf(place), 1);
    // what a dialog had to complain about is over with it; what it achieved is still to be told, but only once
    if (shown) show(isTold(shown) ? null : shown);
  };
}

/** To those who now open a dialog or close one. */
function isTold({ severity, isOfFormer }: Notice): boolean {
  const toldAfter = severity === 'error' && !isOfFormer ? UNSEEN_MS : READING_MS[severity];
  return performance.now() - shownAt > toldAfter;
}

export function showSuccessNotice(text: string): void {
  show({ severity: 'success', text });
}

/** For what people should know of, though they have neither achieved nor missed anything. */
export function showInformationNotice(text: string): void {
  show({ severity: 'info', text });
}

/** For what ended well in the main, but not in all. */
export function showWarningNotice(text: string): void {
  show({ severity: 'warning', text });
}

/** For people who wait on a page; whoever is in a dialog by now has gone on. The function that this returns ends it. */
export function showWaitNotice(onStopWaiting: () => void): () => void {
  const notice: Notice = { severity: 'info', text: STILL_SILENT, onStopWaiting };
  if (places.length === 1) show(notice);
  return () => {
    if (shown === notice) hideNotice();
  };
}

export function showErrorNotice(text: string): void {
  show({ severity: 'error', text });
}

/** For messages that are no longer true. */
export function hideNotice(): void {
  show(null);
}

/**
 * Says why something failed, as in the `onError` of a mutation. `action` names it to people who have gone on to something
 * else by then.
 */
export function showFailure(failure: unknown, action = ''): void {
  // cancelled work belongs to a session that is over: there is nobody to tell
  if (isCancel(failure)) return;
  // the sentence for people says nothing of where the program slipped
  if (!isHttpClientError(failure)) console.error(failure);
  const reason = errorText(failure);
  const text = action ? `Não foi possível concluir “${action}”. ${reason}` : reason;
  show({ severity: 'error', text, isOfFormer: action !== '' });
}
