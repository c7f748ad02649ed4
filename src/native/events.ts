/** Window events that the Android shell fires, with schemas for their `detail`. */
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

/** If a member is missing, callers use what the browser reports. */
export const connectivity = orDefaults(
  record({
    /** Incremented with every change of either flag. */
    revision: optional(required.number),
    connected: optional(required.flag),
    foreground: optional(required.flag),
  }),
);
export type Connectivity = Infer<typeof connectivity>;

export const pushMessage = record({
  /** Identifies the user for whom the message is. */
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

const noDetail = orDefaults(record({}));

const SHELL_EVENTS = {
  'tovalin-connectivity': connectivity,
  'tovalin-offline-resume': noDetail,
  'tovalin-background-sync-wakeup': noDetail,
  'tovalin-push-registered': noDetail,
  'tovalin-push-message': pushMessage,
  'tovalin-notification-open': orDefaults(record({ route: text() })),
};
export type ShellEvents = { [Name in keyof typeof SHELL_EVENTS]: Infer<(typeof SHELL_EVENTS)[Name]> };

/** Ignores events with an invalid `detail`. */
export function onAndroidShellEvent<Name extends keyof ShellEvents>(
  name: Name,
  listener: (detail: ShellEvents[Name]) => void,
  signal?: AbortSignal,
): void {
  const follow = (event: Event) => {
    const detail = parse(SHELL_EVENTS[name], (event as CustomEvent).detail);
    if (detail) listener(detail as ShellEvents[Name]);
  };
  window.addEventListener(name, follow, { signal });
}
