/**
 * The shell's plugin for servers, offline grants, vault, media, camera, connection, location and notifications. Its
 * errors have a `code`, and their `message` begins with this code.
 */
import { type ServerShell, serverPendingState, serverSelectionResult } from '../boot/serverCatalogue';
import {
  flag,
  type Infer,
  list,
  number,
  optional,
  orDefaults,
  record,
  required,
  text,
  unchecked,
  withDefault,
} from '../text/data/schema';
import { registerNativePlugin } from './bridge';
import { type Connectivity, connectivity } from './events';

/** One user in one Portal of one server. Scopes share no data. */
export interface NativeScope {
  serverId: string;
  usuarioId: string;
  empresaId: string;
}

/** "granted", "denied", or any other value if the user hasn't decided. */
const permissionState = withDefault(required.text, 'prompt');
const permission = orDefaults(record({ status: permissionState }));

/** Exchanged between shell and server to get an offline grant. The pages only pass it on. */
const authorizationRequest = record({ nonce: unchecked, audience: unchecked, devicePublicKey: unchecked });
const authorizationProof = record({ challengeId: unchecked });

export interface AuthorizationOperations {
  beginAuthorization(scope: NativeScope): Promise<Infer<typeof authorizationRequest>>;
  proveAuthorization(call: {
    serverId: string;
    challenge: string;
  }): Promise<Infer<typeof authorizationProof>>;
  /** Stores the grant for the next `unlock`, after checking its signature, issuer, device and expiry. */
  updateAuthorization(call: { serverId: string; grant: string }): Promise<void>;
  revokeLocalAuthorization(scope: NativeScope): Promise<void>;
  revokeIdentity(call: { serverId: string; usuarioId: string }): Promise<void>;
}

const unlockRecord = record({
  usuarioId: required.text,
  empresaId: required.text,
  permissions: list(required.text),
  grant: text(),
  /** On most phones, seconds since 1970. */
  expiresAt: unchecked,
});
export type UnlockRecord = Infer<typeof unlockRecord>;

/** `transactionId` must be passed back unchanged. */
const transaction = record({ transactionId: unchecked });
export type NativeTransaction = Infer<typeof transaction>;
/** `json` is missing if the key was never written. */
const vaultEntry = orDefaults(record({ json: optional(text()) }));

export interface VaultOperations {
  /** Opens the vault for this scope and closes any other. May ask for the screen lock. */
  unlock(scope: NativeScope): Promise<UnlockRecord>;
  close(): Promise<void>;
  beginTransaction(scope: NativeScope): Promise<NativeTransaction>;
  getEntry(call: NativeScope & NativeTransaction & { key: string }): Promise<Infer<typeof vaultEntry>>;
  putEntry(call: NativeScope & NativeTransaction & { key: string; json: string }): Promise<void>;
  commitTransaction(call: NativeScope & NativeTransaction): Promise<void>;
  rollbackTransaction(call: NativeTransaction & { serverId: string }): Promise<void>;
}

const stagedMedia = record({ writtenBytes: required.number });
const storedMedia = record({
  mediaId: required.text,
  byteSize: required.number,
  sha256: required.text,
  hasPreview: flag(),
});
const mediaChunk = record({
  chunkBase64: text(),
  chunkSha256: required.text,
  nextOffset: number(),
  eof: flag(),
});
const mediaPreview = orDefaults(record({ previewBase64: optional(text()) }));
const mediaIds = orDefaults(record({ mediaIds: list(required.text) }));

/** These operations need an offline grant for the scope, but no open vault, and don't wait for a transaction. */
export interface MediaOperations {
  stageMediaChunk(
    call: NativeScope & { mediaId: string; offset: number; chunkBase64: string; chunkSha256: string },
  ): Promise<Infer<typeof stagedMedia>>;
  commitMedia(
    call: NativeScope & { mediaId: string; totalBytes: number; sha256: string; previewBase64?: string },
  ): Promise<Infer<typeof storedMedia>>;
  discardMediaStaging(call: NativeScope & { mediaId: string }): Promise<void>;
  readMediaChunk(
    call: NativeScope & { mediaId: string; offset: number; maxBytes: number },
  ): Promise<Infer<typeof mediaChunk>>;
  readMediaPreview(call: NativeScope & { mediaId: string }): Promise<Infer<typeof mediaPreview>>;
  purgeMedia(call: NativeScope & { mediaId: string }): Promise<void>;
  listMediaIds(scope: NativeScope): Promise<Infer<typeof mediaIds>>;
}

/** Only `exists` is sent if the photo was deleted. */
const pendingCameraChunk = orDefaults(
  record({ exists: flag(true), chunkBase64: text(), nextOffset: number(), eof: flag() }),
);
const discardedCapture = orDefaults(record({ deleted: flag() }));

