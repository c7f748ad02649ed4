/**
 * The shell's plugin for everything that the phone keeps and notices: servers, authorization, vault, media,
 * camera, connection, location and notifications. Failures reject with a `code`, and their `message` begins
 * with it.
 */
import type { ServerShell } from '../boot/serverCatalogue';
import { registerNativePlugin } from './bridge';
import type { Connectivity } from './events';

/** What belongs to one person in one Portal of one server; nothing is shared between scopes. */
export interface NativeScope {
  serverId: string;
  usuarioId: string;
  empresaId: string;
}

export type NativePermission = 'granted' | 'denied' | 'prompt';

export interface AuthorizationOperations {
  beginAuthorization(
    scope: NativeScope,
  ): Promise<{ nonce: string; audience: string; devicePublicKey: string }>;
  /** The answer goes to the service as it is. */
  proveAuthorization(call: {
    serverId: string;
    challenge: string;
  }): Promise<{ challengeId: string; signature: string }>;
  /** Keeps the grant for the next `unlock`, once its signature, issuer, device and expiry are checked. */
  updateAuthorization(call: { serverId: string; grant: string }): Promise<void>;
  revokeLocalAuthorization(scope: NativeScope): Promise<void>;
  revokeIdentity(call: { serverId: string; usuarioId: string }): Promise<void>;
}

export interface UnlockRecord {
  usuarioId: string;
  empresaId: string;
  permissions: string[];
  grant: string;
  /** Seconds since the epoch. */
  expiresAt: number;
}

export interface VaultOperations {
  /** Opens this scope and closes any other; may ask for the device lock. */
  unlock(scope: NativeScope): Promise<UnlockRecord>;
  close(): Promise<void>;
  beginTransaction(scope: NativeScope): Promise<{ transactionId: string }>;
  getEntry(call: NativeScope & { transactionId: string; key: string }): Promise<{ json: string | null }>;
  putEntry(call: NativeScope & { transactionId: string; key: string; json: string }): Promise<void>;
  commitTransaction(call: NativeScope & { transactionId: string }): Promise<void>;
  rollbackTransaction(call: { serverId: string; transactionId: string }): Promise<void>;
}

/** These need a grant for the scope but no open vault, and do not wait for an open transaction. */
export interface MediaOperations {
  stageMediaChunk(
    call: NativeScope & { mediaId: string; offset: number; chunkBase64: string; chunkSha256: string },
  ): Promise<{ writtenBytes: number }>;
  commitMedia(
    call: NativeScope & { mediaId: string; totalBytes: number; sha256: string; previewBase64?: string },
  ): Promise<{ mediaId: string; byteSize: number; sha256: string; hasPreview: boolean }>;
  discardMediaStaging(call: NativeScope & { mediaId: string }): Promise<void>;
  readMediaChunk(call: NativeScope & { mediaId: string; offset: number; maxBytes: number }): Promise<{
    chunkBase64: string;
    chunkSha256: string;
    offset: number;
    nextOffset: number;
    eof: boolean;
  }>;
  readMediaPreview(call: NativeScope & { mediaId: string }): Promise<{ previewBase64: string | null }>;
  purgeMedia(call: NativeScope & { mediaId: string }): Promise<void>;
  listMediaIds(scope: NativeScope): Promise<{ mediaIds: string[] }>;
}

export type PendingCameraChunk =
  { exists: true; chunkBase64: string; nextOffset: number; eof: boolean } | { exists: false };

/** The shell keeps the original of each photo, so that it outlives a page that dies before storing it. */
export interface CameraOperations {
  /** The photo is in the committed `mediaId` now, as the vault entry `referenceKey` says. */
  releaseCameraCapture(
    call: NativeScope & { captureName: string; mediaId: string; referenceKey: string },
  ): Promise<void>;
  discardPendingCameraCapture(call: NativeScope & { captureName: string; pendingKey: string }): Promise<void>;
  readPendingCameraCaptureChunk(
    call: NativeScope & { captureName: string; pendingKey: string; offset: number; maxBytes: number },
  ): Promise<PendingCameraChunk>;
  /** Deletes the original unless a vault entry names it. */
  discardSessionCameraCapture(call: { captureName: string }): Promise<{ deleted: boolean }>;
}

export interface ConnectionOperations {
  connectivityStatus(): Promise<Connectivity>;
  configureBackgroundSync(call: { enabled: boolean; intervalMinutes: number }): Promise<void>;
  /** Whether a wake-up came while the page slept; reading forgets it. */
  consumeBackgroundSyncWakeup(): Promise<{ pending: boolean }>;
}

export interface LocationOperations {
  getLocationRuntimeState(): Promise<{
    permission: NativePermission;
    locationEnabled: boolean;
    gpsProviderEnabled: boolean;
    /** False when the phone cannot tell. */
    verified: boolean;
  }>;
  getLocationPermissionStatus(): Promise<{ status: NativePermission }>;
  requestLocationPermission(): Promise<{ status: NativePermission }>;
  openLocationSettings(call: { target: 'location' | 'app' }): Promise<{ opened: boolean }>;
}

interface PushInstallation {
  /** False: no push on this phone, and nothing more is asked. */
  configured: boolean;
  installationId: string;
  fid: string;
}

/** `contextKey` is `<serverId>:<empresaId>:<usuarioId>`. */
export interface NotificationOperations {
  getPushRuntimeState(): Promise<
    PushInstallation & { notificationProtocol: number; contextKey: string; pushContextId: string }
  >;
  setPushContext(call: { pushContextId: string; contextKey: string; serverId: string }): Promise<void>;
  registerPush(): Promise<
    PushInstallation & { packageName: string; appVersion: string; permissionStatus: NativePermission }
  >;
  clearPushContext(call: { unregisterFcm: boolean; pushContextId?: string }): Promise<void>;
  getNotificationPermissionStatus(): Promise<{ status: NativePermission }>;
  requestNotificationPermission(): Promise<{ status: NativePermission }>;
  /** Announced by push since the last call, also while the app was closed. */
  consumeDeliveredPushExecutions(call: { contextKey: string }): Promise<{ executionIds: string[] }>;
  showNewExecutionsNotification(call: {
    count: number;
    executionIds: string[];
    contextKey: string;
    suppressTray: boolean;
  }): Promise<{ deltaAdded: number; totalCount: number; exact: boolean; displayChanged: boolean }>;
  clearExecutionNotifications(): Promise<void>;
  /** The route of a notification that was tapped before the page was ready; answered once. */
  consumePendingNotificationRoute(): Promise<{ route: string }>;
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

export const TovalinOffline = registerNativePlugin<TovalinOfflinePlugin>('TovalinOffline');
