/** The bytes of photos and files that this phone keeps beside the vault's entries, which name them. */
import { nativePlatform } from '../../native/bridge';
import { TovalinOffline } from '../../native/tovalinOffline';
import { nativeOfflineStore } from './nativeOfflineStore';
import { forSelectedServer } from './selectedServerCalls';

/** Releasing or reading an original looks at vault entries, which an open transaction may be changing. */
function outsideTransaction<Call, Result>(operation: (call: Call) => Promise<Result>) {
  return (call: Call) => nativeOfflineStore.runOutsideTransaction(() => operation(call));
}

export const nativeMediaBridge = {
  stageMediaChunk: forSelectedServer(TovalinOffline.stageMediaChunk),
  commitMedia: forSelectedServer(TovalinOffline.commitMedia),
  discardMediaStaging: forSelectedServer(TovalinOffline.discardMediaStaging),
  readMediaChunk: forSelectedServer(TovalinOffline.readMediaChunk),
  readMediaPreview: forSelectedServer(TovalinOffline.readMediaPreview),
  purgeMedia: forSelectedServer(TovalinOffline.purgeMedia),
  listMediaIds: forSelectedServer(TovalinOffline.listMediaIds),
  releaseCameraCapture: outsideTransaction(forSelectedServer(TovalinOffline.releaseCameraCapture)),
  discardPendingCameraCapture: outsideTransaction(
    forSelectedServer(TovalinOffline.discardPendingCameraCapture),
  ),
  readPendingCameraCaptureChunk: outsideTransaction(
    forSelectedServer(TovalinOffline.readPendingCameraCaptureChunk),
  ),
  discardSessionCameraCapture: TovalinOffline.discardSessionCameraCapture,
};

/** The names that the shell gives to the photos of its camera. */
export const CAMERA_CAPTURE_NAME_PATTERN =
  /^tovalin-camera-[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}\.jpg$/;

/**
 * Deletes the shell's original of a photo that the page has its own copy of. Returns whether it is gone: false
 * also for files that came from elsewhere, and in a browser.
 */
export async function discardSessionCameraCaptureIfOwned(captureName: string): Promise<boolean> {
  if (!nativePlatform.isNativePlatform() || !CAMERA_CAPTURE_NAME_PATTERN.test(captureName)) return false;
  try {
    return (await nativeMediaBridge.discardSessionCameraCapture({ captureName })).deleted;
  } catch {
    // the shell deletes originals that nobody asked for when the app starts next
    return false;
  }
}
