import type { PushMessage } from '../../src/native/events';

/** What a test, or a developer in the browser's console, does to the phone around the pages. */
export interface PhoneKnobs {
  /** Stays as it is over a reload. */
  flightMode(on: boolean): void;
  toBackground(): void;
  toForeground(): void;
  /** The hardware button; without a listener of the pages it goes back in the history. */
  back(): void;
  /** Ends the app at once, in the middle of whatever it does; the page must then be closed or reloaded. */
  kill(): void;
  pushMessage(message: PushMessage): void;
  screenLock: {
    /** Whether the phone has a screen lock at all. */
    set(isSet: boolean): void;
    /** The phone is locked: the next unlock of the vault asks the user again. */
    engage(): void;
    /** The user does not pass the next time. */
    refuseNext(): void;
    /** How often the user was asked since the page was loaded. */
    timesAsked(): number;
  };
  /** The names of the photos whose originals the shell still keeps. */
  cameraOriginals(): Promise<string[]>;
}

declare global {
  interface Window {
    phone: PhoneKnobs;
  }
}
