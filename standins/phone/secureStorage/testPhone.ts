/** For tests: the phone's secure storage without a browser, and the server that signs its grants. */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import type { NativeScope } from '../../../src/native/tovalinOffline';
import { deviceIdOf, encodeJson, type GrantScope, OfflineGrantSigner } from '../../backend/offlineGrants';
import { loadSettings } from '../settings';
import { createAuthorization } from './authorization';
import { createCamera } from './camera';
import { DeviceStorage } from './deviceStorage';
import { DeviceKeys } from './encryption';
import { createMediaOperations } from './media';
import { ScreenLock } from './screenLock';
import { createVault } from './vault';

const API_URL = 'https://api.tovalin.example';
/**
 * Its authority is part of the server entry below, so a grant from any other signer doesn't match
 * the server that the phone knows.
 */
const signer = new OfflineGrantSigner(API_URL);
const server = {
  id: 'tovalin-prod',
  name: 'Produção',
  webUrl: API_URL,
  apiUrl: API_URL,
  offlineAuthority: signer.authority,
};

export const ana: NativeScope = { serverId: server.id, usuarioId: 'ana', empresaId: 'sabia' };

/** Returns a function that starts the phone. Stored data survives each restart. */
export function createTestPhone() {
  // The disk and the settings are created outside `start`, so each restart finds them again, while
  // every call of `createTestPhone` gives a phone with empty storage.
  const disk = new IDBFactory();
  const settingsTexts = new Map<string, string>();

  return function start() {
    // The import of `fake-indexeddb/auto` sets one global database factory for all. It is replaced
    // before the storage is created, so that this phone uses its own disk.
    globalThis.indexedDB = disk;
    // Nothing keeps the controller, so this signal is never aborted.
    const storage = new DeviceStorage(new AbortController().signal);
    // Starts with no keys in memory, so after a restart they must come from the disk.
    const keys = new DeviceKeys(storage);
    const settings = loadSettings({
      getItem: (key) => settingsTexts.get(key) ?? null,
      setItem: (key, text) => settingsTexts.set(key, text),
    });
    // No activity is shown: the question is answered at once, and succeeds unless `refusesNext` is
    // set. Being async, the function turns a thrown refusal into a rejected promise.
    const screenLock = new ScreenLock(settings, async (ask) => ask());
    const authorization = createAuthorization([server], storage, keys);
    // There are no photo files outside the database here, so deleting one does nothing.
    const camera = createCamera(storage, keys, async () => {});
    const vault = createVault(authorization, screenLock, storage, keys);

    /** Issues the grant that this phone would get, or an invalid one. */
    async function grantFor(
      scope: NativeScope,
      wrong: { work?: Partial<GrantScope>; signer?: OfflineGrantSigner } = {},
    ) {
      // The grant must name this device, whose id is derived from its public key. The key pair is
      // kept on the disk, so the id is the same after a restart.
      const { devicePublicKey } = await authorization.operations.beginAuthorization(scope);
      const work = {
        sub: scope.usuarioId,
        empresa_id: scope.empresaId,
        device_id: deviceIdOf(String(devicePublicKey)),
        permissions: ['EXECUCOES_RESPONDER'],
      };
      // `wrong.work` is spread last and replaces single fields, so a test can make a grant that is
      // wrong in just one respect.
      return (wrong.signer ?? signer).issueGrant({ ...work, ...wrong.work }, Date.now());
    }

    async function enrol(scope: NativeScope) {
      await authorization.operations.updateAuthorization({
        serverId: scope.serverId,
        grant: await grantFor(scope),
      });
    }

    /** Opens the vault, and reads or writes in one transaction. */
    async function transaction<Result>(
      scope: NativeScope,
      body: (entries: {
        get(key: string): Promise<string | undefined>;
        put(key: string, json: string): Promise<void>;
      }) => Promise<Result>,
    ): Promise<Result> {
      // Unlocking also drops a transaction that is still open, so this works even if the vault was
      // left in the middle of one.
      await vault.unlock(scope);
      const call = { ...scope, ...(await vault.beginTransaction(scope)) };
      const result = await body({
        get: async (key) => (await vault.getEntry({ ...call, key })).json,
        put: (key, json) => vault.putEntry({ ...call, key, json }),
      });
      // Not reached if `body` fails. Its writes are then never stored, and the transaction stays
      // open until the vault is closed or unlocked again.
      await vault.commitTransaction(call);
      return result;
    }

    return {
      authorization: authorization.operations,
      vault,
      media: createMediaOperations(authorization, storage, keys),
      camera,
      screenLock,
      storage,
      grantFor,
      enrol,
      transaction,
    };
  };
}

/**
 * The id is fixed, so challenges from here differ only by their nonce.
 */
export const challengeWith = (nonce: string) => encodeJson({ challengeId: 'challenge-1', nonce });
