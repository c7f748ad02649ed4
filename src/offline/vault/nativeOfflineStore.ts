/** The vault of this phone, and the native operations that it uses. */
import { countNativeOperation, type NativeCounter } from '../../boot/perfTrace';
import { type NativeScope, TovalinOffline } from '../../native/tovalinOffline';
import { forSelectedServer } from './selectedServerCalls';
import { NativeOfflineStore } from './transactions/nativeVault';

/** Counts and times each vault operation for the performance trace, which shows why a phone is slow. */
function counted<Call, Result>(counter: NativeCounter, operation: (call: Call) => Promise<Result>) {
  return async (call: Call): Promise<Result> => {
    const start = performance.now();
    try {
      return await operation(call);
    } finally {
      countNativeOperation(counter, performance.now() - start);
    }
  };
}

export const nativeOfflineBridge = {
  beginAuthorization: forSelectedServer(TovalinOffline.beginAuthorization),
  proveAuthorization: forSelectedServer(TovalinOffline.proveAuthorization),
  updateAuthorization: forSelectedServer(TovalinOffline.updateAuthorization),
  revokeLocalAuthorization: forSelectedServer(TovalinOffline.revokeLocalAuthorization),
  revokeIdentity: forSelectedServer(TovalinOffline.revokeIdentity),
  unlock: counted('unlocks', forSelectedServer(TovalinOffline.unlock)),
  close: () => TovalinOffline.close(),
  beginTransaction: counted('transactions', forSelectedServer(TovalinOffline.beginTransaction)),
  getEntry: counted('reads', forSelectedServer(TovalinOffline.getEntry)),
  putEntry: counted('writes', forSelectedServer(TovalinOffline.putEntry)),
  commitTransaction: counted('commits', forSelectedServer(TovalinOffline.commitTransaction)),
  rollbackTransaction: counted('rollbacks', forSelectedServer(TovalinOffline.rollbackTransaction)),
};

export const nativeOfflineStore = new NativeOfflineStore(nativeOfflineBridge);

/** Whether this phone's records can be read without asking the user for the screen lock. */
export const isVaultOpen = (scope: NativeScope): boolean => nativeOfflineStore.activeUnlock(scope) !== null;
