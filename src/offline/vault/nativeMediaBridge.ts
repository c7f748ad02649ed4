/** Native operations on photos and files, which the phone stores beside the vault entries that name them. */
import { nativePlatform } from '../../native/bridge';
import { TovalinOffline } from '../../native/tovalinOffline';
import { nativeOfflineStore } from './nativeOfflineStore';
import { withSelectedServer } from './selectedServerCalls';

/** Runs the operation after the running transaction, which may change vault entries that the operation reads. */
function runBetweenTransactions<Call, Result>(operation: (call: Call) => Promise<Result>) {
  return (call: Call) => nativeOfflineStore.runOutsideTransaction(() => operation(call));
}

export const nativeMediaBridge = {
  stageMediaChunk: withSelectedServer(TovalinOffline.stageMediaChunk),
  commitMedia: withSelectedServer(TovalinOffline.commitMedia),
  discardMediaStaging: withSelectedServer(TovalinOffline.discardMediaStaging),
  readMediaChunk: withSelectedServer(TovalinOffline.readMediaChunk),
  readMediaPreview: withSelectedServer(TovalinOffline.readMediaPreview),
  purgeMedia: withSelectedServer(TovalinOffline.purgeMedia),
  listMediaIds: withSelectedServer(TovalinOffline.listMediaIds),
  releaseCameraCapture: runBetweenTransactions(withSelectedServer(TovalinOffline.releaseCameraCapture)),
  discardPendingCameraCapture: runBetweenTransactions(
    withSelectedServer(TovalinOffline.discardPendingCameraCapture),
  ),
  readPendingCameraCaptureChunk: runBetweenTransactions(
    withSelectedServer(TovalinOffline.readPendingCameraCaptureChunk),
  ),
  discardSessionCameraCapture: TovalinOffline.discardSessionCameraCapture,
};

/** File names that the shell gives to the photos of its camera. */
export const CAMERA_CAPTURE_NAME_PATTERN =
  /^tovalin-camera-[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}\.jpg$/;

/**
 * Deletes the shell's original of a photo that the page has copied. Returns whether it was deleted: false also for
 * files from elsewhere, and in a browser.
 */
export async function discardSessionCameraCaptureIfOwned(captureName: string): Promise<boolean> {
  if (!nativePlatform.isNativePlatform() || !CAMERA_CAPTURE_NAME_PATTERN.test(captureName)) return false;
  try {
    return (await nativeMediaBridge.discardSessionCameraCapture({ captureName })).deleted;
  } catch {
    // the shell deletes abandoned originals at the app's next start
    return false;
  }
}
