/** The server, Portal and user for whom evidence is taken and sent at present. */
import { apiBaseUrl, getSelectedServer, serverScope } from '../../boot/selectedServer';
import type { EvidenceContext } from '../../client/apiClient';
import { SessionStore } from '../../client/session/sessionStore';

/** Null while nobody is signed in, or the server is being changed. */
export function evidenceContext(): EvidenceContext | null {
  try {
    const user = SessionStore.get()?.user;
    if (!user?.empresa_id) return null;
    const server = getSelectedServer();
    const environment = server ? serverScope(server) : new URL(apiBaseUrl(), location.href).href;
    return { environment, tenant: user.empresa_id, user: user.id };
  } catch {
    return null;
  }
}
