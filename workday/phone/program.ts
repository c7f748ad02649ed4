/** Loads the program's own modules anew for each start of the app, and starts them in the order of the real entry. */
import { vi } from 'vitest';
import type { RevalidationSteps } from '../../src/offline/revalidation/offlineRevalidation';

export type Program = Awaited<ReturnType<typeof startProgram>>;

type DownloadWork = RevalidationSteps['downloadWork'];
type CallShell = (operation: string, call: unknown) => Promise<unknown>;
/** Gets every module that is being loaded, as this takes real time. */
type TrackLoading = <Modules>(modules: Promise<Modules>) => Promise<Modules>;

/** Build settings that differ from the normal build. */
export type BuildSwitches = Partial<
  Record<
    | 'LOCAL_FIRST_ENABLED'
    | 'WORK_PACKAGE_ENABLED'
    | 'DB_FIRST_ENABLED'
    | 'MEDIA_ENABLED'
    | 'RECONCILIATION_ENABLED'
    | 'START2_ENABLED',
    boolean
  >
>;

/** Shared by all starts of the app, as axios never releases a `fetch` function, nor the program that it belongs to. */
let sharedFetch: unknown;

export async function startProgram(callShell: CallShell, load: TrackLoading, switches: BuildSwitches) {
  const plugin = new Proxy({}, { get: (_, name) => (call: unknown) => callShell(String(name), call) });
  vi.resetModules();
  vi.doMock('@capacitor/core', () => ({
    Capacitor: { isNativePlatform: () => true },
    registerPlugin: () => plugin,
  }));
  vi.doMock('../../src/boot/buildSettings', async (importOriginal) => ({
    ...(await importOriginal<object>()),
    ...switches,
  }));
  vi.doMock('../../src/client/buildAndroidRequestConfig', async (importOriginal) => {
    const original = await importOriginal<typeof import('../../src/client/buildAndroidRequestConfig')>();
    return {
      buildAndroidRequestConfig() {
        const config = original.buildAndroidRequestConfig();
        sharedFetch ??= config.env?.fetch;
        return { ...config, env: { ...config.env, fetch: sharedFetch } };
      },
    };
  });
  const { loadServerCatalogue } = await load(import('../../src/boot/selectedServer'));
  const { TovalinOffline } = await load(import('../../src/native/tovalinOffline'));
  await loadServerCatalogue(TovalinOffline);

  const stores = await load(import('../../src/offline/offlineStores'));
  await load(stores.loadOfflineStores());
  const { ApiClient } = await load(import('../../src/client/apiClient'));
  const { SessionStore } = await load(import('../../src/client/session/sessionStore'));
  const { sendWaitingWork } = await load(import('../../src/offline/waitingWork'));
  const { openExecutionFromServer } = await load(import('../../src/offline/runnerReadiness/openFlow'));
  const { evidenceContext } = await load(import('../../src/offline/evidence/evidenceContext'));
  const evidence = await load(import('../../src/offline/evidence/evidenceQueue'));
  const { createExecution } = await load(
    import('../../src/app/planning/creation/individual/createExecution'),
  );
  const { recordConnectivity } = await load(import('../../src/offline/vault/connectivity'));
  const { startOfflineWork } = await load(import('../../src/offline/startOfflineWork'));
  const { loadAutomaticPreparation } = await load(
    import('../../src/offline/dormant/automaticPreparation/loadAutomaticPreparation'),
  );
  const { loadReconciliationService } = await load(import('../../src/offline/dormant/conflictResolution'));
  ApiClient.interceptors.request.use((request) => {
    // browsers set the content type of form data by themselves
    if (request.data instanceof FormData) request.headers.setContentType(false);
    return request;
  });
  const downloadWork: DownloadWork =
    switches.WORK_PACKAGE_ENABLED === false
      ? (await load(loadAutomaticPreparation())).downloadWithoutPackage
      : (identity, options) => stores.mobileWorkPackageCoordinator.sync(identity, options);
  await startOfflineWork(downloadWork);
  evidence.startEvidenceQueue();
  return {
    stores,
    evidence,
    evidenceContext,
    createExecution,
    recordConnectivity,
    ApiClient,
    SessionStore,
    sendWaitingWork,
    downloadWork,
    openFromServer: openExecutionFromServer,
    loadReconciliationService,
  };
}
