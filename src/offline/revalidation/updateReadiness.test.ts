/*
 * Checks the counting and sending before an app update with fake dependencies. The basic store
 * holds `unsent` items, which `send` sets to 0, and `beside` places a second store next to it
 * whose `send` does nothing. Tests replace members of `deps` to make a step fail.
 */
import { beforeEach, expect, test } from 'vitest';
import { createAppUpdateChecks, type ReadinessDeps, type UnsentWorkStore } from './updateReadiness';

const ana = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia', canOperateExecutions: true };

let unsent: number;
let deps: ReadinessDeps;

beforeEach(() => {
  unsent = 2;
  const answers = {
    count: async () => unsent,
    async send() {
      unsent = 0;
    },
    isActive: () => false,
  };
  deps = {
    identity: () => ana,
    openVault: async () => {},
    connected: () => true,
    checkHealth: async () => {},
    listStores: () => [answers],
    isDownloading: () => false,
    isShellSyncing: async () => false,
  };
});

/** Adds a second store to the one with answers. */
const beside = (store: Partial<UnsentWorkStore>) => {
  // Taken out before `listStores` is replaced, as the new function would otherwise call itself.
  const [answers] = deps.listStores(ana) as [UnsentWorkStore];
  deps.listStores = () => [answers, { ...answers, send: async () => {}, ...store }];
};

test('an app update waits for unsent work, but not for work that the server refuses', async () => {
  beside({ count: async () => 3, countRefused: async () => 3 });
  const { readUpdateReadiness, syncBeforeUpdate } = createAppUpdateChecks(deps);
  // Both stores count 2 + 3 items, of which 3 are refused, so 2 are pending. After sending, 0 + 3
  // - 3 leaves 0, though the second store still holds its items.
  expect(await readUpdateReadiness()).toEqual({ pending: 2, busy: false });
  await syncBeforeUpdate();
  expect(await readUpdateReadiness()).toEqual({ pending: 0, busy: false });
});

test('before an app update, reports an error if the phone’s storage can’t be checked for unsent work', async () => {
  beside({ count: () => Promise.reject(new Error('disk')) });
  await expect(createAppUpdateChecks(deps).readUpdateReadiness()).rejects.toThrow('disk');
  // The second store still fails with "disk", but the vault is opened before anything is counted,
  // so its error is the one reported.
  deps.openVault = () => Promise.reject(new Error('refused'));
  await expect(createAppUpdateChecks(deps).readUpdateReadiness()).rejects.toThrow('refused');
});
