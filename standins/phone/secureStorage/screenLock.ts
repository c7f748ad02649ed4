/*
 * Lets an operation continue only if the settings say that the screen is unlocked, and otherwise
 * opens an activity that unlocks it.
 */
import type { OpenActivity } from '../activities';
import { ShellFailure } from '../failure';
import type { SettingsStore } from '../settings';

/** The phone's screen lock. Once unlocked, it stays so until the phone is locked again. */
export class ScreenLock {
  timesAsked = 0;
  refusesNext = false;

  constructor(
    private readonly settings: SettingsStore,
    private readonly openActivity: OpenActivity,
  ) {}

  async ensureUnlocked() {
    const { hasScreenLock, isScreenUnlocked } = this.settings.read();
    if (!hasScreenLock) throw new ShellFailure('DEVICE_AUTHENTICATION_UNAVAILABLE', 'no screen lock is set');
    if (isScreenUnlocked) return;
    // Counted before the activity opens, so refused attempts count as well.
    this.timesAsked += 1;
    await this.openActivity(() => this.unlock());
  }

  private unlock() {
    if (this.refusesNext) {
      // Reset before the error is thrown, so that one refusal affects one attempt only.
      this.refusesNext = false;
      throw new ShellFailure('DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED', 'the screen lock was not passed');
    }
    this.settings.change({ isScreenUnlocked: true });
  }
}
