/**
 * Messages about how something ended. They are kept apart from the screens, as some must reach people when the
 * screen that began the work is gone: a change of Portal ends both a report and the screen it came from. Each
 * message takes the place of the one before.
 */
import type { AlertColor } from '@mui/material';
import { isCancel } from 'axios';
import { errorText } from '../../../../client/errors';

export interface Notice {
  severity: AlertColor;
  text: string;
}

type NoticePlace = (notice: Notice | null) => void;

/** The frame around the screens. Without it nobody is signed in, and a message is dropped. */
let place: NoticePlace | null = null;

/** The function that this answers takes the place away. */
export function registerNoticePlace(newPlace: NoticePlace): () => void {
  place = newPlace;
  return () => {
    if (place === newPlace) place = null;
  };
}

export function showSuccessNotice(text: string): void {
  place?.({ severity: 'success', text });
}

export function showErrorNotice(text: string): void {
  place?.({ severity: 'error', text });
}

/** For messages that are no longer true. */
export function hideNotice(): void {
  place?.(null);
}

/** Says why something failed, as in the `onError` of a mutation. */
export function showFailure(failure: unknown): void {
  // cancelled work belongs to a session that is over: there is nobody to tell
  if (!isCancel(failure)) showErrorNotice(errorText(failure));
}
