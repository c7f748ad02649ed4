/*
 * Checks the result of a required position capture on a simulated device, whose clock, answers and
 * failures each test controls. A capture starts first and stays pending while the test advances
 * the time or makes requests fail; only then is its result awaited.
 */
import { expect, test } from 'vitest';
import { captureRequiredGeolocation } from './capture';
import { TestDevice } from './testDevice';

const finish = { mode: 'EXIGE_FINALIZACAO', phase: 'FINISH' } as const;

test('captures a coarse position if the phone finds no precise one in time', async () => {
  const device = new TestDevice();
  const capture = captureRequiredGeolocation(finish, device);
  // Passes the 6000 ms timeout of the precise request, so the coarse one is running when the
  // position arrives. This also explains the capture time of 12:00:06.500.
  await device.advanceTime(6500);
  await device.find({ accuracy: undefined });
  expect(await capture).toEqual({
    latitude: -19.9,
    longitude: -43.9,
    precisao_metros: null,
    capturado_em: '2030-05-06T12:00:06.500Z',
    status_localizacao: 'CAPTURADA',
    codigo_erro: null,
  });
  expect(device.requests.map(({ options }) => options)).toEqual([
    { enableHighAccuracy: true, timeout: 6000, maximumAge: 0 },
    { enableHighAccuracy: false, timeout: 6000, maximumAge: 0 },
  ]);
});

test('if a capture fails, says that location is off or not permitted instead of a general error', async () => {
  const device = new TestDevice();
  const switchedOff = captureRequiredGeolocation(finish, device);
  await device.advanceTime();
  device.state = { isSwitchedOn: false, isPermitted: true };
  // Code 2 alone would give `POSITION_UNAVAILABLE`, as in the table below; the device's state
  // turns it into the more helpful `LOCATION_DISABLED`.
  await device.fail(2);
  expect(await switchedOff).toMatchObject({
    status_localizacao: 'INDISPONIVEL',
    codigo_erro: 'LOCATION_DISABLED',
  });

  const browser = new TestDevice();
  browser.page = 'prompt';
  const capture = captureRequiredGeolocation(finish, browser);
  // The permission prompt is still unanswered by now, which is reported as a missing permission
  // and not as a timeout.
  await browser.advanceTime(6500);
  expect(await capture).toMatchObject({
    status_localizacao: 'PERMISSAO_NEGADA',
    codigo_erro: 'PERMISSION_NOT_GRANTED',
  });
});

// The numbers are the browser's geolocation error codes: 1 for denied, 2 for unavailable, 3 for
// timeout. A denial ends the capture without a second attempt. A timeout in either attempt takes
// precedence over a missing signal.
test.each([
  ['the user has denied permission', [1], 'PERMISSION_DENIED'],
  ['the first attempt times out', [3, 2], 'TIMEOUT'],
  ['the second attempt times out', [2, 3], 'TIMEOUT'],
  ['both attempts find no signal', [2, 2], 'POSITION_UNAVAILABLE'],
])('capturing a position fails with the error code $2 if %s', async (_case, codes, expected) => {
  const device = new TestDevice();
  const capture = captureRequiredGeolocation(finish, device);
  await device.advanceTime();
  for (const code of codes) await device.fail(code);
  expect(await capture).toMatchObject({ codigo_erro: expected, tentativa_em: '2030-05-06T12:00:00.000Z' });
});
