/**
 * Carries requests for a server of the catalogue to the page's own origin, where the stand-in backends are.
 * When the line ends, those on their way fail as well. `fetch` sends no cookies and follows no redirect;
 * XMLHttpRequest cannot be told so.
 */
import type { ServerEntry } from '../../src/boot/serverCatalogue';

const SERVER_HEADER = 'x-standin-server';
/** A port that browsers refuse to call: to the page it looks like any line without an answer. */
const DEAD_ADDRESS = 'http://phone.localhost:9/';

export function carryRequests(servers: ServerEntry[], line: () => AbortSignal) {
  /** Null for whatever is meant for nobody in the catalogue. */
  function routeOf(address: string | URL) {
    const { href } = new URL(address, location.href);
    const server = servers.find(({ apiUrl }) => href.startsWith(`${apiUrl}/`));
    return server ? { serverId: server.id, url: `/api${href.slice(server.apiUrl.length)}` } : null;
  }

  const fetchDirectly = window.fetch.bind(window);

  window.fetch = async (input, init) => {
    const request = new Request(input, init);
    const route = routeOf(request.url);
    if (!route) return fetchDirectly(request);
    const headers = new Headers(request.headers);
    headers.set(SERVER_HEADER, route.serverId);
    return fetchDirectly(route.url, {
      method: request.method,
      headers,
      body: request.body && (await request.blob()),
      cache: request.cache,
      credentials: 'omit',
      redirect: 'error',
      signal: AbortSignal.any([request.signal, line()]),
    });
  };

  window.XMLHttpRequest = class extends XMLHttpRequest {
    private isCarried = false;
    private isCut = false;

    constructor() {
      super();
      // the page did not give up, so it must hear of an error and not of an abort
      this.addEventListener('abort', (event) => {
        if (!this.isCut) return;
        event.stopImmediatePropagation();
        this.dispatchEvent(new ProgressEvent('error'));
      });
    }

    override open(method: string, address: string | URL, isAsync = true) {
      const route = routeOf(address);
      this.isCarried = route !== null;
      super.open(method, route?.url ?? address, isAsync);
      if (route) this.setRequestHeader(SERVER_HEADER, route.serverId);
    }

    override send(body?: Document | XMLHttpRequestBodyInit | null) {
      const connection = line();
      if (this.isCarried && connection.aborted) super.open('GET', DEAD_ADDRESS);
      if (this.isCarried) {
        const cut = () => {
          this.isCut = true;
          this.abort();
        };
        connection.addEventListener('abort', cut);
        this.addEventListener('loadend', () => connection.removeEventListener('abort', cut));
      }
      super.send(body);
    }
  };
}
