/**
 * Carries requests for a server of the catalogue to its stand-in. That has an origin of its own, as a real server has for
 * the app's pages: so the browser itself holds back what the server doesn't allow or expose. When the line ends, requests
 * on their way fail as well.
 */
import type { PhoneSetup } from './setup';

export function carryRequests(standIns: PhoneSetup['standIns'], line: () => AbortSignal) {
  function addressOf(address: string | URL): string {
    const { href } = new URL(address, location.href);
    const standIn = standIns.find(({ apiUrl }) => href.startsWith(`${apiUrl}/`));
    return standIn ? standIn.url + href.slice(standIn.apiUrl.length) : href;
  }

  // carried from here on: a request that exists can only go elsewhere with another body, made of a stream
  window.Request = class extends Request {
    constructor(input: RequestInfo | URL, init?: RequestInit) {
      super(input instanceof Request ? input : addressOf(input), init);
    }
  };

  const fetchDirectly = window.fetch.bind(window);

  window.fetch = async (input, init) => {
    const request = new Request(input, init);
    if (!standIns.some(({ url }) => request.url.startsWith(url))) return fetchDirectly(request);
    const signal = AbortSignal.any([request.signal, line()]);
    return fetchDirectly(request, { credentials: 'omit', redirect: 'error', signal });
  };
}
