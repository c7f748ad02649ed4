/**
 * A small stand-in of the Android shell, for the pages on the host `phone.localhost`. It is a classic script that runs
 * before the program's first module, so nothing is awaited here; each operation waits for what it needs.
 *
 * `secureStorage/` has the data that only the phone's user can read, `device/` the other parts of an Android phone.
 */
import type { TovalinOfflinePlugin } from '../../src/native/tovalinOffline';
import { createActivities, type OpenActivity } from './activities';
import { installBridge, PluginListeners } from './bridge';
import { CallRecord } from './callRecord';
import { createConnection, tellPage } from './connection';
import { ShellFailure } from './failure';
import './knobs';
import { deliverFiles } from './device/fileInput';
import { LentPhotos } from './device/lentPhotos';
import { createLocation } from './device/location';
import { createNotifications } from './device/notifications';
import { createUpdates } from './device/updates';
import { inOtherWays } from './otherWays';
import { PluginThread } from './pluginThread';
import { carryRequests } from './requests';
import { createAuthorization } from './safe/authorization';
import { createCamera } from './safe/camera';
import { DeviceStorage } from './safe/deviceStorage';
import { createMedia } from './safe/media';
import { ScreenLock } from './safe/screenLock';
import { DeviceKeys } from './safe/sealing';
import { createVault } from './safe/vault';
import { createServers } from './servers';
import { openSettings } from './settings';
import type { Sparing } from './sparing';

const setup = window.tovalinPhoneSetup;
const app = new AbortController();
const settings = openSettings(localStorage);
const storage = new DeviceStorage(app.signal);
const keys = new DeviceKeys(storage);
const authorization = createAuthorization(setup.servers, storage, keys);
const lentPhotos = new LentPhotos();
const camera = createCamera(storage, keys, (name) => lentPhotos.withdraw(name));
const connection = createConnection(settings);
const thread = new PluginThread();
const openActivity = createActivities(connection.setForeground);
/** For operations of plugins: others can run while the user decides. */
const askUser: OpenActivity = (ask) => {
  thread.returnEarly();
  return openActivity(ask);
};
const screenLock = new ScreenLock(settings, askUser);
const vault = createVault(authorization, screenLock, storage, keys);
const backButton = new PluginListeners();
const calls = new CallRecord();
const updates = createUpdates(settings, connection.line);

function assertKnownServer({ serverId }: { serverId?: string }) {
  if (serverId !== undefined && !setup.servers.some(({ id }) => id === serverId)) {
    throw new ShellFailure('OFFLINE_AUTHORIZATION_UNAVAILABLE', 'this server is not in the catalogue');
  }
}

const phoneLocation = createLocation(settings, askUser);
const notifications = createNotifications(setup.appVersion, settings, askUser);

const tovalinOffline = {
  ...createServers(setup, settings),
  ...authorization.operations,
  ...vault,
  ...createMedia(authorization, storage, keys),
  ...camera.operations,
  ...connection.operations,
  ...phoneLocation.operations,
  ...notifications.operations,
} satisfies Sparing<TovalinOfflinePlugin>;

installBridge(
  {
    TovalinOffline: {
      operations: inOtherWays(tovalinOffline, () => settings.read().answersInOtherWays),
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
carryRequests(setup.standIns, connection.line);
deliverFiles(camera, lentPhotos, openActivity);
void camera.deleteForgotten();

window.phone = {
  flightMode: connection.setFlightMode,
  toBackground: () => connection.setForeground(false),
  toForeground: () => connection.setForeground(true),
  back() {
    if (!backButton.tell({})) history.back();
  },
  kill: () => app.abort(),
  pushMessage: (message) => tellPage('tovalin-push-message', message),
  screenLock: {
    set: (hasScreenLock) => settings.change({ hasScreenLock }),
    engage: () => settings.change({ isScreenUnlocked: false }),
    refuseNext() {
      screenLock.refusesNext = true;
    },
    timesAsked: () => screenLock.timesAsked,
  },
  location: phoneLocation.knobs,
  notifications: notifications.knobs,
  updates: { release: updates.release, damageNext: updates.damageNext },
  respondInOtherWays: (answersInOtherWays) => settings.change({ answersInOtherWays }),
  lockVault: () => void vault.close(),
  failNext: (operation, code) => calls.failNext(operation, code),
  calls: () => calls.list(),
  cameraOriginals: camera.originals,
};
