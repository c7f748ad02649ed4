/** What the Android shell tells the pages by events on the window, and what each event's `detail` holds. */
import {
  flag,
  type Infer,
  list,
  optional,
  orDefaults,
  parse,
  record,
  required,
  text,
} from '../text/data/schema';

/** Whoever needs more than a shell has said goes by what the page itself knows. */
export const connectivity = orDefaults(
  record({
    /** Grows with every change of either flag. */
    revision: optional(required.number),
    connected: optional(required.flag),
    foreground: optional(required.flag),
  }),
);
export type Connectivity = Infer<typeof connectivity>;

export const pushMessage = record({
  /** Without it, nobody knows whom the message is for. */
  contextKey: required.text,
  executionIds: list(required.text),
  deltaAdded: optional(required.number),
  count: optional(required.number),
  accumulatedCount: optional(required.number),
  minCount: optional(required.number),
  exact: optional(flag()),
  displayChanged: optional(flag()),
});
export type PushMessage = Infer<typeof pushMessage>;

const bare = orDefaults(record({}));

const SHELL_EVENTS = {
  'tovalin-connectivity': connectivity,
  'tovalin-offline-resume': bare,
  'tovalin-background-sync-wakeup': bare,
  'tovalin-push-registered': bare,
  'tovalin-push-message': pushMessage,
  'tovalin-notification-open': orDefaults(record({ route: text() })),
};
export type ShellEvents = { [Name in keyof typeof SHELL_EVENTS]: Infer<(typeof SHELL_EVENTS)[Name]> };

/** An event whose detail makes no sense isn't heard. */
export function listenToShell<Name extends keyof ShellEvents>(
  name: Name,
  react: (detail: ShellEvents[Name]) => void,
  signal?: AbortSignal,
): void {
  const follow = (event: Event) => {
    const detail = parse(SHELL_EVENTS[name], (event as CustomEvent).detail);
    if (detail) react(detail as ShellEvents[Name]);
  };
  window.addEventListener(name, follow, { signal });
}
