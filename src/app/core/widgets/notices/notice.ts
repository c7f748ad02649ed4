/**
 * Messages about the result of an action. They are stored outside of the screens, as some must appear after their
 * screen has closed, such as when a change of Portal ends a report. Each message replaces the last one, except for its
 * `former` part.
 */
import type { AlertColor } from '@mui/material';
import { isCancel } from 'axios';
import { errorText, isHttpClientError } from '../../../../client/errors';

export interface Notice {
  severity: AlertColor;
  text: string;
  /** Called if the user no longer wants to wait. Only for messages that stay during a wait. */
  onStopWaiting?: () => void;
  /**
   * The part of the text about an earlier action, which failed after the user had left its screen or dialog. The next
   * message keeps this part, as nothing else reports the failure.
   */
  former?: string;
}

type NoticeArea = (notice: Notice | null) => void;

/**
 * Areas that can show messages: the frame around the screens, and each open dialog. Only the last one shows the
 * message, as one in the frame would cover the dialog's buttons. Without any area, no user is signed in, and messages
 * are dropped.
 */
const noticeAreas: NoticeArea[] = [];
let shown: Notice | null = null;
let shownAt = 0;

/** Message after a long wait for the server. */
export const SERVER_STALLED_TEXT =
  'O servidor ainda não respondeu. O que foi enviado ainda pode chegar: confira depois.';

/** Milliseconds that a message above a screen stays. */
export const NOTICE_DURATION_MS: Record<AlertColor, number> = {
  success: 4000,
  info: 4000,
  warning: 6000,
  error: 6000,
};
/**
 * If a dialog closes within these milliseconds after an error, it was already closing, and the user hasn't read the
 * error.
 */
const UNSEEN_MS = 300;
/** Limits the name of an action, as users may paste long texts into a name field: the error must stay visible. */
const MAX_NAME_LENGTH = 120;

function replaceNotice(notice: Notice | null): void {
  const area = noticeAreas.at(-1);
  shown = area ? notice : null;
  shownAt = performance.now();
  area?.(notice);
}

/** Adds an area, which shows all messages from then on. Returns a function that removes it. */
export function registerNoticeArea(area: NoticeArea): () => void {
  const former = getUnreadEarlierFailureText();
  replaceNotice(null);
  noticeAreas.push(area);
  if (former) replaceNotice(createEarlierFailureNotice(former));
  return () => {
    noticeAreas.splice(noticeAreas.indexOf(area), 1);
    // when a dialog closes, its errors are obsolete; a success is shown again on the page, unless the user has read it
    if (shown) replaceNotice(wasNoticeRead(shown) ? null : shown);
  };
}

/** Whether a message was shown for long enough to read it. */
function wasNoticeRead({ severity, former }: Notice): boolean {
  const toldAfter = severity === 'error' && !former ? UNSEEN_MS : NOTICE_DURATION_MS[severity];
  return performance.now() - shownAt > toldAfter;
}

/** Returns the text about an earlier failure, until the user has had the time to read it. */
const getUnreadEarlierFailureText = () => (shown && !wasNoticeRead(shown) && shown.former) || '';

const createEarlierFailureNotice = (text: string): Notice => ({ severity: 'error', text, former: text });

/**
 * Shows a message. An unread text about an earlier failure stays in front of it, as several results may arrive at once
 * when the connection returns.
 */
function showNotice(notice: Notice): void {
  const former = getUnreadEarlierFailureText();
  const text = `${former} ${notice.text}`;
  if (!former) replaceNotice(notice);
  else replaceNotice(notice.former ? createEarlierFailureNotice(text) : { severity: 'error', text, former });
}

export function showSuccessNotice(text: string): void {
  showNotice({ severity: 'success', text });
}

/** For facts that are neither a success nor a failure. */
export function showInformationNotice(text: string): void {
  showNotice({ severity: 'info', text });
}

/** For actions that succeeded, but not completely. */
export function showWarningNotice(text: string): void {
  showNotice({ severity: 'warning', text });
}

/**
 * Tells a user who waits on a page that the server hasn't responded. If a dialog is open, the user is already doing
 * something else, and gets no message. Returns a function that hides the message.
 */
export function showServerWaitNotice(onStopWaiting: () => void): () => void {
  const notice: Notice = { severity: 'info', text: SERVER_STALLED_TEXT, onStopWaiting };
  if (noticeAreas.length === 1) replaceNotice(notice);
  return () => {
    if (shown === notice) hideOutdatedNotice();
  };
}

/** Check this before a success message, which would replace the warning. */
export const isWarningShown = () => shown?.severity === 'warning';

export function showErrorNotice(text: string): void {
  showNotice({ severity: 'error', text });
}

/** Hides a message that is no longer true. */
export function hideOutdatedNotice(): void {
  const former = getUnreadEarlierFailureText();
  if (!former) replaceNotice(null);
  else if (shown?.text !== former) replaceNotice(createEarlierFailureNotice(former));
}

/** Hides a message that the user has read. */
export function closeNotice(): void {
  replaceNotice(null);
}

/** Shows why something has failed, as in the `onError` of a mutation. `action` names it for users who have moved on. */
export function showFailure(failure: unknown, action = ''): void {
  // cancelled work needs no message: its session has ended, and another user may be signed in
  if (isCancel(failure)) return;
  // the user's message doesn't say where in the program the error occurred
  if (!isHttpClientError(failure)) console.error(failure);
  const reason = errorText(failure);
  const name = action.length > MAX_NAME_LENGTH ? `${action.slice(0, MAX_NAME_LENGTH)}…` : action;
  if (name) showNotice(createEarlierFailureNotice(`Não foi possível concluir “${name}”. ${reason}`));
  else showErrorNotice(reason);
}
