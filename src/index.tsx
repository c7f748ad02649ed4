/**
 * The entry. Read from top to bottom, it is the order in which the program starts. Until the phone's servers
 * are checked, nothing else is loaded and nothing is sent.
 */
import { loadOneByOnePreparation } from './app/runner/dormant/loadOneByOnePreparation';
import { writeBuildMarkers } from './boot/buildMarkers';
import { PERF_TRACE_ENABLED, WORK_PACKAGE_ENABLED } from './boot/buildSettings';
import { recordPerfTrace, startPerfFlow } from './boot/perfTrace';
import { loadServerCatalogue } from './boot/selectedServer';
import { nativePlatform } from './native/bridge';
import { TovalinOffline } from './native/tovalinOffline';

const START_FAILURE =
  'Não foi possível validar a configuração segura do servidor. Dados locais preservados. Feche e reabra o aplicativo ou contate o suporte.';

/** Chosen outside of `start`, where the build sees that it may leave it out. */
const otherWayToPrepare = WORK_PACKAGE_ENABLED ? undefined : loadOneByOnePreparation;

async function start(page: HTMLElement) {
  startPerfFlow(PERF_TRACE_ENABLED, 'boot');
  writeBuildMarkers(document.documentElement);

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
    // until it is known whether there is a connection, screens assume that there is none, and refuse work
    await startOfflineWork(await otherWayToPrepare?.());
  }

  await fetchScreen(location.pathname);
  recordPerfTrace('boot', 'RENDER');
  createRoot(page).render(<App />);
}

/** Nothing at the start waits for it, and the app works without hearing of updates. */
async function startUpdatePolling() {
  try {
    (await import('./native/applicationUpdates')).startApkUpdatePolling();
  } catch (failure) {
    console.warn(failure);
  }
}

const page = document.getElementById('root');
if (page) {
  start(page).catch((failure: unknown) => {
    console.error(failure);
    recordPerfTrace('boot', 'ERROR');
    page.textContent = START_FAILURE;
  });
}
