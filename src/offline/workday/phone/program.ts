/** The program's own modules, loaded anew for each start of the app and wired as they are for everybody. */
import { vi } from 'vitest';

export type Program = Awaited<ReturnType<typeof startProgram>>;

type CallShell = (operation: string, call: unknown) => Promise<unknown>;
/** Told of everything that takes this machine its time. */
type Load = <Modules>(modules: Promise<Modules>) => Promise<Modules>;

/** In the order of the entry. */
export async function startProgram(callShell: CallShell, load: Load) {
  const plugin = new Proxy({}, { get: (_, name) => (call: unknown) => callShell(String(name), call) });
  vi.resetModules();
  vi.doMock('@capacitor/core', () => ({
    Capacitor: { isNativePlatform: () => true },
    registerPlugin: () => plugin,
  }));
  const { loadServerCatalogue } = await load(import('../../../boot/selectedServer'));
  const { TovalinOffline } = await load(import('../../../native/tovalinOffline'));
  await loadServerCatalogue(TovalinOffline);

  const stores = await load(import('../../offlineStores'));
  await load(stores.loadOfflineStores());
  const { ApiClient } = await load(import('../../../client/apiClient'));
  const { SessionStore } = await load(import('../../../client/session/sessionStore'));
  const { sendWaitingWork } = await load(import('../../waitingWork'));
  const { openOnServer } = await load(import('../../runnerReadiness/openFlow'));
  const { evidenceContext } = await load(import('../../evidence/evidenceContext'));
  const evidence = await load(import('../../evidence/evidenceQueue'));
  const { startOfflineWork } = await load(import('../../startOfflineWork'));
  ApiClient.interceptors.request.use((request) => {
    // browsers name the parts of a form by themselves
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
    openOnServer,
  };
}
