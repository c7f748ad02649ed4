/**
 * Entry point: `startProgram` shows in which order the program starts. On the phone, nothing else is loaded or sent
 * until the server settings are validated.
 */
import { writeBuildAttributes } from './boot/buildMarkers';
import { PERF_TRACE_ENABLED, WORK_PACKAGE_ENABLED } from './boot/buildSettings';
import { recordPerfTrace, startPerfFlow } from './boot/perfTrace';
import { loadServerCatalogue } from './boot/selectedServer';
import { nativePlatform } from './native/bridge';
import { TovalinOffline } from './native/tovalinOffline';
import { loadAutomaticPreparation } from './offline/dormant/automaticPreparation/loadAutomaticPreparation';

const START_FAILURE =
  'Não foi possível validar a configuração segura do servidor. Dados locais preservados. Feche e reabra o aplicativo ou contate o suporte.';

/** Defined outside of `startProgram`, so that the build can remove the code if it isn't used. */
const preparationWithoutPackage = WORK_PACKAGE_ENABLED
  ? undefined
  : async () => (await loadAutomaticPreparation()).downloadWithoutPackage;

async function startProgram(page: HTMLElement) {
  startPerfFlow(PERF_TRACE_ENABLED, 'boot');
  writeBuildAttributes(document.documentElement);

  const isPhone = nativePlatform.isNativePlatform();
  await loadServerCatalogue(isPhone ? TovalinOffline : null);
  recordPerfTrace('boot', 'SERVER_READY');

  if (isPhone) void startUpdatePolling();
  const [{ createRoot }, { App }, { fetchScreen }] = await Promise.all([
    import('react-dom/client'),
    import('./app/App'),
    import('./app/fetchScreen'),
    isPhone && import('./offline/offlineStores').then(({ loadOfflineStores }) => loadOfflineStores()),
  ]);

  if (isPhone) {
    const { startOfflineWork } = await import('./offline/startOfflineWork');
    // until this has checked the connection, screens act as if there were none, and block changes
    await startOfflineWork(await preparationWithoutPackage?.());
  }

  await fetchScreen(location.pathname);
  recordPerfTrace('boot', 'RENDER');
  createRoot(page).render(<App />);
}

/** Runs in the background, as the app works without update checks. */
async function startUpdatePolling() {
  try {
    (await import('./native/applicationUpdates')).startApkUpdatePolling();
  } catch (failure) {
    console.warn(failure);
  }
}

const page = document.getElementById('root');
if (page) {
  startProgram(page).catch((failure: unknown) => {
    console.error(failure);
    recordPerfTrace('boot', 'ERROR');
    page.textContent = START_FAILURE;
  });
}
