/** The vault of this phone, and the native operations that it uses. */
import { countNativeOperation, type NativeCounter } from '../../boot/perfTrace';
import { type NativeScope, TovalinOffline } from '../../native/tovalinOffline';
import { withSelectedServerId } from './selectedServerCalls';
import { NativeOfflineStore } from './transactions/nativeVault';

/** Counts and times each vault operation for the performance trace, which shows why a phone is slow. */
function withTiming<Call, Result>(counter: NativeCounter, operation: (call: Call) => Promise<Result>) {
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
  beginAuthorization: withSelectedServerId(TovalinOffline.beginAuthorization),
  proveAuthorization: withSelectedServerId(TovalinOffline.proveAuthorization),
  updateAuthorization: withSelectedServerId(TovalinOffline.updateAuthorization),
  revokeLocalAuthorization: withSelectedServerId(TovalinOffline.revokeLocalAuthorization),
  revokeIdentity: withSelectedServerId(TovalinOffline.revokeIdentity),
  unlock: withTiming('unlocks', withSelectedServerId(TovalinOffline.unlock)),
  close: () => TovalinOffline.close(),
  beginTransaction: withTiming('transactions', withSelectedServerId(TovalinOffline.beginTransaction)),
  getEntry: withTiming('reads', withSelectedServerId(TovalinOffline.getEntry)),
  putEntry: withTiming('writes', withSelectedServerId(TovalinOffline.putEntry)),
  commitTransaction: withTiming('commits', withSelectedServerId(TovalinOffline.commitTransaction)),
  rollbackTransaction: withTiming('rollbacks', withSelectedServerId(TovalinOffline.rollbackTransaction)),
};

export const nativeOfflineStore = new NativeOfflineStore(nativeOfflineBridge);

/** Whether this phone's records can be read without asking the user for the screen lock. */
export const isVaultOpen = (scope: NativeScope): boolean => nativeOfflineStore.activeUnlock(scope) !== null;
