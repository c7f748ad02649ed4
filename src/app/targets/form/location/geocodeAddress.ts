/*
 * Turns a postal address into a point for the map, by way of the server. The address text is
 * looked up in the cache first, then the connection is checked, and only then is a request sent. A
 * point that is found is cached under the same text. Failures are turned into messages for the
 * user, except for a cancelled request, which passes through unchanged.
 */
import { isCancel } from 'axios';
import { ApiClient } from '../../../../client/apiClient';
import { isHttpClientError, type NormalisedApiError, normaliseError } from '../../../../client/errors';
import { type GeocodingResponse, geocodingResponse } from '../../../../client/records/target';
import { responseData } from '../../../../client/responses';
import { parseCoordinates } from '../../../../form/positions/distances';
import { offlineNetworkUnavailable } from '../../../../offline/vault/offlineAvailability';
import { cacheCoordinates, readCachedCoordinates } from './geocodeCache';
import { geocodeRequestBody, type PostalAddress, targetAddressText } from './targetAddress';
import type { TargetPoint } from './targetPoint';

/** Returns the coordinates of an address, null if it isn't found. Errors have a message for the user. */
export async function geocodeAddress(
  address: PostalAddress,
  signal: AbortSignal,
): Promise<TargetPoint | null> {
  // Key for both reading and writing the cache, so the two must use the same text.
  const text = targetAddressText(address);
  // Has to come before the check of the connection, so that known addresses can still be shown
  // offline.
  const known = readCachedCoordinates(text);
  if (known) return known;
  if (offlineNetworkUnavailable()) {
    throw new Error('Sem conexão e sem posição em cache para este endereço.');
  }
  // The offline error is thrown outside this block, as the handler below would replace its
  // message.
  try {
    const request = ApiClient.post('/alvos/geocodificacao', geocodeRequestBody(address), { signal });
    const point = parseGeocodedPoint(await responseData(request, geocodingResponse));
    // Only hits are cached. An address that wasn't found is asked for again next time.
    if (point) cacheCoordinates(text, point);
    return point;
  } catch (failure) {
    // Rethrown as it is, so that the caller can still recognise a cancellation and needn't show it
    // as an error.
    if (isCancel(failure)) throw failure;
    throw new Error(geocodingErrorText(failure));
  }
}

/**
 * Null stands for “not found”, whether the server says so or its coordinates can't be parsed.
 */
function parseGeocodedPoint({ found, point, attribution }: GeocodingResponse): TargetPoint | null {
  const position = found ? parseCoordinates(point?.latitude, point?.longitude) : null;
  const credit = attribution.trim();
  // A blank attribution becomes '' after trimming, and spreading '' adds nothing, so the property
  // is absent instead of empty.
  return position && { ...position, source: 'ADDRESS', ...(credit && { attribution: credit }) };
}

/** Prefers the server's message, as it says best why no address was found. */
function geocodingErrorText(failure: unknown): string {
  const error = normaliseError(failure);
  // The message counts as the server's only if the response body has one. Otherwise a text is
  // chosen by status and code.
  const isExplained = isHttpClientError(failure) && Boolean(failure.response?.data?.error?.message);
  return isExplained ? error.message : defaultGeocodingErrorText(error);
}

/**
 * The order matters: a missing status is handled first, so the codes are compared only for
 * failures that have one. A known code then decides even if the status is another. A status of 500
 * without a known code ends in “(HTTP 500)”.
 */
function defaultGeocodingErrorText({ status, code = '' }: NormalisedApiError): string {
  if (status === undefined) return 'Falha de conexão ao consultar o serviço de geocodificação.';
  if (status === 429 || code === 'GEOCODING_RATE_LIMITED') {
    return 'Limite temporário de consultas de geocodificação atingido. Tente novamente em instantes.';
  }
  if (status === 503 || code === 'GEOCODING_UNAVAILABLE' || code === 'GEOCODING_DISABLED') {
    return 'Serviço de geocodificação temporariamente indisponível.';
  }
  if (status === 422) return 'Endereço insuficiente para geocodificação.';
  return `Serviço de geocodificação indisponível (HTTP ${status}).`;
}
