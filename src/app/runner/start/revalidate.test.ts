/*
 * Checks that an answer or signature held back for want of a position is saved once the device
 * allows it, and when the worker is told that answers are kept. The tests drive a runner against a
 * simulated device and server, switching the device's state between a failed save and the next
 * attempt. The block in `positions` is what a failed save leaves behind and what
 * `revalidatePosition` needs to go on.
 */
import { expect, test, vi } from 'vitest';
import { form, question, section } from '../../../form/testForm';
import type { RunnerExecution } from '../opened/openedExecution';
import type { RunnerWorld } from '../opened/runnerWorld';
import { hasUnsavedWork } from '../state/runnerFacts';
import { testRunner } from '../testRunner';

/** A planned execution whose form asks where the work began. */
function openPlanned(execution: Partial<RunnerExecution> = {}, world: Partial<RunnerWorld> = {}) {
  const sections = [section('s', [question('who')])];
  // Only the mode inside `formulario` is replaced, so the rest of the snapshot still matches the
  // sections given to the runner.
  const { formulario, ...snapshot } = form(...sections);
  const formulario_snapshot = {
    ...snapshot,
    formulario: { ...formulario, geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO' as const },
  };
  return testRunner(sections, { status: 'PENDENTE', formulario_snapshot, ...execution }, world);
}

test('an answer that was held back for want of a position is saved once it can be had', async () => {
  const { runner, server, device, type } = openPlanned();
  device.state = { isSwitchedOn: true, isPermitted: false };
  device.userAllows = false;
  type('who', 'Ana');
  await runner.saving.save('who');
  expect(server.texts()).toEqual({});
  expect(runner.store.read().positions.block).toMatchObject({ reason: 'PERMISSION_DENIED' });

  device.userAllows = true;
  expect(await runner.revalidatePosition()).toBe(true);
  await vi.waitFor(() => expect(server.texts()).toEqual({ who: 'Ana' }));
});

test('a signature that was held back for want of a position keeps the worker here until it can be had', async () => {
  const { runner, server, device, left } = openPlanned();
  device.state = { isSwitchedOn: true, isPermitted: false };
  device.userAllows = false;
  await runner.signatures.keep(question('who'), new File(['M. Souza'], 'assinatura.png'));
  expect(hasUnsavedWork(runner.store.read())).toBe(true);
  // Must not leave the form, as the signature hasn't reached the server yet.
  await runner.pages.back();
  expect(left).toEqual([]);

  device.userAllows = true;
  expect(await runner.revalidatePosition()).toBe(true);
  // `revalidatePosition` doesn't wait for the saves that it sets going, hence the polling.
  await vi.waitFor(() => expect([...server.signatures.values()]).toEqual(['M. Souza']));
  expect(hasUnsavedWork(runner.store.read())).toBe(false);
});

test('on the phone, answers are called safe only once one is stored', async () => {
  // Hands back the payload as the stored record, so a local save succeeds.
  const filling = { save: async (_: unknown, _id: string, payload: object) => payload };
  const { runner, device, type } = openPlanned(
    { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
    { identity: {}, localFirst: { filling } } as unknown as RunnerWorld,
  );
  runner.gate.bind();
  await device.pass();
  const isCalledSafe = () => runner.store.read().positions.block?.preservesData;

  device.state = { isSwitchedOn: false, isPermitted: true };
  type('who', 'Ana');
  // With the location switched off nothing is stored, so the block must not promise that data is
  // kept.
  await runner.saving.save('who');
  expect(isCalledSafe()).toBe(false);

  device.state = { isSwitchedOn: true, isPermitted: true };
  await runner.saving.save('who');
  await device.pass();
  await device.fail(1);
  expect(isCalledSafe()).toBe(true);
});
