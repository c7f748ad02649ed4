/**
 * The shell's plugin for everything that the phone keeps and notices: servers, authorization, vault, media,
 * camera, connection, location and notifications. Failures reject with a `code`, and their `message` begins
 * with it.
 */
import { type ServerShell, serverChange, serverLoad } from '../boot/serverCatalogue';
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

/** What belongs to one person in one Portal of one server; nothing is shared between scopes. */
export interface NativeScope {
  serverId: string;
  usuarioId: string;
  empresaId: string;
}

/** "granted", "denied", or any other word for a user who hasn't decided. */
const permissionState = withDefault(required.text, 'prompt');
const permission = orDefaults(record({ status: permissionState }));

/** What phone and service say to each other about a grant is theirs: the pages only hand it on. */
const authorizationRequest = record({ nonce: unchecked, audience: unchecked, devicePublicKey: unchecked });
const authorizationProof = record({ challengeId: unchecked });

export interface AuthorizationOperations {
  beginAuthorization(scope: NativeScope): Promise<Infer<typeof authorizationRequest>>;
  proveAuthorization(call: {
    serverId: string;
    challenge: string;
  }): Promise<Infer<typeof authorizationProof>>;
  /** Keeps the grant for the next `unlock`, once its signature, issuer, device and expiry are checked. */
  updateAuthorization(call: { serverId: string; grant: string }): Promise<void>;
  revokeLocalAuthorization(scope: NativeScope): Promise<void>;
  revokeIdentity(call: { serverId: string; usuarioId: string }): Promise<void>;
}

const unlockRecord = record({
  usuarioId: required.text,
  empresaId: required.text,
  permissions: list(required.text),
  grant: text(),
  /** Of most phones, the seconds since the epoch. */
  expiresAt: unchecked,
});
export type UnlockRecord = Infer<typeof unlockRecord>;

/** The phone wants its id back as it gave it. */
const transaction = record({ transactionId: unchecked });
export type NativeTransaction = Infer<typeof transaction>;
/** Without a text for a key that was never written. */
const vaultEntry = orDefaults(record({ json: optional(text()) }));

export interface VaultOperations {
  /** Opens this scope and closes any other; may ask for the device lock. */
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

/** These need a grant for the scope but no open vault, and do not wait for an open transaction. */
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

/** Of a photo that is gone, only that. */
const pendingCameraChunk = orDefaults(
  record({ exists: flag(true), chunkBase64: text(), nextOffset: number(), eof: flag() }),
);
const discardedCapture = orDefaults(record({ deleted: flag() }));

/** The shell keeps the original of each photo, so that it outlives a page that dies before storing it. */
export interface CameraOperations {
  /** The photo is in the committed `mediaId` now, as the vault entry `referenceKey` says. */
  releaseCameraCapture(
    call: NativeScope & { captureName: string; mediaId: string; referenceKey: string },
  ): Promise<void>;
  discardPendingCameraCapture(call: NativeScope & { captureName: string; pendingKey: string }): Promise<void>;
  readPendingCameraCaptureChunk(
    call: NativeScope & { captureName: string; pendingKey: string; offset: number; maxBytes: number },
  ): Promise<Infer<typeof pendingCameraChunk>>;
  /** Deletes the original unless a vault entry names it. */
  discardSessionCameraCapture(call: { captureName: string }): Promise<Infer<typeof discardedCapture>>;
}

const wakeup = orDefaults(record({ pending: flag() }));

export interface ConnectionOperations {
  connectivityStatus(): Promise<Connectivity>;
  configureBackgroundSync(call: { enabled: boolean; intervalMinutes: number }): Promise<void>;
  /** Whether a wake-up came while the page slept; reading forgets it. */
  consumeBackgroundSyncWakeup(): Promise<Infer<typeof wakeup>>;
}

const locationState = orDefaults(
  record({
    permission: permissionState,
    locationEnabled: flag(null),
    /** False when the phone cannot tell. */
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
    /** False: no push on this phone, and nothing more is asked. */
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
  /** Announced by push since the last call, also while the app was closed. */
  consumeDeliveredPushExecutions(call: { contextKey: string }): Promise<Infer<typeof deliveredExecutions>>;
  showNewExecutionsNotification(call: {
    count: number;
    executionIds: string[];
    contextKey: string;
    suppressTray: boolean;
  }): Promise<Infer<typeof notifiedExecutions>>;
  clearExecutionNotifications(): Promise<void>;
  /** The route of a notification that was tapped before the page was ready; told once. */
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
  selectServer: serverChange,
  serverSwitchGuardStatus: serverLoad,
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
