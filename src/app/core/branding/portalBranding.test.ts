/*
 * Tests how the Portal's branding and its images pass between a faked server, the query cache and
 * the browser's local storage, and which of them answers when the server can't. Before each test a
 * session is stored, the query client is new, and an axios adapter counts requests and answers
 * with whatever `respond` yields at that moment. Tests change the server's behaviour by
 * reassigning `respond`, and clear the query client when the next read must not be answered from
 * its memory. The display rules at the end are checked by plain function calls.
 */
import { QueryClient } from '@tanstack/react-query';
import { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiClient } from '../../../client/apiClient';
import type { PortalBranding } from '../../../client/records/portal';
import { SessionStore } from '../../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../../client/testBrowser';
import {
  cachedBrandingAssetUrl,
  currentBrandingCacheScope,
  EMPTY_BRANDING,
  readBrandingCache,
  saveBrandingAssetToCache,
  saveBrandingToCache,
} from './brandingCache';
import {
  brandingAssetFor,
  brandingAssetQuery,
  brandingQuery,
  brandingQueryKey,
  resetPortalBrandingAfterEdit,
  toBrandingPresentation,
} from './portalBranding';

const LOGO = { kind: 'logo', url: '/portal-branding/logo', version: '1' } as const;
const ICON = { kind: 'icon', url: '/portal-branding/icon', version: '1' } as const;
const IMAGE = 'data:image/png;base64,AA';
const branding: PortalBranding = {
  logo_url: LOGO.url,
  logo_updated_at: LOGO.version,
  icon_url: ICON.url,
  icon_updated_at: ICON.version,
};

let queries: QueryClient;
let requests: number;
let respond: (request: InternalAxiosRequestConfig) => unknown;

beforeEach(() => {
  stubBrowser();
  vi.stubGlobal('navigator', { onLine: true });
  SessionStore.set(sampleSession());
  queries = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  requests = 0;
  respond = () => branding;
  ApiClient.defaults.adapter = async (config) => {
    requests += 1;
    // The payload sits in a `data` field inside the response body, hence the two levels. Awaiting
    // `respond` lets a test delay the answer with a promise or fail the request by throwing.
    const data = { data: await respond(config) };
    return { data, status: 200, statusText: '', headers: {}, config };
  };
});

/**
 * Evaluated at each call, so that it runs after `beforeEach` has stored the session.
 */
const scope = () => currentBrandingCacheScope('portal');

function refuse(status: number): never {
  const refusal = { status, config: {}, data: { error: { code: 'REFUSED' } } };
  throw new AxiosError('refused', undefined, undefined, null, refusal as AxiosResponse);
}

test('while offline, shows the Portal’s cached logo without sending a request', async () => {
  await queries.fetchQuery(brandingQuery('portal'));
  saveBrandingAssetToCache(scope(), LOGO, IMAGE);
  // Without this, the branding fetched a moment ago would still be fresh and come from memory, and
  // the offline branch would never run.
  queries.clear();
  requests = 0;
  vi.stubGlobal('navigator', { onLine: false });

  expect(await queries.fetchQuery(brandingQuery('portal'))).toEqual(branding);
  expect(await queries.fetchQuery(brandingAssetQuery('portal', LOGO))).toBe(IMAGE);
  // Only version 1 is stored, so version 2 has no match, and the old image isn't passed off as the
  // new one.
  const newerLogo = { ...LOGO, version: '2' };
  await expect(queries.fetchQuery(brandingAssetQuery('portal', newerLogo))).rejects.toThrow('offline');
  expect(requests).toBe(0);
});

test('uses the Portal’s cached branding if the server responds with status 503, but not with 403', async () => {
  respond = () => refuse(503);
  // Nothing has been saved yet, so the fallback is the empty branding, and the query succeeds
  // instead of failing.
  expect(await queries.fetchQuery(brandingQuery('portal'))).toEqual(EMPTY_BRANDING);
  saveBrandingToCache(scope(), branding);
  queries.clear();
  expect(await queries.fetchQuery(brandingQuery('portal'))).toEqual(branding);
  queries.clear();
  respond = () => refuse(403);
  await expect(queries.fetchQuery(brandingQuery('portal'))).rejects.toThrow('refused');
});

