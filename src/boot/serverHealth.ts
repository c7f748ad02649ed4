import { getSelectedServer, NATIVE_FETCH_OPTIONS } from './selectedServer';
import type { ServerEntry } from './serverCatalogue';

const TIME_LIMIT = 8_000;
const BODY_LIMIT = 4_096;

/** Rejects unless this system's backend responds at the server's address. */
export async function checkServerHealth(server: ServerEntry, fetchFunction = fetch): Promise<void> {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), TIME_LIMIT);
  try {
    const response = await fetchFunction(`${server.apiUrl}/health`, {
      ...NATIVE_FETCH_OPTIONS,
      headers: { Accept: 'application/json' },
      signal: abort.signal,
    });
    if (!response.ok) throw new Error('Servidor indisponível.');
    const body = await response.text();
    const health = body.length > BODY_LIMIT ? null : JSON.parse(body);
    if (health?.status !== 'ok' || health.service !== 'tovalin-backend') {
      throw new Error('Resposta de servidor inválida.');
    }
  } finally {
    clearTimeout(timer);
  }
}

/** Only checks in the Android app: in a browser, the server has just delivered the page. */
export async function checkSelectedServerHealth(): Promise<void> {
  const server = getSelectedServer();
  if (!server) return;
  try {
    await checkServerHealth(server);
  } catch {
    throw new Error('Não foi possível conectar ao servidor selecionado. Verifique sua conexão e o ambiente.');
  }
}
