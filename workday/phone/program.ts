/** Loads the program's own modules anew for each start of the app, and starts them in the order of the real entry. */
import { vi } from 'vitest';

export type Program = Awaited<ReturnType<typeof startProgram>>;

type CallShell = (operation: string, call: unknown) => Promise<unknown>;
/** Gets every module that is being loaded, as this takes real time. */
type TrackLoading = <Modules>(modules: Promise<Modules>) => Promise<Modules>;

export async function startProgram(callShell: CallShell, load: TrackLoading) {
  const plugin = new Proxy({}, { get: (_, name) => (call: unknown) => callShell(String(name), call) });
  vi.resetModules();
  vi.doMock('@capacitor/core', () => ({
    Capacitor: { isNativePlatform: () => true },
    registerPlugin: () => plugin,
  }));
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
  const { startOfflineWork } = await load(import('../../src/offline/startOfflineWork'));
  ApiClient.interceptors.request.use((request) => {
    // browsers set the content type of form data by themselves
    if (request.data instanceof FormData) request.headers.setContentType(false);
    return request;
  });
  await startOfflineWork();
  evidence.startEvidenceQueue();
  return {
    stores,
    evidence,
    evidenceContext,
    ApiClient,
    SessionStore,
    sendWaitingWork,
    openFromServer: openExecutionFromServer,
  };
}
