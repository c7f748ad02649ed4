/*
 * Follows an address from the form to a map position: whether a target can be located, what is
 * sent to the geocoding service, what `geocodeAddress` returns or throws, and what the cache
 * keeps. `ApiClient.post` is replaced in the tests that look up an address, so they choose the
 * service's answer. Several tests use the same Santos address and expect no stored position for
 * it, so each needs a cache without entries from earlier tests.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiClient } from '../../../../client/apiClient';
import { stubBrowser } from '../../../../client/testBrowser';
import { geocodeAddress } from './geocodeAddress';
import { cacheCoordinates, readCachedCoordinates } from './geocodeCache';
import { geocodeRequestBody, type PostalAddress, targetAddressText } from './targetAddress';
import { canLocateTarget } from './targetPoint';

/**
 * With every field null, a test names only the fields that matter to it.
 */
const NOWHERE: PostalAddress = {
  endereco: null,
  numero: null,
  complemento: null,
  bairro: null,
  cidade: null,
  estado: null,
  cep: null,
};
const address = (fields: Partial<PostalAddress>): PostalAddress => ({ ...NOWHERE, ...fields });
/**
 * Nobody keeps the controller, so this signal is never aborted.
 */
const { signal } = new AbortController();
const point = { latitude: -23.5, longitude: -46.6, source: 'ADDRESS' as const };

// One test below takes the browser offline. Restoring mocks doesn't undo stubbed globals, so
// `navigator` is set online again here.
beforeEach(() => {
  stubBrowser();
  vi.stubGlobal('navigator', { onLine: true });
  vi.restoreAllMocks();
});

// A state of one blank counts as missing, and a city alone is not enough. Half a pair of
// coordinates or a latitude of 91 is no position, but 0, 0 is one, so coordinates must not be
// tested for truthiness.
it.each([
  [{ cep: '01000-000' }, true],
  [{ cidade: 'Santos', estado: 'SP' }, true],
  [{ cidade: 'Santos', estado: ' ' }, false],
  [{ complemento: 'Sala 2' }, false],
  [{ latitude: -23.5 }, false],
  [{ latitude: 91, longitude: 0 }, false],
  [{ latitude: 0, longitude: 0 }, true],
])('whether a target with %o can be shown on a map (expected: %s)', (fields, expected) => {
  expect(canLocateTarget({ ...NOWHERE, nome: 'Loja', latitude: null, longitude: null, ...fields })).toBe(
    expected,
  );
});

it('looks up the position of an address by street and number, but without the room', () => {
  // The tab becomes a blank and the outer white space goes, which gives 'Rua Sul'. The blank `cep`
  // is left out of the body altogether.
  const typed = address({ endereco: ' Rua\tSul\n', numero: '5', complemento: 'Sala 2', cep: ' ' });
  expect(geocodeRequestBody(typed)).toEqual({ endereco: 'Rua Sul', numero: '5' });
});

describe('looking up the position of an address', () => {
  const santos = address({ cidade: 'Santos', estado: 'SP' });
  // The outer `data` is the response body as axios returns it, the inner one a field within that
  // body.
  const respond = (data: unknown) => vi.spyOn(ApiClient, 'post').mockResolvedValue({ data: { data } });

  it('sends only one request for the same address, even if it is typed in capital letters', async () => {
    // The latitude arrives as text and the credit with blanks around it. The result must have a
    // number and 'Mapa'.
    const post = respond({ point: { latitude: '-23.9', longitude: -46.3 }, attribution: ' Mapa ' });
    const found = await geocodeAddress(santos, signal);
    expect(found).toEqual({ latitude: -23.9, longitude: -46.3, source: 'ADDRESS', attribution: 'Mapa' });
    // 'SANTOS ' and 'sp' give the text 'SANTOS, sp', whose cache key is 'santos, sp', the same as
    // for 'Santos, SP'.
    expect(await geocodeAddress(address({ cidade: 'SANTOS ', estado: 'sp' }), signal)).toEqual(found);
    expect(post).toHaveBeenCalledTimes(1);
  });

  // In the second case the point itself is valid, so `found: false` must outweigh it. In the third
  // the latitude is out of range despite `found: true`.
  it.each([
    null,
    { found: false, point: { latitude: 0, longitude: 0 } },
    { found: true, point: { latitude: 91, longitude: 0 } },
  ])('stores no position if the lookup of an address returns %o', async (nothing) => {
    respond(nothing);
    expect(await geocodeAddress(santos, signal)).toBeNull();
    expect(readCachedCoordinates(targetAddressText(santos))).toBeUndefined();
  });

  // A message from the server replaces the built-in sentence for status 429. The last row has no
  // status and stands for a request without any response.
  it.each([
    [429, undefined, /^Limite temporário/],
    [429, { message: 'Aguarde um minuto.' }, /^Aguarde um minuto\.$/],
    [500, { code: 'GEOCODING_DISABLED' }, /^Serviço de geocodificação temporariamente indisponível/],
    [500, undefined, /\(HTTP 500\)/],
    [undefined, undefined, /^Falha de conexão/],
  ])('explains why an address lookup failed with status %s and %o', async (status, error, sentence) => {
    // Without a status this is undefined, and an AxiosError without a response is how axios
    // reports a network failure.
    const response = status && ({ status, data: error && { error } } as AxiosResponse);
    const failure = new AxiosError('', '', undefined, null, response || undefined);
    vi.spyOn(ApiClient, 'post').mockRejectedValue(failure);
    await expect(geocodeAddress(santos, signal)).rejects.toThrow(sentence);
  });

  it('without a connection, sends no request to look up an address', async () => {
    vi.stubGlobal('navigator', { onLine: false });
    const post = respond(null);
    await expect(geocodeAddress(santos, signal)).rejects.toThrow(/^Sem conexão e sem posição em cache/);
    expect(post).not.toHaveBeenCalled();
  });
});

describe('positions stored in the browser', () => {
  it('remembers the map positions of only the newest 300 addresses', () => {
    // The loop passes its own times, so the order doesn't depend on the clock. The last call has
    // 301 entries, sorts them newest first and drops the one with time 1.
    for (let time = 1; time <= 301; time += 1) cacheCoordinates(`Rua ${time}`, point, time);
    expect(readCachedCoordinates('Rua 1')).toBeUndefined();
    // The key ignores capitals and repeated blanks, so this finds 'Rua 301'.
    expect(readCachedCoordinates('rua  301')).toEqual(point);
  });

  it('works without cached positions if the browser’s storage is damaged or full', () => {
    // A lone brace is not valid JSON, so parsing throws and the cache counts as empty.
    localStorage.setItem('tovalin:target-geocode-cache:v1', '{');
    expect(readCachedCoordinates('Rua 1')).toBeUndefined();
    vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('full');
    });
    expect(() => cacheCoordinates('Rua 1', point)).not.toThrow();
  });
});
