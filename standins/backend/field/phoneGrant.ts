import type { IncomingHttpHeaders } from 'node:http';
import { Failure } from '../http/failures';
import type { GrantPayload } from '../offlineGrants';
import type { Service } from '../service';

/**
 * Returns the offline grant that the phone sends with a request. Whether it fits the session is checked before each
 * request.
 */
export function readPhoneGrant({ offline, clock }: Service, headers: IncomingHttpHeaders): GrantPayload {
  const grant = offline.read(String(headers['x-tovalin-offline-grant'] ?? ''), clock.now());
  return grant ?? refuseGrant();
}

/** For requests about the phone's copy, which must also name the server that the copy is from. */
export function readGrantForPhoneCopy(service: Service, headers: IncomingHttpHeaders): GrantPayload {
  return headers['x-tovalin-mobile-server'] ? readPhoneGrant(service, headers) : refuseGrant();
}

/** 412, as 401 would sign the worker out, and 403 would mark finished executions as refused. */
export function refuseGrant(): never {
  throw new Failure(412, 'OFFLINE_GRANT_INVALID', 'A autorização offline não corresponde a esta sessão.');
}
