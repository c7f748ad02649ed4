/*
 * Checks a single position reading against hand-made geolocation services. The expected texts are
 * those for a browser, where the permission step passes without a prompt and the outcome depends
 * on the service alone.
 */
import { expect, it, vi } from 'vitest';
import { captureCurrentPosition, currentPositionIfGranted } from './currentPosition';

const finding = (coords: object) => ({
  getCurrentPosition: (succeed: PositionCallback) => succeed({ coords } as GeolocationPosition),
});
const failing = (code: number) => ({
  getCurrentPosition: (_succeed: PositionCallback, fail?: PositionErrorCallback | null) =>
    fail?.({ code } as GeolocationPositionError),
});

// Code 9 matches no case and gets the default text. NaN arrives through the success callback, so
// only the coordinate check can reject it.
it.each([
  ['no permission', failing(1), /^Permissão de localização negada.*no navegador/],
  ['a timeout', failing(3), /^A captura da localização demorou demais/],
  ['an unknown error', failing(9), /^Não foi possível captar a localização atual/],
  ['invalid coordinates', finding({ latitude: Number.NaN, longitude: 0 }), /^O dispositivo retornou/],
])('shows why the current position can’t be read: %s', async (_reason, service, sentence) => {
  await expect(captureCurrentPosition(service)).rejects.toThrow(sentence);
});

it('reading the position fails after a timeout if neither device nor user responds', async () => {
  vi.useFakeTimers();
  const capture = captureCurrentPosition({ getCurrentPosition: () => {} });
  // The expectation is attached before the clock moves, or the rejection would at first have no
  // handler.
  const refusal = expect(capture).rejects.toThrow(/^A captura da localização demorou demais/);
  // The timer is set only after an awaited permission check, so promises must settle between
  // timers.
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  await refusal;
});

it('reads an optional position only if permission was already granted, and never asks for it', async () => {
  const service = finding({ latitude: 1, longitude: 2, accuracy: -1 });
  expect(await currentPositionIfGranted(service, async () => 'prompt')).toBeNull();
  expect(await currentPositionIfGranted(service, async () => 'granted')).toEqual({
    latitude: 1,
    longitude: 2,
    accuracy: 0,
  });
});
