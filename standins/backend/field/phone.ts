import type { IncomingHttpHeaders } from 'node:http';
import { Failure } from '../http/failures';
import type { GrantPayload } from '../offlineGrants';
import type { Service } from '../service';

/** The phone that a call comes from, by its grant. Whether that fits the session is checked before each call. */
export function phoneOf({ offline, clock }: Service, headers: IncomingHttpHeaders): GrantPayload {
  const grant = offline.read(String(headers['x-tovalin-offline-grant'] ?? ''), clock.now());
  return grant ?? refuseGrant();
}

/** The same for calls that act on the phone's copy, and so must name the server that the copy is of. */
export function phoneWithCopy(service: Service, headers: IncomingHttpHeaders): GrantPayload {
  return headers['x-tovalin-mobile-server'] ? phoneOf(service, headers) : refuseGrant();
}

/** A 401 would sign the worker out, and a 403 would mark finished work as refused. */
export function refuseGrant(): never {
  throw new Failure(412, 'OFFLINE_GRANT_INVALID', 'A autorização offline não corresponde a esta sessão.');
}
