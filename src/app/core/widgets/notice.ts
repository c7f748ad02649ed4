/**
 * Messages about how something ended. They are kept apart from the screens, as some must reach people when the
 * screen that began the work is gone: a change of Portal ends both a report and the screen it came from.
 */
import { isCancel } from 'axios';
import { useSyncExternalStore } from 'react';
import { errorText } from '../../../client/errors';
import type { Feedback } from './FeedbackSnackbar';

let notice: Feedback | null = null;
const listeners = new Set<() => void>();

/** Takes the place of the message before. */
export function showNotice(next: Feedback | null): void {
  notice = next;
  for (const listener of listeners) listener();
}

export function showErrorNotice(text: string): void {
  showNotice({ severity: 'error', text });
}

/** For the `onError` of a mutation. */
export function showFailure(failure: unknown): void {
  // cancelled work belongs to a session that is over: there is nobody to tell
  if (!isCancel(failure)) showErrorNotice(errorText(failure));
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function useNotice(): Feedback | null {
  return useSyncExternalStore(subscribe, () => notice);
}