test('removes only the old logo from the cache when the Portal gets a new one', () => {
  saveBrandingToCache(scope(), branding);
  saveBrandingAssetToCache(scope(), LOGO, IMAGE);
  saveBrandingAssetToCache(scope(), ICON, IMAGE);
  // The logo's version goes from 1 to 2 while the icon's stays 1, so only the stored logo no
  // longer matches.
  saveBrandingToCache(scope(), { ...branding, logo_updated_at: '2' });
  expect(readBrandingCache(scope())?.assets).toEqual({ icon: { ...ICON, dataUrl: IMAGE } });
  expect(cachedBrandingAssetUrl(scope(), ICON)).toBe(IMAGE);
});

test.each([
  ['another Portal', { empresaId: 'other' }],
  ['newer format', { schemaVersion: 2 }],
  ['no fields for the icon', { branding: { logo_url: null, logo_updated_at: null } }],
])('ignores cached images of another Portal or in an unknown format (%s)', (_, change) => {
  saveBrandingToCache(scope(), branding);
  // The entry is found by its position: index 1 is the second key, so this depends on what was
  // stored before it.
  const key = localStorage.key(1) ?? '';
  // `change` is spread last and replaces whole top-level fields. In the third case the stored
  // branding thus lacks both icon fields, rather than holding null in them.
  localStorage.setItem(key, JSON.stringify({ ...JSON.parse(localStorage.getItem(key) ?? ''), ...change }));
  expect(readBrandingCache(scope())).toBeNull();
});

test('after a Portal switch, neither reads nor writes the former Portal’s cached logo', () => {
  expect(currentBrandingCacheScope('left')).toBeNull();
});

test('after an edit of the Portal’s logo, ignores the late response to an older request', async () => {
  let respondLate = (_: PortalBranding) => {};
  respond = () => new Promise((resolve) => (respondLate = resolve));
  // Not awaited, as the promise stays open until `respondLate` is called below.
  queries.prefetchQuery(brandingQuery('portal'));
  // The request must have reached the adapter before the edit, or there would be no late response
  // to ignore.
  await vi.waitFor(() => expect(requests).toBe(1));

  const edited = { ...branding, logo_updated_at: '2' };
  expect(await resetPortalBrandingAfterEdit(queries, 'portal', edited)).toBe('updated');
  respondLate(branding);
  // A timer runs only after the waiting promise callbacks, so the late response has had its chance
  // to do damage before the checks.
  await new Promise((resolve) => setTimeout(resolve));
  expect(queries.getQueryData(brandingQueryKey('portal'))).toEqual(edited);
  expect(readBrandingCache(scope())?.branding).toEqual(edited);
});

test('after an edit of the Portal’s logo, reloads the branding if the response is incomplete', async () => {
  await queries.fetchQuery(brandingQuery('portal'));
  const { icon_updated_at: _, ...incomplete } = branding;
  expect(await resetPortalBrandingAfterEdit(queries, 'portal', incomplete)).toBe('refetching');
  // Resetting refetches only queries that a component is using. There is none here, so the entry
  // stays empty.
  expect(queries.getQueryData(brandingQueryKey('portal'))).toBeUndefined();
  expect(readBrandingCache(scope())).toBeNull();
});

test('shows the Portal’s icon where there is little space, or its logo if it has no icon', () => {
  // Only the URL is null and the version stays: a missing URL is enough for the icon not to count.
  const withoutIcon = { ...branding, icon_url: null };
  expect(brandingAssetFor(branding, 'compact')).toEqual(ICON);
  expect(brandingAssetFor(withoutIcon, 'compact')).toEqual(LOGO);
  expect(brandingAssetFor({ ...withoutIcon, logo_url: null }, 'compact')).toBeNull();
});

const refused = new Error('refused');

test.each([
  ['the branding is loading', undefined, { status: 'pending', error: null }, 'pending'],
  ['the Portal has no image', null, { status: 'pending', error: null }, 'fallback-confirmed'],
  ['the image is loading', LOGO, { status: 'pending', error: null }, 'pending'],
  ['the image has loaded', LOGO, { status: 'success', data: IMAGE, error: null }, 'custom-ready'],
  ['the image is empty', LOGO, { status: 'success', data: '', error: null }, 'asset-error'],
  ['the image’s request failed', LOGO, { status: 'error', error: refused }, 'asset-error'],
] as const)('the Portal’s logo has the display state $3 if %s', (_, asset, image, state) => {
  // `toMatchObject` ignores fields that aren't listed, so `error` isn't compared here.
  expect(toBrandingPresentation(asset, image)).toMatchObject({
    state,
    imageUrl: state === 'custom-ready' ? IMAGE : null,
  });
});
