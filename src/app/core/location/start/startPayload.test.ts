/*
 * Checks what is sent with the start of an execution, with a test device in place of the phone.
 * Where a capture is expected, the promise isn't awaited at once, as it settles only after the
 * test has moved the device on.
 */
import { expect, test } from 'vitest';
import { executionRecord } from '../../../../form/records/executionRecords';
import { parse } from '../../../../text/data/schema';
import { TestDevice } from '../testDevice';
import { buildStartGeolocationPayload } from './startPayload';

const demanding = { geolocalizacao_modo_efetivo: 'EXIGE_INICIO_E_FINALIZACAO' } as const;

test('captures no start position if the execution’s own copy of the form requires none', async () => {
  const device = new TestDevice();
  device.state = { isSwitchedOn: false, isPermitted: false };
  const frozen = { formulario: { geolocalizacao_modo: 'EXIGE_FINALIZACAO' } };
  // Location is off here, so a capture would be refused. If parsing gave no record, `demanding`
  // would take over and the test would fail too.
  const execution = parse(executionRecord, { id: 'e', ...demanding, formulario_snapshot: frozen });
  expect(await buildStartGeolocationPayload(execution ?? demanding, undefined, device)).toEqual({});
  expect(device.promptCount).toBe(0);
});

test('sends the position with the start of an execution, or “TIMEOUT” if none was found', async () => {
  const device = new TestDevice();
  const progress: string[] = [];
  const found = buildStartGeolocationPayload(demanding, (text) => progress.push(text), device);
  await device.advanceTime();
  await device.find();
  expect(await found).toEqual({
    latitude: -19.9,
    longitude: -43.9,
    precisao_metros: 8,
    capturado_em: '2030-05-06T12:00:00.000Z',
    status_localizacao: 'CAPTURADA',
  });
  expect(progress).toEqual(['Obtendo localização...', 'Preparando...']);

  const timedOut = buildStartGeolocationPayload(demanding, undefined, device);
  await device.advanceTime(6500);
  await device.advanceTime(6500);
  // The two steps add up to 13 seconds after 12:00:00, so `tentativa_em` is the time when the
  // capture failed, not when it began.
  expect(await timedOut).toEqual({
    tentativa_em: '2030-05-06T12:00:13.000Z',
    status_localizacao: 'TIMEOUT',
    codigo_erro: 'TIMEOUT',
  });
});

test('doesn’t start the execution if the worker denies location permission during the capture', async () => {
  const device = new TestDevice();
  const start = buildStartGeolocationPayload(demanding, undefined, device);
  // Handles the rejection early: it comes before `expect` looks at the promise, and would be
  // reported as unhandled.
  start.catch(() => {});
  await device.advanceTime();
  await device.fail(1);
  await expect(start).rejects.toMatchObject({
    name: 'GeolocationRequirementError',
    phase: 'START',
    reason: 'PERMISSION_DENIED',
    message: 'Permissão de localização negada. Autorize o acesso à localização para iniciar.',
  });
});
