/*
 * Drives the controller without a real phone: a test device supplies the clock, the positions and
 * the errors, and two arrays take what the controller stores and reports. The controller asks for
 * a position only after an asynchronous settings check, so a test lets the device run between
 * `beginIfNeeded` and the first position or error. Storage and connection flags are read at the
 * moment of use, so a test can change them halfway.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import { TestDevice } from '../testDevice';
import { type StartBinding, StartGeolocationController } from './StartGeolocationController';

let device: TestDevice;
let isOffline: boolean;
let isStorageBroken: boolean;
let stored: [string, GeolocationCapture][];
let told: (string | null)[];
let controller: StartGeolocationController;

/**
 * Binding cancels the capture of the previous binding, so a second call within a test also acts as
 * leaving the runner.
 */
function bind(changes: Partial<StartBinding> = {}) {
  controller.bindExecution({
    executionId: 'a',
    mode: 'EXIGE_INICIO_E_FINALIZACAO',
    isCorrection: false,
    startedBeforeSession: false,
    ...changes,
  });
}

beforeEach(() => {
  device = new TestDevice();
  isOffline = false;
  isStorageBroken = false;
  stored = [];
  told = [];
  controller = new StartGeolocationController(
    {
      isOffline: () => isOffline,
      async persistStartGeolocation(executionId, capture) {
        if (isStorageBroken) throw new Error('locked');
        stored.push([executionId, capture]);
        return capture;
      },
      // Also called for a failure that the worker must fix, which isn't stored, so `told` can have
      // an entry while `stored` is empty.
      onCapturedOrUpdated: (_executionId, { codigo_erro }) => told.push(codigo_erro),
    },
    device,
  );
  bind();
});

test('stores the first valid position after the start of an execution, and never replaces it', async () => {
  expect(controller.beginIfNeeded('a')).toBe(true);
  await device.advanceTime(1000);
  // One second after the start, this timestamp lies 4 seconds before it, so the position counts as
  // cached.
  await device.find({}, device.now() - 5000);
  await device.find({ latitude: Number.NaN });
  await device.fail(2);
  expect(stored).toEqual([]);
  await device.find();
  expect(stored).toMatchObject([['a', { latitude: -19.9, capturado_em: '2030-05-06T12:00:01.000Z' }]]);
  expect(controller.beginIfNeeded('a')).toBe(false);
  expect(await controller.settleForFinalization('a')).toBe(stored[0]?.[1]);
});

test('accepts a new position that seems older than the start, as the phone’s clock may be ahead', async () => {
  controller.beginIfNeeded('a');
  const remembered = device.now() - 600_000;
  await device.advanceTime(1000);
  await device.find({}, remembered);
  await device.find({}, remembered);
  expect(stored).toEqual([]);
  // Still 59 seconds older than the start, but about 9 minutes later than the remembered
  // timestamp. As the time has advanced, the position is new and is accepted.
  await device.find({}, device.now() - 60_000);
  expect(stored).toMatchObject([['a', { status_localizacao: 'CAPTURADA' }]]);
});

test('stores “TIMEOUT” instead of a start position if the phone finds no signal for 12 seconds', async () => {
  controller.beginIfNeeded('a');
  await device.advanceTime(11_999);
  await device.fail(2);
  expect(stored).toEqual([]);
  await device.advanceTime(1);
  // The earlier error 2 doesn't decide the code: when the time is up, the capture gets `TIMEOUT`
  // unless a setting is the cause.
  expect(stored).toMatchObject([['a', { codigo_erro: 'TIMEOUT' }]]);
});

test('stores no refusal by the worker if Chromium reports one only because the app is being closed', async () => {
  controller.beginIfNeeded('a');
  await device.advanceTime();
  // the app ends before the phone responds
  device.readLocationState = () => new Promise(() => {});
  // The denial is held back until the settings have been read again. As that never ends here,
  // nothing is stored or told.
  await device.fail(1);
  expect([told, stored]).toEqual([[], []]);
});

test('stores “TIMEOUT”, not “location disabled”, if the phone can’t tell whether location is on', async () => {
  controller.beginIfNeeded('a');
  await device.advanceTime();
  device.state = { isSwitchedOn: null, isPermitted: false };
  await device.fail(2);
  await device.advanceTime(12_000);
  expect(stored).toMatchObject([['a', { codigo_erro: 'TIMEOUT' }]]);
});

