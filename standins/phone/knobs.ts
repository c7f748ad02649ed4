import type { PushMessage } from '../../src/native/events';
import type { ShellCall } from './callLog';

/** Controls the simulated phone, as `window.phone` in tests and in the browser's console. */
export interface PhoneKnobs {
  /** Stays the same when the page is reloaded. */
  flightMode(on: boolean): void;
  toBackground(): void;
  toForeground(): void;
  /** Presses the hardware button. If the pages don't listen to it, goes back in the history. */
  back(): void;
  /** Ends the app at once, whatever it is doing. Close or reload the page afterwards. */
  kill(): void;
  pushMessage(message: PushMessage): void;
  screenLock: {
    /** Whether the phone has a screen lock at all. */
    set(isSet: boolean): void;
    /** Locks the phone: to open the vault, the user must unlock the screen again. */
    engage(): void;
    /** Makes the next attempt to unlock the screen fail. */
    refuseNext(): void;
    /** How often the user had to unlock the screen since the page was loaded. */
    timesAsked(): number;
  };
  /**
   * These settings stay the same when the page is reloaded. `failNext('getLocationRuntimeState')` simulates a phone
   * that can't report them.
   */
  location: {
    switchOn(on: boolean): void;
    /** The user's answer when the app asks for the permission, or the app's setting later. */
    allow(isAllowed: boolean): void;
    /** Without a signal, no position is found. */
    findSignal(hasSignal: boolean): void;
  };
  notifications: {
    /**
     * The user's answer when the app asks for the permission, or the app's setting later. Stays the same when the page
     * is reloaded.
     */
    allow(isAllowed: boolean): void;
  };
  updates: {
    /** Offers a newer version of the app that every phone must install; null withdraws it. */
    release(versionName: string | null): void;
    /** Damages the next download. */
    damageNext(): void;
  };
  /**
   * Makes the shell return results as other versions of it do, see `variantResults.ts`. Stays the same when the page is
   * reloaded.
   */
  respondInOtherWays(on: boolean): void;
  /** Closes the vault, as a phone may do by itself at any time. */
  lockVault(): void;
  /** The next call of this operation does nothing and fails with the code. */
  failNext(operation: string, code?: string): void;
  /** Calls of the pages to the shell since the page was loaded. */
  calls(): ShellCall[];
  /** Names of the photos whose originals the shell still stores. */
  cameraOriginals(): Promise<string[]>;
}

declare global {
  interface Window {
    phone: PhoneKnobs;
  }
}
