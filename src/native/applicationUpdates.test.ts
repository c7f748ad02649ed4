/*
 * Runs the update polling against a simulated Android shell and simulated time. The stubs must be
 * in place before the module is imported, as it registers its plugin while loading; this is why
 * the test imports it dynamically.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

const check = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('document', { visibilityState: 'visible' });
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('Capacitor', {
    PluginHeaders: [{ name: 'TovalinUpdate', methods: [{ name: 'check', rtype: 'promise' }] }],
    nativePromise: check,
  });
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('checks for app updates only while online, and marks the last result as outdated if a check fails', async () => {
  const { getAvailableUpdate, startApkUpdatePolling, subscribeUpdateRequirement } = await import(
    './applicationUpdates'
  );
  const reports: [boolean, boolean][] = [];
  subscribeUpdateRequirement((required, fresh) => reports.push([required, fresh]));

  const offer = { versionName: '1.0.191' };
  check.mockResolvedValueOnce({ required: true, offer }).mockRejectedValueOnce(new Error('no response'));
  startApkUpdatePolling();
  // The first check runs at once and succeeds, the second after 30 seconds and fails. At 60
  // seconds the phone is offline, so no third report follows.
  await vi.advanceTimersByTimeAsync(30_000);
  vi.stubGlobal('navigator', { onLine: false });
  await vi.advanceTimersByTimeAsync(30_000);

  expect(reports).toEqual([
    [true, true],
    [true, false],
  ]);
  // The failed check leaves the former offer in place.
  expect(getAvailableUpdate()).toEqual(offer);
});
