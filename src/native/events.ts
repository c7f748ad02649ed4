/** What the Android shell tells the pages by events on the window, and what each event's `detail` holds. */
import { flag, list, needed, optional, type Read, read, record, text, whole } from '../text/data/door';

/** Whoever needs more than a shell has said goes by what the page itself knows. */
export const connectivity = whole(
  record({
    /** Grows with every change of either flag. */
    revision: optional(needed.number),
    connected: optional(needed.flag),
    foreground: optional(needed.flag),
  }),
);
export type Connectivity = Read<typeof connectivity>;

export const pushMessage = record({
  /** Without it, nobody knows whom the message is for. */
  contextKey: needed.text,
  executionIds: list(needed.text),
  deltaAdded: optional(needed.number),
  count: optional(needed.number),
  accumulatedCount: optional(needed.number),
  minCount: optional(needed.number),
  exact: optional(flag()),
  displayChanged: optional(flag()),
});
export type PushMessage = Read<typeof pushMessage>;

const bare = whole(record({}));

const SHELL_EVENTS = {
  'tovalin-connectivity': connectivity,
  'tovalin-offline-resume': bare,
  'tovalin-background-sync-wakeup': bare,
  'tovalin-push-registered': bare,
  'tovalin-push-message': pushMessage,
  'tovalin-notification-open': whole(record({ route: text() })),
};
export type ShellEvents = { [Name in keyof typeof SHELL_EVENTS]: Read<(typeof SHELL_EVENTS)[Name]> };

/** An event whose detail makes no sense isn't heard. */
export function listenToShell<Name extends keyof ShellEvents>(
  name: Name,
  react: (detail: ShellEvents[Name]) => void,
  signal?: AbortSignal,
): void {
  const follow = (event: Event) => {
    const detail = read(SHELL_EVENTS[name], (event as CustomEvent).detail);
    if (detail) react(detail as ShellEvents[Name]);
  };
  window.addEventListener(name, follow, { signal });
}
