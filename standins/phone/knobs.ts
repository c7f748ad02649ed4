import type { PushMessage } from '../../src/native/events';
import type { ShellCall } from './callRecord';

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
  /** Each stays as it is over a reload. Whether the phone can tell is up to `failNext('getLocationRuntimeState')`. */
  location: {
    switchOn(on: boolean): void;
    /** What the user says when the app asks, or has set in its settings. */
    allow(isAllowed: boolean): void;
    /** Without a signal no position is ever found. */
    findSignal(hasSignal: boolean): void;
  };
  notifications: {
    /** What the user says when the app asks, or has set in its settings since. Stays as it is over a reload. */
    allow(isAllowed: boolean): void;
  };
  updates: {
    /** A newer version of the app comes out, which every phone must have; null takes it back. */
    release(versionName: string | null): void;
    /** The next download arrives with an error in it. */
    damageNext(): void;
  };
  /** The shell is of another make, which responds as `otherWays.ts` says. Stays as it is over a reload. */
  respondInOtherWays(on: boolean): void;
  /** The vault is closed by the phone itself, in the middle of whatever the pages do. */
  lockVault(): void;
  /** The next call of this operation does nothing and fails with the code. */
  failNext(operation: string, code?: string): void;
  /** What the pages have called since they were loaded. */
  calls(): ShellCall[];
  /** The names of the photos whose originals the shell still keeps. */
  cameraOriginals(): Promise<string[]>;
}

declare global {
  interface Window {
    phone: PhoneKnobs;
  }
}
