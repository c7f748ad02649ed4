/*
 * Runs the real store and media bridge against a simulated phone, with a stubbed Capacitor bridge
 * that records each call in `called` before passing it on. The tests share one phone and one
 * module instance, so they depend on their order: the first unlocks the vault, and the second runs
 * its transaction without unlocking.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { beforeAll, expect, test, vi } from 'vitest';
import { MemoryPhone } from '../../../standins/phone/memory/memoryPhone';
import { loadServerCatalogue, setServerAccessBlocked } from '../../boot/selectedServer';
import { fakeShell } from '../../boot/testShell';

const PHOTO = 'tovalin-camera-6f9619ff-8b86-4d11-b42d-00c04fc964ff.jpg';
const ana = { usuarioId: 'ana', empresaId: 'sabia' };
const phone = new MemoryPhone();
const called = vi.fn();
/**
 * Only the types are imported here; the modules themselves load in `beforeAll`, once the globals
 * they need are in place.
 */
let nativeOfflineStore: typeof import('./nativeOfflineStore').nativeOfflineStore;
let media: typeof import('./nativeMediaBridge');

/** Sets up the native bridge as the Android shell does before the pages load. */
beforeAll(async () => {
  const operations: Record<string, (call: never) => Promise<unknown>> = {
    unlock: (call) => phone.unlock(call),
    beginTransaction: (call) => phone.beginTransaction(call),
    commitTransaction: (call) => phone.commitTransaction(call),
    releaseCameraCapture: async () => {},
    discardSessionCameraCapture: async () => ({ deleted: true }),
  };
  const methods = Object.keys(operations).map((name) => ({ name, rtype: 'promise' }));
  // Capacitor takes the platform for Android when this global exists.
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('Capacitor', {
    PluginHeaders: [{ name: 'TovalinOffline', methods }],
    nativePromise: (_: string, operation: string, call: never) => {
      called(operation, call);
      return operations[operation]?.(call);
    },
  });
  vi.stubGlobal('window', globalThis);
  await loadServerCatalogue(fakeShell());
  ({ nativeOfflineStore } = await import('./nativeOfflineStore'));
  media = await import('./nativeMediaBridge');
  phone.grants.add('ana@sabia');
});

test('passes the selected server’s id to the Android shell, and doesn’t call it during a server switch', async () => {
  await nativeOfflineStore.unlockPreviouslyAuthorized(ana);
  expect(called).toHaveBeenLastCalledWith('unlock', { ...ana, serverId: 'tovalin-prod' });
  setServerAccessBlocked(true);
  await expect(nativeOfflineStore.transaction(ana, async () => {})).rejects.toThrow('em alteração');
  setServerAccessBlocked(false);
  // The one call is the unlock, so the blocked transaction never reached the shell.
  expect(called).toHaveBeenCalledOnce();
});

test('deletes the camera’s original of a photo only after the running transaction has ended', async () => {
  const capture = { ...ana, captureName: PHOTO, mediaId: 'm1', referenceKey: 'key' };
  let release: Promise<void> | undefined;
  await nativeOfflineStore.transaction(ana, async () => {
    // Not awaited inside the transaction: the release waits for the transaction to end, so both
    // would wait forever.
    release = media.nativeMediaBridge.releaseCameraCapture(capture);
    // Gives a release that doesn't wait the time to reach the shell before the commit, which would
    // reverse the order expected below.
    await pause();
  });
  await release;
  expect(called.mock.calls.map(([operation]) => operation).slice(-2)).toEqual([
    'commitTransaction',
    'releaseCameraCapture',
  ]);
});

// The stubbed shell always answers `deleted: true`, so each false comes from the name check: it is
// case-sensitive and allows nothing before the name, such as `../`.
test.each([
  [PHOTO, true],
  [PHOTO.toUpperCase(), false],
  [`../${PHOTO}`, false],
  ['foto.jpg', false],
])('deletes the file %s if its name comes from the app’s camera: %s', async (name, isDeleted) => {
  expect(await media.discardSessionCameraCaptureIfOwned(name)).toBe(isDeleted);
});
