/**
 * Redirects requests for real servers to their stand-ins. These have another origin than the pages, as real servers
 * have, so that the browser enforces CORS. When the phone goes offline, requests in flight fail.
 */
import type { PhoneSetup } from './setup';

export function redirectToStandIns(standIns: PhoneSetup['standIns'], getOfflineSignal: () => AbortSignal) {
  function addressOf(address: string | URL): string {
    const { href } = new URL(address, location.href);
    const standIn = standIns.find(({ apiUrl }) => href.startsWith(`${apiUrl}/`));
    return standIn ? standIn.url + href.slice(standIn.apiUrl.length) : href;
  }

  // redirected here, as the URL of an existing request can't be changed without sending its body as a stream
  window.Request = class extends Request {
    constructor(input: RequestInfo | URL, init?: RequestInit) {
      super(input instanceof Request ? input : addressOf(input), init);
    }
  };

  const fetchDirectly = window.fetch.bind(window);

  window.fetch = async (input, init) => {
    const request = new Request(input, init);
    if (!standIns.some(({ url }) => request.url.startsWith(url))) return fetchDirectly(request);
    const signal = AbortSignal.any([request.signal, getOfflineSignal()]);
    return fetchDirectly(request, { credentials: 'omit', redirect: 'error', signal });
  };
}