/** The shell keeps the original of each photo, in case the page is closed before it has stored the photo. */
export interface CameraOperations {
  /** Called once the photo is stored as `mediaId` and the vault entry `referenceKey` refers to it. */
  releaseCameraCapture(
    call: NativeScope & { captureName: string; mediaId: string; referenceKey: string },
  ): Promise<void>;
  discardPendingCameraCapture(call: NativeScope & { captureName: string; pendingKey: string }): Promise<void>;
  readPendingCameraCaptureChunk(
    call: NativeScope & { captureName: string; pendingKey: string; offset: number; maxBytes: number },
  ): Promise<Infer<typeof pendingCameraChunk>>;
  /** Deletes the original unless a vault entry refers to it. */
  discardSessionCameraCapture(call: { captureName: string }): Promise<Infer<typeof discardedCapture>>;
}

const wakeup = orDefaults(record({ pending: flag() }));

export interface ConnectionOperations {
  connectivityStatus(): Promise<Connectivity>;
  configureBackgroundSync(call: { enabled: boolean; intervalMinutes: number }): Promise<void>;
  /** Whether a background sync was requested while the page was suspended. Reading resets it. */
  consumeBackgroundSyncWakeup(): Promise<Infer<typeof wakeup>>;
}

const locationState = orDefaults(
  record({
    permission: permissionState,
    locationEnabled: flag(null),
    /** False if the phone can't tell whether location is available. */
    verified: flag(true),
  }),
);
const openedSettings = orDefaults(record({ opened: flag() }));

export interface LocationOperations {
  getLocationRuntimeState(): Promise<Infer<typeof locationState>>;
  getLocationPermissionStatus(): Promise<Infer<typeof permission>>;
  requestLocationPermission(): Promise<Infer<typeof permission>>;
  openLocationSettings(call: { target: 'location' | 'app' }): Promise<Infer<typeof openedSettings>>;
}

const pushState = orDefaults(
  record({
    /** If false, the phone gets no push messages, and no other push operation is called. */
    configured: flag(),
    installationId: text(),
    fid: text(),
  }),
);
const pushInstallation = orDefaults(
  record({
    ...pushState.members,
    packageName: text(),
    appVersion: text(),
    permissionStatus: permissionState,
  }),
);
const deliveredExecutions = orDefaults(record({ executionIds: list(required.text) }));
const notifiedExecutions = orDefaults(
  record({
    deltaAdded: optional(required.number),
    totalCount: optional(required.number),
    exact: optional(required.flag),
    displayChanged: flag(true),
  }),
);
const pendingRoute = orDefaults(record({ route: text() }));

/** `contextKey` is `<serverId>:<empresaId>:<usuarioId>`. */
export interface NotificationOperations {
  getPushRuntimeState(): Promise<Infer<typeof pushState>>;
  setPushContext(call: { pushContextId: string; contextKey: string; serverId: string }): Promise<void>;
  registerPush(): Promise<Infer<typeof pushInstallation>>;
  clearPushContext(call: { unregisterFcm: boolean; pushContextId?: string }): Promise<void>;
  getNotificationPermissionStatus(): Promise<Infer<typeof permission>>;
  requestNotificationPermission(): Promise<Infer<typeof permission>>;
  /** Executions announced by push since the last call, even while the app was closed. */
  consumeDeliveredPushExecutions(call: { contextKey: string }): Promise<Infer<typeof deliveredExecutions>>;
  showNewExecutionsNotification(call: {
    count: number;
    executionIds: string[];
    contextKey: string;
    suppressTray: boolean;
  }): Promise<Infer<typeof notifiedExecutions>>;
  clearExecutionNotifications(): Promise<void>;
  /** Route of a notification that was tapped before the page was ready. Returned only once. */
  consumePendingNotificationRoute(): Promise<Infer<typeof pendingRoute>>;
}

export interface TovalinOfflinePlugin
  extends ServerShell,
    AuthorizationOperations,
    VaultOperations,
    MediaOperations,
    CameraOperations,
    ConnectionOperations,
    LocationOperations,
    NotificationOperations {}

export const TovalinOffline = registerNativePlugin<TovalinOfflinePlugin>('TovalinOffline', {
  serverConfiguration: unchecked,
  selectServer: serverSelectionResult,
  serverSwitchGuardStatus: serverPendingState,
  beginAuthorization: authorizationRequest,
  proveAuthorization: authorizationProof,
  unlock: unlockRecord,
  beginTransaction: transaction,
  getEntry: vaultEntry,
  stageMediaChunk: stagedMedia,
  commitMedia: storedMedia,
  readMediaChunk: mediaChunk,
  readMediaPreview: mediaPreview,
  listMediaIds: mediaIds,
  readPendingCameraCaptureChunk: pendingCameraChunk,
  discardSessionCameraCapture: discardedCapture,
  connectivityStatus: connectivity,
  consumeBackgroundSyncWakeup: wakeup,
  getLocationRuntimeState: locationState,
  getLocationPermissionStatus: permission,
  requestLocationPermission: permission,
  openLocationSettings: openedSettings,
  getPushRuntimeState: pushState,
  registerPush: pushInstallation,
  getNotificationPermissionStatus: permission,
  requestNotificationPermission: permission,
  consumeDeliveredPushExecutions: deliveredExecutions,
  showNewExecutionsNotification: notifiedExecutions,
  consumePendingNotificationRoute: pendingRoute,
});
