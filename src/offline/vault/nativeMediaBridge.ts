/** Native operations on photos and files, which the phone stores beside the vault entries that name them. */
import { nativePlatform } from '../../native/bridge';
import { TovalinOffline } from '../../native/tovalinOffline';
import { nativeOfflineStore } from './nativeOfflineStore';
import { withSelectedServerId } from './selectedServerCalls';

/** Runs the operation after the running transaction, which may change vault entries that the operation reads. */
function runBetweenTransactions<Call, Result>(operation: (call: Call) => Promise<Result>) {
  return (call: Call) => nativeOfflineStore.runOutsideTransaction(() => operation(call));
}

export const nativeMediaBridge = {
  stageMediaChunk: withSelectedServerId(TovalinOffline.stageMediaChunk),
  commitMedia: withSelectedServerId(TovalinOffline.commitMedia),
  discardMediaStaging: withSelectedServerId(TovalinOffline.discardMediaStaging),
  readMediaChunk: withSelectedServerId(TovalinOffline.readMediaChunk),
  readMediaPreview: withSelectedServerId(TovalinOffline.readMediaPreview),
  purgeMedia: withSelectedServerId(TovalinOffline.purgeMedia),
  listMediaIds: withSelectedServerId(TovalinOffline.listMediaIds),
  releaseCameraCapture: runBetweenTransactions(withSelectedServerId(TovalinOffline.releaseCameraCapture)),
  discardPendingCameraCapture: runBetweenTransactions(
    withSelectedServerId(TovalinOffline.discardPendingCameraCapture),
  ),
  readPendingCameraCaptureChunk: runBetweenTransactions(
    withSelectedServerId(TovalinOffline.readPendingCameraCaptureChunk),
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
