/*
 * Runs the scheduler against fake steps that write their names into a shared log, so each test
 * compares the order of steps with an expected list. `tell` stands for the phone: it reports a
 * connectivity status, lets the cycle run to its end and returns the log. Tests steer a cycle from
 * inside by replacing `interfere`, and change the user by replacing `vaultSession`. All of this is
 * module state that `beforeEach` sets up again.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import type { VaultSession } from '../vault/authorization/guard';
import { OfflineRevalidationScheduler } from './scheduler';

let log: string[];
let vaultSession: VaultSession | null;
/** Called while the scheduler validates and sends. It may wait, or make the step fail. */
let interfere: (step: 'validate' | 'send') => unknown;
let scheduler: OfflineRevalidationScheduler;
/**
 * Must grow with each report, as the scheduler ignores a status whose revision isn't higher than
 * the last one it accepted.
 */
let revision: number;

function periodOf(key: string): VaultSession {
  const begun = { context: { key } } as VaultSession;
  // Compares objects, not keys, as the scheduler does: assigning another object to `vaultSession`
  // ends this session.
  begun.isCurrent = () => vaultSession === begun;
  return begun;
}

beforeEach(() => {
  log = [];
  revision = 0;
  vaultSession = periodOf('ana');
  interfere = () => undefined;
  scheduler = new OfflineRevalidationScheduler({
    vaultSession: () => vaultSession,
    async validate() {
      log.push('validate');
      await interfere('validate');
    },
    // Logs "refresh" if the scheduler passes false, which it does when the user returns to the app
    // during a validated period.
    download: (_, isNewEpoch) => log.push(isNewEpoch ? 'download' : 'refresh'),
    async send({ context }) {
      log.push(`send for ${context.key}`);
      await interfere('send');
    },
    onSettled: () => log.push('settled'),
    onFailure: (_, state) => log.push(state),
  });
});

/** Reports the state of the phone. Returns what the scheduler has done about it. */
async function tell(connected: boolean, foreground = true) {
  log = [];
  revision += 1;
  if (scheduler.updateConnectivity({ revision, connected, foreground })) scheduler.startRevalidationIfDue();
  // The timer fires only after the queued promise callbacks, so the cycle, and another one that
  // its end may start, are in the log by then.
  await pause();
  return log;
}

const CYCLE = ['validate', 'download', 'send for ana', 'settled'];

test('renews the offline grant at each new connection, but not when the user returns to the app', async () => {
  expect(await tell(true)).toEqual(CYCLE);
  expect(await tell(true, false)).toEqual([]);
  // The connection is still the same, so the period is still validated and only the downloads
  // start again.
  expect(await tell(true)).toEqual(['refresh']);
  expect(await tell(false)).toEqual([]);
  expect(await tell(true)).toEqual(CYCLE);
});

test('renews the offline grant each day, and after a refusal at most every ten minutes', async () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(0);
  /** Sets the clock to that hour. Returns what the scheduler has done. */
  const after = async (hours: number, occur: () => void) => {
    // A new array instead of an emptied one, as the results of several calls are collected before
    // they are compared.
    log = [];
    clock.mockReturnValue(hours * 3_600_000);
    occur();
    await pause();
    return log;
  };
  await tell(true);
  const now = () => scheduler.startRevalidationIfDue();
  // The period begun at hour 0 is too old at hour 25, where a new one begins. At hour 48 that one
  // has lasted 23 hours, so nothing is due.
  expect([await after(23, now), await after(25, now), await after(48, now)]).toEqual([[], CYCLE, []]);

  // requests with the new grant are refused, too
  const refuse = () => scheduler.renewRefusedGrant();
  // Refuses again while the cycle sends. Without the pause between renewals, each cycle would
  // cause the next one without end. Hour 48.1 is 6 minutes after the first refusal and thus too
  // early; hour 49 is late enough.
  interfere = (step) => step === 'send' && refuse();
  expect([await after(48, refuse), await after(48.1, refuse), await after(49, refuse)]).toEqual([
    CYCLE,
    [],
    CYCLE,
  ]);
  clock.mockRestore();
});

test('if the app is hidden while it renews the offline grant, sends unsent work when it is visible again', async () => {
  interfere = () => {
    revision += 1;
    scheduler.updateConnectivity({ revision, connected: true, foreground: false });
  };
  expect(await tell(true)).toEqual(['validate']);
  interfere = () => undefined;
  // There is no second "validate", as the period stayed validated, and no "refresh", as its cycle
  // counts as not started.
  expect(await tell(true)).toEqual(['download', 'send for ana', 'settled']);
});

test.each([
  ['send', 'OFFLINE_SCOPE_LOCKED', 'unlock-required', CYCLE.slice(1)],
  // the grant wasn't renewed, so the whole cycle is repeated
  ['validate', 'OFFLINE_AUTHORIZATION_DENIED', 'revalidation-required', CYCLE],
] as const)(
  'if renewing the offline grant fails at the step "%s" with %s, continues after the vault is opened',
  async (at, code, state, expected) => {
    interfere = (step) => step === at && Promise.reject(new Error(code));
    expect((await tell(true)).at(-1)).toBe(state);
    interfere = () => undefined;
    log = [];
    scheduler.retryRevalidationAfterUnlock();
    await pause();
    expect(log).toEqual(expected);
  },
);

test('if another user signs in while the offline grant is renewed, starts again for that user', async () => {
  // Replaces itself first, so that only the validation for the first user fails. That failure
  // isn't logged, as its period is no longer current when it is caught.
  interfere = () => {
    interfere = () => undefined;
    vaultSession = periodOf('bia');
    throw new Error('OFFLINE_AUTHORIZATION_DENIED');
  };
  expect(await tell(true)).toEqual(['validate', 'validate', 'download', 'send for bia', 'settled']);
  vaultSession = null;
  expect(await tell(false)).toEqual([]);
  expect(await tell(true)).toEqual([]);
});

test('ignores an outdated or incomplete report about the state of the connection', async () => {
  await tell(true);
  const status = { revision: 5, connected: false, foreground: true };
  expect(scheduler.updateConnectivity({ ...status, revision })).toBe(false);
  expect(scheduler.updateConnectivity({ ...status, foreground: undefined })).toBe(false);
  // Had the disconnected status been accepted, this report would begin a new period and log a
  // whole cycle.
  expect(await tell(true)).toEqual([]);
});
