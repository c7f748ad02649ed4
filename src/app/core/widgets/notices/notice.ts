/**
 * Messages about how something ended. They are kept apart from the screens, as some must reach people when the
 * screen that began the work is gone: a change of Portal ends both a report and the screen it came from. Each
 * message takes the place of the one before, but for its `former` part.
 */
import type { AlertColor } from '@mui/material';
import { isCancel } from 'axios';
import { errorText, isHttpClientError } from '../../../../client/errors';

export interface Notice {
  severity: AlertColor;
  text: string;
  /** People are kept waiting, and may go on: it stays until they do, or until the wait is over. */
  onStopWaiting?: () => void;
  /** The part of it that says what has failed after people had left it. They are told nowhere else. */
  former?: string;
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
/** People may have pasted a whole page into a field for a name: over it, nobody would find the reason. */
const LONGEST_NAME = 120;

function show(notice: Notice | null): void {
  const place = places.at(-1);
  shown = place ? notice : null;
  shownAt = performance.now();
  place?.(notice);
}

/** The function that this returns takes the place away. */
export function registerNoticePlace(place: NoticePlace): () => void {
  const former = unreadFormer();
  show(null);
  places.push(place);
  if (former) show(formerNotice(former));
  return () => {
    places.splice(places.indexOf(place), 1);
    // what a dialog had to complain about is over with it; what it achieved is still to be told, but only once
    if (shown) show(isTold(shown) ? null : shown);
  };
}

/** To those who now open a dialog or close one. */
function isTold({ severity, former }: Notice): boolean {
  const toldAfter = severity === 'error' && !former ? UNSEEN_MS : READING_MS[severity];
  return performance.now() - shownAt > toldAfter;
}

/** Wherever people go on to, and whatever else there is to say, it stays until they have had the time to read it. */
const unreadFormer = () => (shown && !isTold(shown) && shown.former) || '';

const formerNotice = (text: string): Notice => ({ severity: 'error', text, former: text });

/** When a line comes back, what was refused and what went well are heard of in the same moment. */
function tell(notice: Notice): void {
  const former = unreadFormer();
  const text = `${former} ${notice.text}`;
  if (!former) show(notice);
  else show(notice.former ? formerNotice(text) : { severity: 'error', text, former });
}

export function showSuccessNotice(text: string): void {
  tell({ severity: 'success', text });
}

/** For what people should know of, though they have neither achieved nor missed anything. */
export function showInformationNotice(text: string): void {
  tell({ severity: 'info', text });
}

/** For what ended well in the main, but not in all. */
export function showWarningNotice(text: string): void {
  tell({ severity: 'warning', text });
}

/** For people who wait on a page; whoever is in a dialog by now has gone on. The function that this returns ends it. */
export function showWaitNotice(onStopWaiting: () => void): () => void {
  const notice: Notice = { severity: 'info', text: STILL_SILENT, onStopWaiting };
  if (places.length === 1) show(notice);
  return () => {
    if (shown === notice) hideNotice();
  };
}

/** For whoever has good news to tell, which would take the warning's place. */
export const isWarningShown = () => shown?.severity === 'warning';

export function showErrorNotice(text: string): void {
  tell({ severity: 'error', text });
}

/** For messages that are no longer true. */
export function hideNotice(): void {
  const former = unreadFormer();
  if (!former) show(null);
  else if (shown?.text !== former) show(formerNotice(former));
}

/** For whoever has read it. */
export function closeNotice(): void {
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
  const name = action.length > LONGEST_NAME ? `${action.slice(0, LONGEST_NAME)}…` : action;
  if (name) tell(formerNotice(`Não foi possível concluir “${name}”. ${reason}`));
  else showErrorNotice(reason);
}
