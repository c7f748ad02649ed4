/**
 * A small stand-in of the Android shell, for the pages on the host `phone.localhost`. It is a classic script that runs
 * before the program's first module, so nothing is awaited here; each operation waits for what it needs.
 *
 * `secureStorage/` has the data that only the phone's user can read, `device/` the other parts of an Android phone.
 */
import type { TovalinOfflinePlugin } from '../../src/native/tovalinOffline';
import { createActivityOpener, type OpenActivity } from './activities';
import { installCapacitorBridge, PluginListeners } from './bridge';
import { CallLog } from './callLog';
import { createConnection, dispatchToPage } from './connection';
import { ShellFailure } from './failure';
import './knobs';
import { interceptFileInputs } from './device/fileInput';
import { createPhoneLocation } from './device/location';
import { createNotifications } from './device/notifications';
import { PhotoFiles } from './device/photoFiles';
import { createUpdates } from './device/updates';
import type { MinimalResults } from './minimalResults';
import { PluginThread } from './pluginThread';
import { redirectToStandIns } from './redirectToStandIns';
import { createAuthorization } from './secureStorage/authorization';
import { createCamera } from './secureStorage/camera';
import { DeviceStorage } from './secureStorage/deviceStorage';
import { DeviceKeys } from './secureStorage/encryption';
import { createMediaOperations } from './secureStorage/media';
import { ScreenLock } from './secureStorage/screenLock';
import { createVault } from './secureStorage/vault';
import { createServerOperations } from './servers';
import { loadSettings } from './settings';
import { withVariantResults } from './variantResults';

const setup = window.tovalinPhoneSetup;
/**
 * Stands for the running app: `kill` aborts it, which reaches the storage and the bridge through
 * its signal.
 */
const app = new AbortController();
/**
 * `localStorage` is read synchronously, so the settings are complete before the page's first
 * module runs.
 */
const settings = loadSettings(localStorage);
const storage = new DeviceStorage(app.signal);
const keys = new DeviceKeys(storage);
const authorization = createAuthorization(setup.servers, storage, keys);
const photoFiles = new PhotoFiles();
const camera = createCamera(storage, keys, (name) => photoFiles.deleteFile(name));
const connection = createConnection(settings);
const thread = new PluginThread();
/**
 * Needs the connection, because opening an activity changes whether the app is in the foreground.
 */
const openActivity = createActivityOpener(connection.setForeground);
/** For operations of plugins: others can run while the user decides. */
const askUser: OpenActivity = (ask) => {
  thread.releaseThread();
  return openActivity(ask);
};
const screenLock = new ScreenLock(settings, askUser);
const vault = createVault(authorization, screenLock, storage, keys);
const backButton = new PluginListeners();
const calls = new CallLog();
const updates = createUpdates(settings, connection.getOfflineSignal);

/**
 * A call without a `serverId` passes, since not every operation concerns one server.
 */
function assertKnownServer({ serverId }: { serverId?: string }) {
  if (serverId !== undefined && !setup.servers.some(({ id }) => id === serverId)) {
    throw new ShellFailure('OFFLINE_AUTHORIZATION_UNAVAILABLE', 'this server is not in the catalogue');
  }
}

const phoneLocation = createPhoneLocation(settings, askUser);
const notifications = createNotifications(setup.appVersion, settings, askUser);

/**
 * All parts become one flat plugin, so their operation names must differ: of two equal names, the
 * later would silently win. `satisfies` checks the result against the plugin's interface but keeps
 * the operations' own types.
 */
const tovalinOffline = {
  ...createServerOperations(setup, settings),
  ...authorization.operations,
  ...vault,
  ...createMediaOperations(authorization, storage, keys),
  ...camera.operations,
  ...connection.operations,
  ...phoneLocation.operations,
  ...notifications.operations,
} satisfies MinimalResults<TovalinOfflinePlugin>;

// Comes after all parts are created, as the pages can call operations once the bridge exists. The
// setting for variant results is passed as a function, so that it can be read later than now and
// follow the knob.
installCapacitorBridge(
  {
    TovalinOffline: {
      operations: withVariantResults(tovalinOffline, () => settings.read().answersInOtherWays),
      assertAcceptable: assertKnownServer,
    },
    TovalinNavigation: {
      operations: { exitActivity: async () => connection.setForeground(false) },
      listeners: backButton,
    },
    TovalinUpdate: updates.plugin,
    SystemBars: { operations: {} },
  },
  thread,
  app.signal,
  calls,
);
redirectToStandIns(setup.standIns, connection.getOfflineSignal);
// Gets `openActivity` itself rather than `askUser`: a file input isn't an operation of a plugin,
// so there is no thread to release.
interceptFileInputs(camera, photoFiles, openActivity);
// Not awaited, as a classic script can't wait at its top level. Originals are claimed when the
// vault commits an entry that names them.
void camera.deleteUnclaimed();

// The knobs act on the same objects as the plugins, so the pages' operations meet the changed
// state without a reload.
window.phone = {
  flightMode: connection.setFlightMode,
  toBackground: () => connection.setForeground(false),
  toForeground: () => connection.setForeground(true),
  back() {
    // The browser's history is used only if `notify` doesn't report that the page's listeners took
    // the event.
    if (!backButton.notify({})) history.back();
  },
  // An abort is final, so the app runs again only after a reload, which creates a new controller.
  kill: () => app.abort(),
  pushMessage: (message) => dispatchToPage('tovalin-push-message', message),
  screenLock: {
    // Without a screen lock, `ensureUnlocked` fails even if the screen still counts as unlocked,
    // as it checks this setting first.
    set: (hasScreenLock) => settings.change({ hasScreenLock }),
    // Doesn't close a vault that is already open. The screen lock is asked for again at the next
    // unlocking.
    engage: () => settings.change({ isScreenUnlocked: false }),
    refuseNext() {
      // Waits for the next real question: while the screen is unlocked nobody is asked, so the
      // refusal stays pending.
      screenLock.refusesNext = true;
    },
    // A function, so that it returns the present count and not the one from when this object was
    // made.
    timesAsked: () => screenLock.timesAsked,
  },
  location: phoneLocation.knobs,
  notifications: notifications.knobs,
  updates: { release: updates.release, damageNext: updates.damageNext },
  respondInOtherWays: (answersInOtherWays) => settings.change({ answersInOtherWays }),
  // Drops the writes of an open transaction and cancels a commit that is still running.
  lockVault: () => void vault.close(),
  failNext: (operation, code) => calls.failNextCall(operation, code),
  calls: () => calls.list(),
  cameraOriginals: camera.listOriginals,
};
