/*
 * Runs an execution against a simulated server and device to check what happens to answers,
 * signatures and the finish when a required position can't be had. Each test blocks a save or the
 * finish, then changes the device or closes the dialog and looks at what goes on. The block in
 * `positions` links the steps: a failed save sets it, and a successful recheck clears it and
 * retries what was blocked.
 */
import { expect, test, vi } from 'vitest';
import { question, section } from '../../../form/testForm';
import type { RunnerExecution } from '../opened/openedExecution';
import type { RunnerDeps } from '../opened/runnerDeps';
import { hasUnsavedWork } from '../state/runnerFacts';
import { testRunner } from '../testRunner';

/** Opens a planned execution whose form requires a start position. */
function openPlanned(execution: Partial<RunnerExecution> = {}, deps: Partial<RunnerDeps> = {}) {
  const sections = [section('s', [question('who')])];
  const geolocalizacao_modo_efetivo = 'EXIGE_INICIO_E_FINALIZACAO';
  return testRunner(sections, { status: 'PENDENTE', geolocalizacao_modo_efetivo, ...execution }, deps);
}

test('holds back an answer until the worker has granted the required location permission', async () => {
  const { runner, server, device, type } = openPlanned();
  device.state = { isSwitchedOn: true, isPermitted: false };
  device.userAllows = false;
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  expect(server.texts()).toEqual({});
  expect(runner.store.getState().positions.block).toMatchObject({ reason: 'PERMISSION_DENIED' });

  device.userAllows = true;
  expect(await runner.revalidatePosition({ requestPermission: true })).toBe(true);
  // The recheck returns before the blocked saves have finished, so the server has to be polled.
  await vi.waitFor(() => expect(server.texts()).toEqual({ who: 'Ana' }));
});

test('requests the location permission only once, and continues if it is granted in the settings', async () => {
  const { runner, server, device, type } = openPlanned();
  device.state = { isSwitchedOn: true, isPermitted: false };
  device.userAllows = false;
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  // A second refused save must not prompt again, and neither must the recheck with
  // `requestPermission` false: the count stays at 1 after all three attempts.
  await runner.saving.saveAnswer('who');
  expect(await runner.revalidatePosition({ requestPermission: false })).toBe(false);
  expect(device.promptCount).toBe(1);

  runner.store.dispatch({ type: 'positionDialogClosed' });
  await runner.resumeAfterReturn();
  // Coming back without the permission leaves the dialog closed. The answer is saved on the next
  // return, after the grant.
  expect(runner.store.getState().positions.block).toBeNull();
  device.state = { isSwitchedOn: true, isPermitted: true };
  await runner.resumeAfterReturn();
  await vi.waitFor(() => expect(server.texts()).toEqual({ who: 'Ana' }));
});

test('doesn’t finish the execution if the worker closes the location dialog during the check', async () => {
  const { runner, server, device } = openPlanned({ status: 'EM_ANDAMENTO' });
  runner.store.dispatch({
    type: 'positionMissing',
    block: { phase: 'FINISH', reason: 'LOCATION_DISABLED' },
    resumes: 'FINISH',
  });
  // Not awaited, so that the dialog closes while the check is still running. The recheck has read
  // its block before that and must look at the store again afterwards, or it would finish the
  // execution.
  const look = runner.revalidatePosition({ requestPermission: true });
  runner.store.dispatch({ type: 'positionDialogClosed' });
  expect(await look).toBe(false);
  await device.advanceTime();
  expect(server.isFinished).toBe(false);
});

test('keeps the form open while a signature can’t be saved for lack of location permission', async () => {
  const { runner, server, device, left } = openPlanned();
  device.state = { isSwitchedOn: true, isPermitted: false };
  device.userAllows = false;
  await runner.signatures.saveSignature(question('who'), new File(['M. Souza'], 'assinatura.png'));
  expect(hasUnsavedWork(runner.store.getState())).toBe(true);
  // An unsaved signature counts as unsaved work, so going back must leave `left` empty.
  await runner.pages.returnToPreviousScreen();
  expect(left).toEqual([]);

  device.userAllows = true;
  expect(await runner.revalidatePosition({ requestPermission: true })).toBe(true);
  await vi.waitFor(() => expect([...server.signatures.values()]).toEqual(['M. Souza']));
  expect(hasUnsavedWork(runner.store.getState())).toBe(false);
});

test('the dialog about a missing position says that answers are safe only if one was stored', async () => {
  const filling = { save: async (_: unknown, _id: string, payload: object) => payload };
  const { runner, device, type } = openPlanned(
    { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
    { identity: {}, localFirst: { filling } } as unknown as RunnerDeps,
  );
  runner.gate.beginStartPositionCheck();
  await device.advanceTime();
  // Undefined while nothing is blocked, so `toBe(false)` below also proves that a block exists.
  const isCalledSafe = () => runner.store.getState().positions.block?.preservesData;

  device.state = { isSwitchedOn: false, isPermitted: true };
  type('who', 'Ana');
  await runner.saving.saveAnswer('who');
  expect(isCalledSafe()).toBe(false);

  device.state = { isSwitchedOn: true, isPermitted: true };
  await runner.saving.saveAnswer('who');
  await device.advanceTime();
  // By now an answer has been stored, so the block caused by this failure may say that the data is
  // kept.
  await device.fail(1);
  expect(isCalledSafe()).toBe(true);
});
