/*
 * Runs the requirement check against a simulated device whose fields each test changes, and
 * compares the decision, the reason and the exact message. Together the tests cover settings that
 * block an execution, the two ways of asking for permission, and settings that change while the
 * prompt is open.
 */
import { expect, test } from 'vitest';
import { TestDevice } from '../testDevice';
import { checkGeolocationRequirement } from './requirement';

const start = { mode: 'EXIGE_INICIO_E_FINALIZACAO', phase: 'START' } as const;

// Each row holds the end of the test's name, the device fields to override, the reason and the
// message. There are only two reasons, so an unknown GPS state and an insecure page both count as
// LOCATION_DISABLED and differ only in their message.
test.each<[string, Partial<TestDevice>, string, string]>([
  [
    'is switched off',
    { state: { isSwitchedOn: false, isPermitted: false } },
    'LOCATION_DISABLED',
    'A localização do dispositivo está desativada. Ative o GPS nas configurações do aparelho para iniciar.',
  ],
  [
    'may be switched off',
    { state: { isSwitchedOn: null, isPermitted: true } },
    'LOCATION_DISABLED',
    'Não foi possível verificar se a localização do dispositivo está ativada. Confirme o GPS nas configurações para iniciar.',
  ],
  [
    'was denied by the user',
    { state: { isSwitchedOn: true, isPermitted: false }, userAllows: false },
    'PERMISSION_DENIED',
    'Permissão de localização negada. Autorize o acesso à localização para iniciar.',
  ],
  [
    'is blocked for the page',
    { page: 'denied' },
    'PERMISSION_DENIED',
    'Permissão de localização negada. Autorize o acesso à localização para iniciar.',
  ],
  [
    'requires a secure page',
    { isSecure: false },
    'LOCATION_DISABLED',
    'A geolocalização exige conexão segura (HTTPS) neste navegador.',
  ],
])('refuses to start an execution if the required location %s', async (_case, state, reason, message) => {
  const device = Object.assign(new TestDevice(), state);
  expect(await checkGeolocationRequirement(start, device)).toMatchObject({ allowed: false, reason, message });
  // The same device with the same problem doesn't matter for a correction, which requires no
  // position.
  expect(await checkGeolocationRequirement({ ...start, isCorrection: true }, device)).toEqual({
    allowed: true,
  });
});

test('asks the worker for location permission only if the caller allows the question', async () => {
  const device = new TestDevice();
  device.state = { isSwitchedOn: true, isPermitted: false };
  const silent = await checkGeolocationRequirement({ ...start, requestPermission: false }, device);
  expect(silent).toMatchObject({ reason: 'PERMISSION_DENIED' });
  expect(device.promptCount).toBe(0);
  // The access check reads the state again after the prompt, so this passes only if the device
  // then reports the permission as granted.
  expect(await checkGeolocationRequirement(start, device)).toEqual({ allowed: true });
  expect(device.promptCount).toBe(1);
});

test('an execution can start if the browser can still ask for location permission', async () => {
  const device = new TestDevice();
  // Here the app's permission is fine and only the page's is open. That is no obstacle if
  // prompting is allowed, because the browser asks when the position is requested.
  device.page = 'prompt';
  expect(await checkGeolocationRequirement(start, device)).toEqual({ allowed: true });
  const silent = await checkGeolocationRequirement({ ...start, requestPermission: false }, device);
  expect(silent).toMatchObject({ reason: 'PERMISSION_DENIED' });
});

test('asks the worker to check the GPS if its state is still unknown after permission was granted', async () => {
  const device = new TestDevice();
  device.state = { isSwitchedOn: true, isPermitted: false };
  // Simulates a worker who grants the permission while the GPS state becomes unknown. The second
  // look finds null, and as `onGranted` has already moved the stage to `later`, the message
  // differs from the one in the table above.
  device.ensurePermission = async () => {
    device.state = { isSwitchedOn: null, isPermitted: true };
    return true;
  };
  expect(await checkGeolocationRequirement(start, device)).toMatchObject({
    message:
      'Não foi possível verificar o estado da localização do dispositivo. Confirme que o GPS está ativado para iniciar.',
  });
});
