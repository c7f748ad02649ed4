import { beforeEach, expect, test, vi } from 'vitest';
import { createUpdateReadiness, type ReadinessWorld } from './updateReadiness';

const ana = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia', canOperateExecutions: true };

let unsent: number;
let world: ReadinessWorld;

beforeEach(() => {
  vi.useFakeTimers();
  unsent = 2;
  world = {
    identity: () => ana,
    openVault: async () => {},
    connected: () => true,
    checkHealth: async () => {},
    work: [
      {
        count: async () => unsent,
        async send() {
          unsent = 0;
        },
        isActive: () => false,
      },
    ],
    isDownloading: () => false,
    evidence: { list: async () => [], wake: async () => {} },
    isShellSyncing: async () => false,
    reportPending: vi.fn(async () => {}),
  };
  return () => vi.useRealTimers();
});

test('photos beside the vault count, too; the shell hears of what lies in the vault alone', async () => {
  world.evidence.list = async () => [{ state: 'PAUSADO' }];
  const { readUpdateReadiness, syncBeforeUpdate } = createUpdateReadiness(world);
  expect(await readUpdateReadiness()).toEqual({ pending: 3, busy: false });
  expect(world.reportPending).toHaveBeenLastCalledWith(ana, 2);
  await syncBeforeUpdate();
  expect(await readUpdateReadiness()).toEqual({ pending: 1, busy: false });
});

test('an update doesn’t wait for what the server refuses, of which the shell hears all the same', async () => {
  world.work = world.work.map((store) => ({ ...store, countRefused: async () => 2 }));
  expect(await createUpdateReadiness(world).readUpdateReadiness()).toEqual({ pending: 0, busy: false });
  expect(world.reportPending).toHaveBeenLastCalledWith(ana, 2);
});

test('a store that cannot be read fails the readiness, and tells the shell nothing', async () => {
  world.work = [...world.work, { ...world.work[0], count: () => Promise.reject(new Error('disk')) } as never];
  await expect(createUpdateReadiness(world).readUpdateReadiness()).rejects.toThrow('disk');
  world.openVault = () => Promise.reject(new Error('refused'));
  await expect(createUpdateReadiness(world).readUpdateReadiness()).rejects.toThrow('refused');
  expect(world.reportPending).not.toHaveBeenCalled();
});

test.each([
  ['is sent', ['ENVIANDO', 'ENVIANDO', null], 1_000],
  ['is blocked', ['ENVIANDO', 'BLOQUEADO'], 500],
  ['never ends', ['ENVIANDO'], 120_000],
] as const)('the sync waits for a photo that %s', async (_, states, duration) => {
  let look = 0;
  world.evidence.list = async () => {
    const state = states[Math.min(look, states.length - 1)];
    look += 1;
    return state ? [{ state }] : [];
  };
  let isDone = false;
  void createUpdateReadiness(world)
    .syncBeforeUpdate()
    .then(() => {
      isDone = true;
    });
  await vi.advanceTimersByTimeAsync(duration - 1);
  expect(isDone).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(isDone).toBe(true);
});
