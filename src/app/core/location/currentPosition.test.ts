import { expect, it, vi } from 'vitest';
import { captureCurrentPosition, currentPositionIfGranted } from './currentPosition';

const finding = (coords: object) => ({
  getCurrentPosition: (succeed: PositionCallback) => succeed({ coords } as GeolocationPosition),
});
const failing = (code: number) => ({
  getCurrentPosition: (_succeed: PositionCallback, fail?: PositionErrorCallback | null) =>
    fail?.({ code } as GeolocationPositionError),
});

it.each([
  ['is refused', failing(1), /^Permissão de localização negada.*no navegador/],
  ['takes too long', failing(3), /^A captura da localização demorou demais/],
  ['fails for a reason of its own', failing(9), /^Não foi possível captar a localização atual/],
  ['is nowhere on earth', finding({ latitude: Number.NaN, longitude: 0 }), /^O dispositivo retornou/],
])('says in a sentence that a position %s', async (_reason, service, sentence) => {
  await expect(captureCurrentPosition(service)).rejects.toThrow(sentence);
});

it('ends also when neither the device nor its user ever responds', async () => {
  vi.useFakeTimers();
  const capture = captureCurrentPosition({ getCurrentPosition: () => {} });
  const refusal = expect(capture).rejects.toThrow(/^A captura da localização demorou demais/);
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  await refusal;
});

it('asks nobody for a permission when a position is merely welcome', async () => {
  const service = finding({ latitude: 1, longitude: 2, accuracy: -1 });
  expect(await currentPositionIfGranted(service, async () => 'prompt')).toBeNull();
  expect(await currentPositionIfGranted(service, async () => 'granted')).toEqual({
    latitude: 1,
    longitude: 2,
    accuracy: 0,
  });
});
