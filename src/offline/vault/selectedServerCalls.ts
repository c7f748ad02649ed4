/** Adds the selected server's id to native calls, as the phone stores the records of each server separately. */
import { getSelectedServer } from '../../boot/selectedServer';
import type {
  AuthorizationOperations,
  CameraOperations,
  MediaOperations,
  VaultOperations,
} from '../../native/tovalinOffline';

/** Native operations whose `serverId` may be omitted: the selected server is the default. */
type WithDefaultServer<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends () => unknown
    ? Operations[Name]
    : Operations[Name] extends (call: infer Call) => infer Result
      ? (call: Omit<Call, 'serverId'> & { serverId?: string }) => Result
      : never;
};

export type VaultBridge = WithDefaultServer<VaultOperations>;
export type AuthorizationBridge = WithDefaultServer<AuthorizationOperations>;
export type MediaBridge = WithDefaultServer<MediaOperations & CameraOperations>;

/** While the server is being changed, the call fails without reaching the phone. */
export function withSelectedServerId<Call extends { serverId: string }, Result>(
  operation: (call: Call) => Promise<Result>,
) {
  return async (call: Omit<Call, 'serverId'> & { serverId?: string }): Promise<Result> =>
    operation({ serverId: getSelectedServer()?.id, ...call } as Call);
}