test('tells the worker that location is off, and allows a new attempt only shortly after the start', async () => {
  isOffline = true;
  device.state = { isSwitchedOn: false, isPermitted: true };
  controller.beginIfNeeded('a');
  await device.advanceTime(10_000);
  expect([told, stored]).toEqual([['LOCATION_DISABLED'], []]);

  // With saved work, a retry keeps the time of the first attempt. Without it, the retry would
  // count as a new start with a full window.
  controller.markWorkPersisted('a');
  device.state = { isSwitchedOn: true, isPermitted: true };
  expect(controller.retryStartIfEligible('a')).toBe(true);
  await device.advanceTime();
  // The window is 25 seconds offline, and 10 have passed since the first attempt, so 15 remain.
  expect(device.requests.at(-1)?.options?.timeout).toBe(15_000);
  await device.fail(1);
  await device.advanceTime(15_000);
  expect(controller.canRetryStartAcquisition('a')).toBe(false);
  expect(await controller.settleForFinalization('a')).toMatchObject({ codigo_erro: 'PERMISSION_DENIED' });
});

test('if the phone can’t store the start position, retries when the worker saves the next answer', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  isStorageBroken = true;
  controller.beginIfNeeded('a');
  await device.advanceTime();
  await device.find();
  await device.advanceTime(60_000);
  // while the position waits to be stored, no new capture starts
  expect([controller.isAcquiring('a'), controller.beginIfNeeded('a')]).toEqual([true, false]);
  controller.markWorkPersisted('a');
  // Lets the failed write end first. Calls during a write share its promise, so the next one would
  // otherwise fail along with it instead of trying again.
  await device.advanceTime();
  isStorageBroken = false;
  controller.markWorkPersisted('a');
  await device.advanceTime();
  expect(stored).toMatchObject([['a', { capturado_em: '2030-05-06T12:00:00.000Z' }]]);
});

test('stores “TIMEOUT” if the worker leaves the execution before a start position is found', async () => {
  controller.beginIfNeeded('a');
  await device.advanceTime();
  controller.markWorkPersisted('a');
  controller.cancel('a');
  // Opens the same execution before the write has ended. The report goes by the execution's id, so
  // it still arrives, once.
  bind({ startedBeforeSession: true });
  await device.find();
  expect(stored).toMatchObject([['a', { codigo_erro: 'TIMEOUT' }]]);
  expect(told).toEqual(['TIMEOUT']);
});

test('refuses to finish an execution while its start position can’t be stored', async () => {
  isStorageBroken = true;
  controller.beginIfNeeded('a');
  await device.advanceTime();
  await device.fail(2);
  await expect(controller.settleForFinalization('a')).rejects.toThrow('locked');
  isStorageBroken = false;
  // The first call ended the capture but kept its failure, so this call stores that one instead of
  // a new timeout.
  expect(await controller.settleForFinalization('a')).toMatchObject({ codigo_erro: 'POSITION_UNAVAILABLE' });
  expect(stored).toHaveLength(1);
});

test.each<[string, Partial<StartBinding>, object | null]>([
  ['that was started earlier', { startedBeforeSession: true }, { codigo_erro: 'START_WINDOW_INTERRUPTED' }],
  ['that was started without a capture', {}, { codigo_erro: 'HISTORICAL_START_GEOLOCATION_MISSING' }],
  ['that is being corrected', { isCorrection: true, startedBeforeSession: true }, null],
])('doesn’t capture a missing start position later for an execution %s', async (_case, changes, expected) => {
  bind(changes);
  // The case without a capture is left out, as `beginIfNeeded` would be allowed to start one
  // there.
  if (changes.startedBeforeSession) expect(controller.beginIfNeeded('a')).toBe(false);
  const settled = await controller.settleForFinalization('a');
  if (expected) expect(settled).toMatchObject(expected);
  else expect(settled).toBeNull();
  expect(device.requests).toEqual([]);
});

test('ignores a start position that arrives after the worker has opened another execution', async () => {
  controller.beginIfNeeded('a');
  await device.advanceTime();
  const late = device.requests[0]?.succeed;
  bind({ executionId: 'b' });
  // The timestamp is recent enough, but binding the other execution has already cancelled this
  // capture.
  late?.({ coords: { latitude: 1, longitude: 2 }, timestamp: device.now() } as GeolocationPosition);
  await device.advanceTime(60_000);
  expect([stored, told]).toEqual([[], []]);
});
