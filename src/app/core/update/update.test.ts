/*
 * Checks when a required update holds back new executions, and how far an update gets with unsent
 * data. The gate keeps its requirement in module variables, so the tests that use it set their own
 * requirement first. The last test runs the real procedure with the real reducer, so that the
 * failure text belongs to the stage that was actually reached.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  assertCanStartNewTask,
  isUpdateBlocking,
  setUpdateRequirement,
  subscribeUpdateBlocked,
} from './updateGate';
import { runAppUpdate, type UpdateStage } from './updateProcedure';
import { appUpdateReducer, INITIAL_UPDATE_STATE } from './updateState';

/**
 * A fixed time passed in as `now`, so the cases with seconds need no fake clock.
 */
const T = 1_000_000;

// `assertCanStartNewTask` passes no arguments on, so the gate falls back to `navigator.onLine`.
beforeEach(() => {
  vi.stubGlobal('navigator', { onLine: true });
});

// The limit itself no longer blocks: at T + 45,000, `now < blockedUntil` compares two equal
// numbers. A check that isn't fresh sets the limit to 0, so it never blocks.
test.each([
  ['44 seconds after the last check', true, 44_000, true, true],
  ['45 seconds after the last check', true, 45_000, true, false],
  ['without a connection', true, 10_000, false, false],
  ['after a failed check', false, 0, true, false],
])(
  'a required update of the app blocks new executions %s (expected: $4)',
  (_, fresh, later, online, isHeldBack) => {
    setUpdateRequirement(true, fresh, T);
    expect(isUpdateBlocking(T + later, online)).toBe(isHeldBack);
  },
);

test('tells the user to update the app if a required update blocks a new execution', () => {
  const onBlocked = vi.fn();
  subscribeUpdateBlocked(onBlocked);
  setUpdateRequirement(true, true);
  expect(assertCanStartNewTask).toThrow('é necessário atualizar o aplicativo Tovalin');
  expect(onBlocked).toHaveBeenCalledOnce();
  setUpdateRequirement(false, true);
  assertCanStartNewTask();
});

// Each reading answers one `read`; once they are used up, the phone is idle with nothing pending.
// The 200 busy ones outlast the 120 polls and the final read. In the last case, the first reading
// passes `checking`, which looks only at `busy`, the second ends the first sync, and the third
// stops the run before `installing`.
test.each<[string, { pending: number; busy: boolean }[], UpdateStage[]]>([
  ['everything was sent', [], ['checking', 'syncing', 'downloading', 'syncing', 'installing']],
  [
    'a write ends after a moment',
    [{ pending: 0, busy: true }],
    ['checking', 'syncing', 'downloading', 'syncing', 'installing'],
  ],
  ['a write never ends', Array.from({ length: 200 }, () => ({ pending: 0, busy: true })), ['checking']],
  [
    'some work can’t be sent',
    [
      { pending: 1, busy: false },
      { pending: 1, busy: false },
    ],
    ['checking', 'syncing'],
  ],
  [
    'the user enters more during the download',
    [
      { pending: 1, busy: false },
      { pending: 0, busy: false },
      { pending: 1, busy: false },
    ],
    ['checking', 'syncing', 'downloading', 'syncing'],
  ],
])('installs an update only if no unsent work is left: %s', async (_, readings, expected) => {
  let state = appUpdateReducer(INITIAL_UPDATE_STATE, { type: 'runStarted' });
  const stages: UpdateStage[] = [];
  const step = async () => {};
  vi.useFakeTimers();
  const update = runAppUpdate({
    stage(stage) {
      stages.push(stage);
      state = appUpdateReducer(state, { type: 'stageReached', stage });
    },
    read: async () => readings.shift() ?? { pending: 0, busy: false },
    sync: step,
    download: step,
    install: step,
  }).catch(() => {
    state = appUpdateReducer(state, { type: 'runFailed' });
    expect(state.outcome?.text).toMatch('enquanto existirem dados pendentes');
  });
  // Runs through the half-second waits between polls at once; a write that never ends would
  // otherwise take a minute.
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  await update;
  expect(stages).toEqual(expected);
});
